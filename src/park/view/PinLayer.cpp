/*
 * Shows signs above the entities of one park and passes taps on them to their providers. Each
 * entity has at most one sign, which stands for the first of its pins; the others wait behind it.
 * New entries go through a queue that OnFrame works off in small portions, and Refresh then builds
 * the sign, changes its picture or forgets it when no pins are left. The map of signs and the
 * queue both hold plain pointers to entities, so an entity that leaves the park must go out of
 * both, which Forget does.
 */
#include "park/view/PinLayer.h"

#include <algorithm>
#include <array>

#include "core/Initializer.h"
#include "core/ServiceLocator.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Tween.h"
#include "engine/widgets/Services.h"
#include "park/model/EntityMessages.h"
#include "park/model/RenderModules.h"
#include "park/model/SpatialModule.h"
#include "park/view/CameraMessages.h"
#include "park/view/ParkView.h"
#include "park/view/VisualElementComponent.h"

namespace Verantis::Pavilo {

namespace {

bool Walks(const GameEntity& entity) { return entity.Renderer && entity.Renderer->Layer == RenderLayer::Agent; }

// The rest stays in the queue: 35 waiting entities take four frames.
constexpr size_t SignsPerFrame = 10;
constexpr float SecondsBetweenChecks = 2;  // Whether the signs still stand over what they belong to.
constexpr float UnitsPerPixel = 0.48F / 45;

const char* BaseFor(const std::string& pin) {
    static constexpr std::array<std::pair<const char*, const char*>, 7> bases{{
        {"collect", "pin_base_money"},
        {"water", "pin_base_water"},
        {"dispose_waste", "pin_base_waste"},
        {"clean", "pin_base_need"},
        {"feed", "pin_base_need"},
        {"occupy", "pin_base_need"},
        {"dna", "pin_base_need"},
    }};
    // The pin is a std::string, so the names are compared by their text and not by their
    // addresses. "feed" gives "pin_base_need", and a name that is not in the table gives the plain
    // "pin_base".
    const auto found = std::ranges::find(bases, pin, &std::pair<const char*, const char*>::first);
    return found == bases.end() ? "pin_base" : found->second;
}

// How far the pictures of an object reach above its place.
float HeightOf(const SceneObject& object) {
    // Starting at zero, the result is never negative, even if all pictures lie below the place.
    float top = 0;
    for (const auto* visual : object.GetAllBelow<VisualElementComponent>()) {
        if (!visual->GetSprite()) continue;
        const Bounds bounds = visual->LocalBounds();
        top = std::max(top, visual->Host().LocalPosition().y + bounds.High().y);
    }
    return top;
}

}  // namespace

void PinLayer::OnCreated() {
    auto& bus = *Service<IMessageBus>();
    bus.Subscribe<ShowPinMessage>(this, [this](const ShowPinMessage& message) {
        if (message.PinProvider) Add(*message.PinProvider, message.PinType);
    });
    bus.Subscribe<HidePinMessage>(this, [this](const HidePinMessage& message) { Remove(message); });
    bus.Subscribe<EntityMovedMessage>(this, [this](const EntityMovedMessage& message) {
        const auto sign = signs.find(message.Entity.get());
        if (sign != signs.end() && sign->second.Object) Place(sign->second, *message.Entity);
    });
    bus.Subscribe<EntitiesAddedMessage>(this, [this](const EntitiesAddedMessage& message) {
        for (const GameEntityPointer& entity : message.Entities) AddPinsOf(*entity);
    });
    bus.Subscribe<EntitiesRemovedMessage>(this, [this](const EntitiesRemovedMessage& message) {
        for (const GameEntityPointer& entity : message.Entities) Forget(*entity);
    });
    // Show needs a view to refer to, and there is none before the first park.
    bus.Subscribe<DeInitializeApplicationMessage>(this, [this](const auto&) {
        if (view) Show(nullptr, *view);
    });
    bus.Subscribe<HitTestMessage>(this, [this](const HitTestMessage& message) { AnswerTap(message); });
}

// Starts from nothing: the objects of all signs are destroyed together with the entries that refer
// to them. The signs of the new park are only queued here and appear over the next frames.
void PinLayer::Show(IEntityManager* newPark, const ParkView& parkView) {
    Host().DestroyChildren();
    signs.clear();
    waiting.clear();
    park = newPark;
    view = &parkView;
    if (!newPark) return;
    for (const GameEntityPointer& entity : newPark->GetEntities()) AddPinsOf(*entity);
}

// --- What comes and goes

// That it had before it came into the park.
void PinLayer::AddPinsOf(const GameEntity& entity) {
    for (IPinProvider* provider : entity.GetModules<IPinProvider>()) {
        for (const std::string& type : provider->VisiblePins()) Add(*provider, type);
    }
}

void PinLayer::Add(IPinProvider& provider, const std::string& type) {
    const GameEntity* entity = provider.Entity();
    // The messages come from the bus and may concern another park than the one shown. This stands
    // before signs[entity], which would otherwise make an entry for a foreign entity.
    if (!entity || !park || park != &entity->EntityManager()) return;
    std::vector<Pin>& pins = signs[entity].Pins;
    const Pin pin{&provider, type};
    if (std::ranges::find(pins, pin) != pins.end()) return;
    pins.push_back(pin);
    // Only the first pin queues the entity. A later one changes nothing on the screen until those
    // before it are gone.
    if (pins.size() == 1) waiting.push_back(entity);
}

void PinLayer::Remove(const HidePinMessage& message) {
    const GameEntity* entity = message.PinProvider ? message.PinProvider->Entity() : nullptr;
    const auto sign = signs.find(entity);
    if (sign == signs.end()) return;
    std::erase(sign->second.Pins, Pin{message.PinProvider, message.PinType});
    // This may erase the entry when its last pin is gone, so the iterator must not be used after
    // it.
    Refresh(entity);
    ShowNext();
}

// Those that had no room beside another.
void PinLayer::ShowNext() {
    // Refresh drops a crowded entity from the queue without showing it. A sign that goes may have
    // made room, so all that are still without one get another try.
    for (const auto& [entity, sign] : signs) {
        if (sign.Shown.empty() && std::ranges::find(waiting, entity) == waiting.end()) waiting.push_back(entity);
    }
}

void PinLayer::Forget(const GameEntity& entity) {
    const auto sign = signs.find(&entity);
    if (sign == signs.end()) return;
    if (sign->second.Object) sign->second.Object->Destroy();
    signs.erase(sign);
    std::erase(waiting, &entity);
}

void PinLayer::OnFrame(float gameSeconds) {
    for (size_t count = 0; count < SignsPerFrame && !waiting.empty(); ++count) {
        const GameEntity* entity = waiting.front();
        waiting.pop_front();
        Refresh(entity);
    }
    // Walkers move all the time, so their signs follow in each frame. Other signs move with an
    // EntityMovedMessage or at the check below.
    for (const auto& [entity, sign] : signs) {
        if (sign.Object && Walks(*entity)) Place(sign, *entity);
    }
    sinceCheck += gameSeconds;
    if (sinceCheck < SecondsBetweenChecks) return;
    sinceCheck = 0;
    for (const auto& [entity, sign] : signs) {
        if (sign.Object) Place(sign, *entity);  // Its picture may have come meanwhile.
    }
}

// --- A sign

void PinLayer::Refresh(const GameEntity* entity) {
    const auto found = signs.find(entity);
    if (found == signs.end()) return;
    Sign& sign = found->second;
    std::erase_if(sign.Pins, [](const Pin& pin) { return !pin.Provider; });
    if (sign.Pins.empty()) return Forget(*entity);
    const std::string& type = sign.Pins.front().Type;
    if (sign.Shown == type || (!sign.Object && IsCrowded(*entity, type))) return;
    sign.Shown = type;
    if (!sign.Object) Build(sign);
    sign.Base->SetSprite(FindSprite(BaseFor(type)));
    sign.Icon->SetSprite(FindSprite(type));
    Place(sign, *entity);
    // The full scale is set before the tween, which is given only its start, zero, and grows the
    // sign up to it.
    sign.Object->SetLocalScale({UnitsPerPixel, UnitsPerPixel, UnitsPerPixel});
    TweenFrom(*sign.Object, TweenProperty::Scale, {0, 0, 0}, {.Duration = 0.35F, .Shape = Ease::BackOut});
}

// Only signs of the same type that are already shown count, so the entity, having none yet, is not
// in its own way. An anchor at a distance of 1 is too near, one at 2 is not.
bool PinLayer::IsCrowded(const GameEntity& entity, const std::string& type) const {
    if (Walks(entity)) return false;  // It will be elsewhere soon.
    constexpr double distance = 1.8;  // Cells.
    const Cell place = entity.Spatial->Anchor();
    return std::ranges::any_of(signs, [&](const auto& entry) {
        const auto& [other, sign] = entry;
        return sign.Shown == type && other->Spatial && other->Spatial->Anchor().Distance(place) < distance;
    });
}

void PinLayer::Build(Sign& sign) {
    // Measured inside the sign, which Refresh scales by UnitsPerPixel: 66 * 0.48 / 45 puts the
    // icon about 0.7 world units up along the sign.
    constexpr float middleOfTheBase = 66;
    sign.Object = &Host().AddChild("pin");
    sign.Object->SetLocalRotation(Quaternion::Euler({30, -45, 0}));
    sign.Base = &sign.Object->AddChild("base").Add<SpriteRenderer>();
    SceneObject& icon = sign.Object->AddChild("icon");
    icon.SetLocalPosition({0, middleOfTheBase, -1});
    icon.SetLocalScale({0.6F, 0.6F, 1});
    sign.Icon = &icon.Add<SpriteRenderer>();
    constexpr int aboveAllObjects = 10;
    sign.Base->SetSortingOrder(aboveAllObjects);
    sign.Icon->SetSortingOrder(aboveAllObjects + 1);
}

// Over the middle of what it belongs to, above its picture.
void PinLayer::Place(const Sign& sign, const GameEntity& entity) const {
    if (!entity.Spatial || !view) return;
    // Used when the entity occupies no cells. The y of the park runs against the z of the world,
    // hence the minus.
    const Vector3 walking{entity.Spatial->X(), 0, -entity.Spatial->Y()};
    const Vector3 middle = entity.Spatial->OccupiedCells().WorldCenter().value_or(walking);
    constexpr float highest = 3;
    const SceneObject* object = view->GetGameObjectByEntity(entity);
    // A picture 2.5 high puts the sign at 2, and one 5 high would give 4 but is held at 3. While
    // nothing is drawn yet the height is 1, and a later check corrects it.
    const float height = object ? std::min(highest, HeightOf(*object) * 0.8F) : 1;
    sign.Object->SetPosition(middle + Vector3{0, height, 0});
}

SceneObject* PinLayer::SignOf(const GameEntity& entity) const {
    const auto sign = signs.find(&entity);
    return sign == signs.end() ? nullptr : sign->second.Object.Get();
}

// --- Taps

void PinLayer::AnswerTap(const HitTestMessage& message) {
    if (message.Result.Handled) return;
    for (const auto& [entity, sign] : signs) {
        if (!sign.Object || !sign.Base->Visible()) continue;
        // The sign is turned and scaled, so the ray is brought into the space of its base, where
        // the bounds are a plain box.
        const Matrix toLocal = sign.Base->Host().ToWorld().Inverse();
        const Ray ray{toLocal.Point(message.Ray.origin), toLocal.Direction(message.Ray.direction)};
        if (!sign.Base->LocalBounds().Intersects(ray)) continue;
        message.Result.Handled = true;
        // The loop must end here, since Click may erase entries of the map that it walks through.
        return Click(entity);
    }
}

void PinLayer::Click(const GameEntity* entity) {
    // A copy, because PinClicked may lead to a HidePinMessage that removes this pin or the whole
    // entry. For the same reason the entry is looked up again below.
    const Pin pin = signs.at(entity).Pins.front();
    if (pin.Provider) pin.Provider->PinClicked(pin.Type);
    Service<IMessageBus>()->Publish(PinClickedMessage(this, pin.Type));
    const auto sign = signs.find(entity);
    if (sign == signs.end()) return;
    std::erase(sign->second.Pins, pin);  // Unless its provider has taken it away itself.
    Refresh(entity);
}

}  // namespace Verantis::Pavilo
