#include "engine/draw/Stage.h"

#include <algorithm>

#include "engine/base/Log.h"
#include "engine/base/TypeName.h"
#include "engine/draw/Camera.h"
#include "engine/draw/Drawable.h"

namespace Engine {

namespace {

uint64_t Rank(Layer layer, const Drawable& drawable) {
    const uint64_t late = drawable.RenderQueue() >= Drawable::Overlay ? 1 : 0;
    const uint32_t sorting = static_cast<uint32_t>(drawable.SortingOrder()) ^ 0x80000000U;  // Negative ones first.
    const auto queue = static_cast<uint64_t>(std::clamp(drawable.RenderQueue(), 0, 0xFFFF));
    return static_cast<uint64_t>(layer) << 56 | late << 48 | uint64_t{sorting} << 16 | queue;
}

}  // namespace

Bounds Stage::BoundsOf(const Drawable& drawable) {
    try {
        return drawable.WorldBounds();
    } catch (...) {
        LogException(TypeNameOf(drawable) + ".WorldBounds");
        return {drawable.Host().Position(), {}};
    }
}

Stage& Stage::Current() {
    static Stage stage;
    return stage;
}

void Stage::Add(Drawable& drawable) {
    if (freeSlots.empty()) {
        freeSlots.push_back(static_cast<unsigned>(slots.size()));
        slots.push_back(nullptr);
    }
    drawable.slot = freeSlots.back();
    freeSlots.pop_back();
    slots[drawable.slot] = &drawable;
    added.push_back(drawable.slot);
}

void Stage::Remove(Drawable& drawable) {
    if (drawable.slot < slots.size() && slots[drawable.slot] == &drawable) slots[drawable.slot] = nullptr;
}

void Stage::Add(Camera& camera) { cameras.push_back(&camera); }
void Stage::Remove(Camera& camera) { std::erase(cameras, &camera); }

std::span<const Stage::Entry> Stage::InOrder(Layer layer, const Quaternion& rotation) {
    View& view = views[static_cast<size_t>(layer)];
    view.turned = !(view.rotation == rotation);
    if (view.turned) {
        view = {rotation, rotation.Rotate({1, 0, 0}), rotation.Rotate({0, 1, 0}), rotation.Rotate({0, 0, 1}), true};
    }
    Update();
    view.turned = false;
    const auto rankOf = [](Layer first) { return static_cast<uint64_t>(first) << 56; };
    const auto before = [](const Entry& entry, uint64_t rank) { return entry.rank < rank; };
    const auto begin = std::lower_bound(entries.begin(), entries.end(), rankOf(layer), before);
    const auto next = static_cast<Layer>(static_cast<int>(layer) + 1);
    return {begin, std::lower_bound(begin, entries.end(), rankOf(next), before)};
}

void Stage::Update() {
    size_t kept = 0;
    for (const Entry& entry : entries) {
        const Drawable* drawable = slots[entry.slot];
        if (!drawable) {
            freeSlots.push_back(entry.slot);
        } else if (!UpToDate(entry, *drawable)) {
            changed.push_back(Describe(entry.slot));
        } else {
            if (&entries[kept] != &entry) entries[kept] = entry;
            ++kept;
        }
    }
    entries.resize(kept);
    for (const unsigned slot : added) {
        if (slots[slot]) {
            changed.push_back(Describe(slot));
        } else {
            freeSlots.push_back(slot);
        }
    }
    added.clear();
    SortIn(changed);
}

bool Stage::UpToDate(const Entry& entry, const Drawable& drawable) const {
    const SceneObject& host = drawable.Host();
    return !drawable.reshaped && entry.placeRevision == host.PlaceRevision() &&
           entry.rank >> 56 == static_cast<uint64_t>(host.InLayer()) && !views[entry.rank >> 56].turned;
}

Stage::Entry Stage::Describe(unsigned slot) {
    Drawable& drawable = *slots[slot];
    drawable.reshaped = false;
    const SceneObject& host = drawable.Host();
    const View& view = views[static_cast<size_t>(host.InLayer())];
    const Bounds bounds = BoundsOf(drawable);
    const auto extent = [&bounds](Vector3 axis) {
        return std::abs(axis.x) * bounds.size.x + std::abs(axis.y) * bounds.size.y + std::abs(axis.z) * bounds.size.z;
    };
    const float width = extent(view.right);
    const float height = extent(view.up);
    return {Rank(host.InLayer(), drawable),
            -Dot(view.forward, host.Position()),
            drawable.age,
            slot,
            host.PlaceRevision(),
            {Dot(view.right, bounds.center) - width / 2, Dot(view.up, bounds.center) - height / 2, width, height}};
}

// Merges from the end, so that only what lies behind the first change moves.
void Stage::SortIn(std::vector<Entry>& changed) {
    std::sort(changed.begin(), changed.end());
    auto old = static_cast<std::ptrdiff_t>(entries.size());
    entries.resize(entries.size() + changed.size());
    for (auto target = entries.rbegin(); !changed.empty(); ++target) {
        if (old > 0 && changed.back() < entries[old - 1]) {
            *target = entries[--old];
        } else {
            *target = changed.back();
            changed.pop_back();
        }
    }
}

// --- Drawable

void Drawable::OnEnabled() { Stage::Current().Add(*this); }
void Drawable::OnDisabled() { Stage::Current().Remove(*this); }

void Drawable::SetSortingOrder(int value) {
    reshaped |= sortingOrder != value;
    sortingOrder = value;
}

void Drawable::SetRenderQueue(int value) {
    reshaped |= queue != value;
    queue = value;
}

}  // namespace Engine
