/*
 * Keeps the drawables of all layers in one sorted list and repairs it on demand. Adding, removing
 * or changing a drawable just marks its slot as stale; InOrder then calls Update, which drops the
 * stale entries, describes their drawables anew and merges them back in. Because of this delay, a
 * span from InOrder holds only until the stage is next updated. The Drawable methods at the end
 * are what feeds the stage.
 */
#include "engine/draw/Stage.h"

#include <algorithm>
#include <utility>

#include "engine/base/Log.h"
#include "engine/base/TypeName.h"
#include "engine/draw/Camera.h"
#include "engine/draw/Drawable.h"

namespace Engine {

namespace {

constexpr uint64_t Rank(Layer layer, int sortingOrder, int renderQueue) {
    const uint64_t late = renderQueue >= Drawable::Overlay ? 1 : 0;
    const uint32_t sorting = static_cast<uint32_t>(sortingOrder) ^ 0x80000000U;  // Negative ones first.
    // The clamp keeps a large queue out of the sorting bits. The flipped top bit turns order -1
    // into 0x7FFFFFFF and 0 into 0x80000000, so they compare rightly as unsigned.
    const auto queue = static_cast<uint64_t>(std::clamp(renderQueue, 0, 0xFFFF));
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
    ++version;
    if (freeSlots.empty()) {
        freeSlots.push_back(static_cast<unsigned>(slots.size()));
        slots.emplace_back();
    }
    drawable.slot = freeSlots.back();
    drawable.onStage = true;
    freeSlots.pop_back();
    slots[drawable.slot].drawable = &drawable;
    MarkStale(drawable.slot);
}

void Stage::Remove(Drawable& drawable) {
    if (!std::exchange(drawable.onStage, false)) return;
    ++version;
    // The slot is not free yet: an old entry may still point to it. Update frees it once that
    // entry is gone.
    slots[drawable.slot].drawable = nullptr;
    MarkStale(drawable.slot);
}

void Stage::SortAgain(const Drawable& drawable) {
    if (drawable.onStage) MarkStale(drawable.slot);
}

void Stage::MarkStale(unsigned slot) {
    // The flag keeps a slot from being listed twice, which would give its drawable two entries.
    if (!std::exchange(slots[slot].isStale, true)) stale.push_back(slot);
}

void Stage::Add(Camera& camera) { cameras.push_back(&camera); }
void Stage::Remove(Camera& camera) { std::erase(cameras, &camera); }

std::span<const Stage::Entry> Stage::InOrder(Layer layer, const Quaternion& rotation) {
    // Only the rotation matters: a camera that just moves shifts the nearness of all entries
    // alike. Turn must come before Update, which sorts in what it marks.
    if (!(views[static_cast<size_t>(layer)].rotation == rotation)) Turn(layer, rotation);
    Update();
    const auto rankOf = [](Layer first) { return static_cast<uint64_t>(first) << 56; };
    const auto before = [](const Entry& entry, uint64_t rank) { return entry.rank < rank; };
    const auto begin = std::lower_bound(entries.begin(), entries.end(), rankOf(layer), before);
    const auto next = static_cast<Layer>(static_cast<int>(layer) + 1);
    return {begin, std::lower_bound(begin, entries.end(), rankOf(next), before)};
}

StagePart Stage::PartOf(const Entry& entry) {
    // A negative sorting order outside the overlay group is enough to be ground, whatever the
    // queue.
    if (entry.rank <= Rank(static_cast<Layer>(entry.rank >> 56), 0, Drawable::GroundBorder)) return StagePart::Ground;
    return (entry.rank & 0xFFFF) == HazeQueue ? StagePart::Haze : StagePart::Others;
}

void Stage::Turn(Layer layer, const Quaternion& rotation) {
    views[static_cast<size_t>(layer)] = {rotation, rotation.Rotate({1, 0, 0}), rotation.Rotate({0, 1, 0}),
                                         rotation.Rotate({0, 0, 1})};
    for (const Entry& entry : entries) {
        if (entry.rank >> 56 == static_cast<uint64_t>(layer)) MarkStale(entry.slot);
    }
}

void Stage::Update() {
    if (stale.empty()) return;
    std::erase_if(entries, [this](const Entry& entry) {
        const bool isStale = slots[entry.slot].isStale;
        // Counted for the old entry here and for the new one below, so a drawable that leaves the
        // ground is noticed as well as one that joins it.
        if (isStale && PartOf(entry) != StagePart::Others) ++groundVersion;
        return isStale;
    });
    std::swap(stale, underWork);  // Whoever is asked for its bounds may change again.
    for (const unsigned slot : underWork) {
        // Cleared before Describe, so that a change reported during it lists the slot for the next
        // Update.
        slots[slot].isStale = false;
        if (slots[slot].drawable) {
            changed.push_back(Describe(slot));
            if (PartOf(changed.back()) != StagePart::Others) ++groundVersion;
        } else {
            freeSlots.push_back(slot);
        }
    }
    underWork.clear();
    SortIn(changed);
}

Stage::Entry Stage::Describe(unsigned slot) const {
    const Drawable& drawable = *slots[slot].drawable;
    const SceneObject& host = drawable.Host();
    const View& view = views[static_cast<size_t>(host.InLayer())];
    host.ToWorld();  // Only whose place is known hears of its next change.
    const Bounds bounds = BoundsOf(drawable);
    // How far the box reaches along an axis: for the axis (0.6, 0.8, 0) and the size (10, 5, 0) it
    // is 6 + 4 = 10.
    const auto extent = [&bounds](Vector3 axis) {
        return std::abs(axis.x) * bounds.size.x + std::abs(axis.y) * bounds.size.y + std::abs(axis.z) * bounds.size.z;
    };
    const float width = extent(view.right);
    const float height = extent(view.up);
    // The depth is negated so that what is farther away comes first: depth 10 gives -10, which
    // sorts before -3.
    return {Rank(host.InLayer(), drawable.SortingOrder(), drawable.RenderQueue()),
            -Dot(view.forward, drawable.WorldPosition()),
            drawable.age,
            slot,
            {Dot(view.right, bounds.center) - width / 2, Dot(view.up, bounds.center) - height / 2, width, height}};
}

// Merges from the end, so that only what lies behind the first change moves.
void Stage::SortIn(std::vector<Entry>& changed) {
    std::sort(changed.begin(), changed.end());
    auto old = static_cast<std::ptrdiff_t>(entries.size());
    entries.resize(entries.size() + changed.size());
    // With 1, 3, 5 in place and 4 to come, 5 moves up one, 4 takes its place, and the loop ends
    // without touching 1 and 3. It also leaves the list of changes empty for the next time.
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

void Drawable::MarkReshaped() { Stage::Current().SortAgain(*this); }
Vector3 Drawable::WorldPosition() const { return Host().Position(); }

void Drawable::SetSortingOrder(int value) {
    if (std::exchange(sortingOrder, value) != value) MarkReshaped();
}

void Drawable::SetRenderQueue(int value) {
    if (std::exchange(queue, value) != value) MarkReshaped();
}

}  // namespace Engine
