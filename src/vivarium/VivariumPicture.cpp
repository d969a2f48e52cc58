/*
 * Draws a tank: layers, animals and things become scene objects below one common child of the
 * host, which is scaled to cover the widget. Show starts afresh and LoadMissing asks the assets
 * service for the art; the callbacks check that an answer still fits before they build anything.
 * Each visual remembers its resting place, from which OnFrame shifts it sideways. An animal
 * preview may change the tank's own type for a while and puts it back when it ends. OnAwake has to
 * run first, as it creates that child.
 */
#include "vivarium/VivariumPicture.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "engine/base/Contains.h"
#include "engine/draw/Renderers.h"
#include "engine/scene/Tween.h"
#include "engine/widgets/Input.h"
#include "engine/widgets/Interface.h"
#include "park/model/ModuleOf.h"
#include "park/model/ObjectModules.h"
#include "park/view/EntityRenderComponent.h"
#include "vivarium/VivariumAnimalDataProvider.h"
#include "vivarium/VivariumAnimationEvent.h"
#include "vivarium/VivariumEnclosureContainerModul.h"
#include "vivarium/VivariumEnclosureObjectDataProvider.h"
#include "vivarium/VivariumEntityRenderComponent.h"

namespace Verantis::Pavilo {

static const Views<VivariumPicture> knownVivariumPicture;

namespace {

constexpr Vector2 FullSize{1480, 700};  // Of the art, which goes a little further on all sides.
constexpr int FirstSortingOrder = 2;    // Of depth 0.

const Service<VivariumAssetsHandler> service;

// The pointer leads into the tank's own list of layers, so it must not be kept across a change of
// type. Null means that the current look has no such layer.
const LayerElementDefinition* LayerOf(const VivariumDataProvider& tank, const std::string& name) {
    const auto& layers = tank.SortedLayers();
    const auto layer = std::ranges::find(layers, name, &LayerElementDefinition::Name);
    return layer == layers.end() ? nullptr : &*layer;
}

}  // namespace

void VivariumPicture::OnAwake() {
    space = &Host().AddChild("TankView");
    Host().Add<VivariumEntityRenderComponent>();
}

void VivariumPicture::OnLateFrame() { Fit(*space, Need(Host().Get<Widget>()).LocalArea()); }

void VivariumPicture::Fit(SceneObject& tank, const Rectangle& room) {
    // The larger ratio wins, so the art covers the room and sticks out where the shapes differ. A
    // room of 1480 by 1400 gives ratios 1 and 2, hence scale 2 and art 2960 wide, 740 too much on
    // either side. The lower limit keeps the scale above zero, because ViewBounds divides by it.
    const float scale = std::max({room.width / FullSize.x, room.height / FullSize.y, 0.01F});
    const Vector3 corner{room.Center().x - FullSize.x * scale / 2, room.y, 0};
    // This is called every frame, so nothing is touched while the room stays the same.
    if (tank.LocalPosition() == corner && tank.LocalScale().x == scale) return;
    tank.SetLocalScale({scale, scale, 1});
    tank.SetLocalPosition(corner);
}

// The reverse of Fit: the widget's area in the units of the art. With scale 2, the area starting
// at -740 and the corner at -1480, the visible part starts at 370; a width of 1480 becomes 740.
Rectangle VivariumPicture::ViewBounds() const {
    const Rectangle area = Need(Host().Get<Widget>()).LocalArea();
    const float scale = space->LocalScale().x;
    const Vector3 corner = space->LocalPosition();
    return {(area.x - corner.x) / scale, (area.y - corner.y) / scale, area.width / scale, area.height / scale};
}

// --- Building

void VivariumPicture::Show(VivariumDataProvider& shown) {
    Clear();
    tank = &shown;
    // Remembered apart from the tank, because a preview changes the tank's own type.
    shownType = shown.VivariumType();
    // Art that is delivered during this call appears at once; what comes after it fades in.
    arrivesLate = false;
    for (const GameObjectComponentRef& layer : shown.Components()) {
        if (!LayerOf(shown, layer.Id)) ShowLayer(layer.Id);  // There may be none in this kind of tank.
    }
    LoadMissing();
    arrivesLate = true;
}

// Can be called again at any time after Show: the callbacks skip layers with the same content,
// animals already shown and kinds of things already present, so only what is new gets built.
void VivariumPicture::LoadMissing() {
    if (!tank) return;
    for (const GameObjectComponentRef& layer : tank->Components()) {
        if (LayerOf(*tank, layer.Id)) ShowLayer(layer.Id);
    }
    for (VivariumAnimalDataProvider* animal : tank->Animals()) LoadAnimal(*animal);
    LoadObjects();
}

void VivariumPicture::Clear() {
    for (const auto& [name, visual] : layers) Remove(visual);
    for (const auto& [name, visual] : objects) Remove(visual);
    for (const AnimalVisual& visual : animals) Remove(visual);
    layers.clear();
    objects.clear();
    animals.clear();
    // The place markers are only hidden, since ShowPlaces uses them again.
    for (const auto& place : places) place->SetActive(false);
    isPreviewActive = false;
}

// Destroys the scene object but leaves the entry, so callers have to erase or overwrite it
// themselves.
void VivariumPicture::Remove(const Visual& visual) {
    if (visual.Object) visual.Object->Destroy();
}

// Answers may be late: the player has gone on to another tank, or it looks different by now.
bool VivariumPicture::IsShown(const Ref<VivariumDataProvider>& asked, const std::string& type) const {
    return asked && asked == tank && tank->VivariumType() == type;
}

void VivariumPicture::ShowLayer(const std::string& name) {
    if (!tank) return;
    const auto& components = tank->Components();
    const auto layer = std::ranges::find(components, name, &GameObjectComponentRef::Id);
    if (layer == components.end()) return;
    // A copy, because the callback compares the type at the time of asking with the one the tank
    // has when the answer comes.
    const std::string type = tank->VivariumType();
    service->LoadEnclosureLayer(this, layer->Skin + "_" + type, tank->VivariumCategory(),
                                [this, name, type, asked = tank](const Set& set) {
                                    if (IsShown(asked, type)) OnLayerLoaded(name, set);
                                });
}

void VivariumPicture::OnLayerLoaded(const std::string& name, const Set& set) {
    Visual& visual = layers[name];
    // The same art is kept, so asking again causes no flicker. An entry whose object is missing is
    // built anew even if the name matches.
    if (visual.Object && visual.Content == set.Name) return;
    Remove(visual);
    visual = {.Content = set.Name};
    const auto* definition = LayerOf(*tank, name);
    // A picture is preferred to a figure and stands at the offset from the definition, while a
    // figure stands at the origin. If the set has neither, the entry stays without an object,
    // which the loops over the visuals allow for.
    if (!set.Images.empty()) {
        const Vector2 place =
            definition ? Vector2{static_cast<float>(definition->OffsetX), static_cast<float>(definition->OffsetY)}
                       : Vector2{};
        visual.Object = &AddPicture(name, place, set.Images.front());
        visual.Place = {place.x, place.y, 0};
    } else if (!set.Templates.empty() && set.Templates.front()) {
        visual.Object = &AddFigure(name, {}, set.Templates.front());
    }
    SortLayers();
}

void VivariumPicture::SortLayers() {
    if (!tank) return;
    for (const LayerElementDefinition& layer : tank->SortedLayers()) {
        for (const auto* visuals : {&layers, &objects}) {
            const auto found = visuals->find(layer.Name);
            if (found == visuals->end() || !found->second.Object) continue;
            // Depth 3 becomes order 5. Things are found here too if their kind is also the name of
            // a layer. A layer without a definition is not reached and keeps the order 1 it got
            // when added, just below depth 0.
            found->second.Object->Get<Drawable>()->SetSortingOrder(layer.Depth + FirstSortingOrder);
        }
    }
}

SceneObject& VivariumPicture::Add(const std::string& name, Vector2 place) {
    SceneObject& object = space->AddChild(name);
    object.SetLocalPosition({place.x, place.y, 0});
    return object;
}

SceneObject& VivariumPicture::AddPicture(const std::string& name, Vector2 place, const TexturePointer& texture) {
    SceneObject& object = Add(name, place);
    auto& picture = object.Add<SpriteRenderer>();
    picture.SetSprite(Sprite::Whole(texture, {0, 0}));
    picture.SetSortingOrder(1);
    if (arrivesLate) Fade(object, 0, 1);
    return object;
}

SceneObject& VivariumPicture::AddFigure(const std::string& name, Vector2 place, const SkeletonPointer& figure,
                                        float opacity) {
    SceneObject& object = Add(name, place);
    auto& animation = object.Add<SkeletonAnimation>();
    animation.Show(figure);
    animation.SetSortingOrder(1);
    animation.Tint.alpha = opacity;
    if (arrivesLate) Fade(object, 0, opacity);
    return object;
}

void VivariumPicture::Fade(SceneObject& object, float from, float to) {
    constexpr float Seconds = 0.4F;
    // The object may carry a sprite or a skeleton, so both are tried.
    const auto show = [&object](float alpha) {
        if (auto* picture = object.Get<SpriteRenderer>()) picture->Tint.alpha = alpha;
        if (auto* figure = object.Get<SkeletonAnimation>()) figure->Tint.alpha = alpha;
    };
    // Applied before the tween begins, so the object doesn't show for a moment at its full
    // opacity.
    show(from);
    TweenNumber(object, from, to, show, {.Duration = Seconds});
}

// A resident that the server doesn't know yet is half transparent until ShowAccepted completes it.
static float OpacityOf(const ParkObjectDataProvider& resident) { return resident.IsServerKnown() ? 1 : 0.5F; }

void VivariumPicture::ShowAccepted(const GameEntityPointer& resident) {
    const auto* binding = ModuleOf<VisualElementBinding>(resident);
    // The bound object may belong to another view, so only figures below this tank's space are
    // touched.
    if (!binding || !binding->BoundObject || !binding->BoundObject->IsBelow(space.Get())) return;
    const auto* figure = binding->BoundObject->Get<SkeletonAnimation>();
    // The fade starts at the present opacity, for instance from 0.5 to 1, so there is no jump.
    if (figure->Tint.alpha < 1 && binding->DataProvider->IsServerKnown())
        Fade(*binding->BoundObject, figure->Tint.alpha, 1);
}

// --- Animals

static std::string SkinOf(const VivariumAnimalDataProvider& animal, const std::string& gender) {
    const auto& components = animal.Components();
    // The component whose state is the gender names the skin; without one the species itself
    // serves as the name.
    const auto component = std::ranges::find(components, gender, &GameObjectComponentRef::State);
    return component == components.end() ? animal.SpeciesType() : component->Skin;
}

static AnimalGender GenderOf(const VivariumAnimalDataProvider& animal) {
    // An animal without a gender yet is drawn with the one that belongs to its place.
    if (animal.Gender() != AnimalGender::None) return animal.Gender();
    return VivariumAnimalDataProvider::GetGenderForStartPosition(animal.StartPosition);
}

void VivariumPicture::LoadAnimal(VivariumAnimalDataProvider& animal) {
    service->LoadAnimal(this, SkinOf(animal, EnumName(GenderOf(animal))),
                        [this, asked = tank, animal = Ref(&animal)](const Set& set) {
                            // Unlike with layers and things the type isn't compared, because the
                            // skin asked for doesn't depend on it.
                            if (animal && asked == tank) OnAnimalLoaded(*animal, set);
                        });
}

void VivariumPicture::OnAnimalLoaded(VivariumAnimalDataProvider& animal, const Set& set) {
    const auto inTank = tank->Animals();
    const bool isKnown = std::ranges::any_of(animals, [&](const auto& visual) { return visual.Animal == &animal; });
    // Two requests for one animal may be under way, and it may have left in the meantime: the
    // first answer builds the figure, later ones and those for a departed animal are ignored.
    if (isKnown || !Contains(inTank, &animal)) return;
    const std::string gender = EnumName(GenderOf(animal));
    const std::string& species = animal.SpeciesType();
    // A figure fits if it is named after the species alone or after species and gender, joined by
    // an underscore. The first that fits is taken, and empty templates are skipped.
    const auto figure = std::ranges::find_if(set.Templates, [&](const SkeletonPointer& each) {
        return each && (each->Name == species || each->Name == species + "_" + gender);
    });
    if (figure == set.Templates.end()) return;

    const AnimationClipDefinition& definition = animal.GOComponentDef().AnimationClips;
    SceneObject& object = AddFigure("animals." + species + "_" + gender, definition.Offset, *figure, OpacityOf(animal));
    object.SetLocalScale({definition.Scale.x, definition.Scale.y, 1});
    object.Add<GameEntityComponent>().Entity = animal.GetEntity();
    // This link is how a tap finds the figure's bounds and how ShowAccepted finds the figure.
    if (auto* binding = animal.Owner->GetModule<VisualElementBinding>()) binding->BoundObject = &object;
    object.Add<VivariumAnimationEvent>().Begin(animal.StartPosition);
    AnimalVisual& visual = animals.emplace_back();
    visual.Object = &object;
    visual.Place = object.LocalPosition();
    visual.Animal = &animal;
}

// True only if this was the last animal shown. An animal that wasn't shown gives false, even if
// the picture has none.
bool VivariumPicture::RemoveAnimal(const VivariumAnimalDataProvider& animal) {
    const auto visual = std::ranges::find_if(animals, [&](const auto& each) { return each.Animal == &animal; });
    if (visual == animals.end()) return false;
    Remove(*visual);
    animals.erase(visual);
    return animals.empty();
}

// --- Things

void VivariumPicture::LoadObjects() {
    for (VivariumEnclosureObjectDataProvider* object : tank->EnclosureObjects()) LoadObject(*object);
}

void VivariumPicture::LoadObject(VivariumEnclosureObjectDataProvider& object) {
    const std::string type = tank->VivariumType();
    service->LoadEnclosureObject(this, object.GameObjectType() + "_" + type,
                                 [this, type, asked = tank, object = Ref(&object)](const Set& set) {
                                     if (object && IsShown(asked, type)) OnObjectLoaded(*object, set);
                                 });
}

// Where the definition puts it in this kind of tank.
static Vector2 PlaceOf(const VivariumEnclosureObjectDataProvider& object, const std::string& type) {
    const auto& definitions = object.PositionDefinition();
    const auto place = std::ranges::find(definitions, type, &PositionElementDefinition::Identifier);
    return place == definitions.end() ? Vector2{} : place->Offset;
}

void VivariumPicture::OnObjectLoaded(VivariumEnclosureObjectDataProvider& object, const Set& set) {
    const auto inTank = tank->EnclosureObjects();
    const std::string& kind = object.GameObjectType();
    const bool isMissing = set.Templates.empty() || !set.Templates.front();
    // Things are kept by kind, so a second one of the same kind gets no figure of its own. The key
    // also lets SortLayers match a thing with the layer of that name.
    if (isMissing || objects.contains(kind) || !Contains(inTank, &object)) return;
    const Vector2 place = PlaceOf(object, tank->VivariumType());
    SceneObject& visual = AddFigure(set.Name, place, set.Templates.front(), OpacityOf(object));
    visual.Add<GameEntityComponent>().Entity = object.GetEntity();
    if (auto* binding = object.Owner->GetModule<VisualElementBinding>()) binding->BoundObject = &visual;
    objects[kind] = {&visual, {place.x, place.y, 0}, set.Name};
    SortLayers();
}

void VivariumPicture::RemoveGoneObjects() {
    std::erase_if(objects, [](const auto& entry) {
        const Ref<SceneObject>& object = entry.second.Object;
        const bool isGone = !object || object->Get<GameEntityComponent>()->Entity->Disposed();
        // Erasing the entry alone would leave the figure in the scene, so it is destroyed first.
        if (isGone) Remove(entry.second);
        return isGone;
    });
}

// --- Previews

void VivariumPicture::LoadAnimalPreview(VivariumAnimalDataProvider& animal, bool isActive) {
    if (!tank) return;
    if (isActive) {
        ShowPlaces(animal);
    } else {
        for (const auto& place : places) place->SetActive(false);
    }
    ShowAnimals(!isActive);
    // Only a tank that was shown with the normal type is redecorated, and only when the preview
    // starts or ends. Moving on to another animal during a preview just updates the places.
    if (isActive == isPreviewActive || shownType != VivariumDataProvider::Normal) return;
    isPreviewActive = isActive;
    // Has to come before the requests below: they ask for art of the new type, and IsShown then
    // drops answers meant for the old one.
    tank->SetVivariumType(isActive ? animal.VivariumType() : VivariumDataProvider::Normal);
    for (const GameObjectComponentRef& layer : tank->Components()) ShowLayer(layer.Id);
    SortLayers();
    // OnObjectLoaded skips kinds it already has, so the old figures must go before those for the
    // new type can come. Layers are replaced by name instead and need no clearing.
    for (const auto& [kind, visual] : objects) Remove(visual);
    objects.clear();
    LoadObjects();
}

void VivariumPicture::ShowAnimals(bool shown) {
    for (const AnimalVisual& visual : animals) {
        auto* animation = visual.Object ? visual.Object->Get<VivariumAnimationEvent>() : nullptr;
        if (animation) shown ? animation->ContinueAnimation() : animation->StopAnimationForPreview();
    }
}

// One for each animal that finds room: green where it can live, grey where somebody does.
void VivariumPicture::ShowPlaces(const VivariumAnimalDataProvider& animal) {
    constexpr Color Free{0.4F, 1, 0.4F, 0.85F};
    constexpr Color Taken{0.5F, 0.5F, 0.5F, 0.6F};
    constexpr int AboveAll = 1000;
    const std::vector<int> freePlaces = Need(tank->Container()).GetFreeAnimalPlacementPositions(animal);
    size_t count = 0;
    for (const PositionElementDefinition& definition : animal.PositionDefinition()) {
        // The suffix is the number of the place. With places 1 to 4 defined and a limit of 2, two
        // markers are shown, and any further ones from an earlier preview are hidden after the
        // loop.
        if (definition.Suffix > animal.MaxRoommates()) continue;
        if (count == places.size()) places.emplace_back(&Add("Place", {}));
        SceneObject& place = *places[count++];
        place.SetLocalPosition({definition.Offset.x, definition.Offset.y, 0});
        place.SetActive(true);
        auto& marker = place.GetOrAdd<SpriteRenderer>();
        marker.SetSortingOrder(AboveAll);
        marker.Tint = Contains(freePlaces, definition.Suffix) ? Free : Taken;
        const AnimalGender gender = VivariumAnimalDataProvider::GetGenderForStartPosition(definition.Suffix);
        service->LoadAnimal(&place, SkinOf(animal, EnumName(gender)), [&marker, gender](const Set& set) {
            if (set.Images.empty()) return marker.SetSprite(nullptr);
            const size_t picture = gender == AnimalGender::Female ? 1 : 0;  // In the order of their names.
            // If there is just one picture, the index for a female is lowered from 1 to 0, so both
            // genders share it. The check for an empty set has to come first, or the size less one
            // would wrap around.
            marker.SetSprite(Sprite::Whole(set.Images[std::min(picture, set.Images.size() - 1)], {0.5F, 0}));
        });
    }
    for (; count < places.size(); ++count) places[count]->SetActive(false);
}

void VivariumPicture::ShowObjectPreview(VivariumEnclosureObjectDataProvider* object) {
    // The old preview goes in any case, so passing null simply ends it.
    if (objectPreview) objectPreview->Destroy();
    objectPreview = nullptr;
    if (!object || !tank) return;
    const std::string& type = tank->VivariumType();
    objectPreview = &Add("Preview", PlaceOf(*object, type));
    service->LoadEnclosureObject(objectPreview.Get(), object->GameObjectType() + "_" + type, [this](const Set& set) {
        if (set.Templates.empty() || !objectPreview) return;
        // Cutting the name at its last underscore gives the layer: plant_big_normal becomes
        // plant_big. Without such a layer the preview gets order 1.
        const auto* layer = LayerOf(*tank, set.Name.substr(0, set.Name.rfind('_')));
        auto& preview = objectPreview->GetOrAdd<SkeletonAnimation>();
        preview.Show(set.Templates.front());
        preview.Tint = {0.4F, 1, 0.4F, 0.85F};
        preview.SetSortingOrder(layer ? layer->Depth + FirstSortingOrder : 1);
    });
}

// --- The layers move a little against each other

void VivariumPicture::OnFrame(float gameSeconds) {
    constexpr float Slowness = 0.8F;
    constexpr float Swing = 0.35F;  // Of its own accord,
    constexpr float Speed = 0.4F;
    constexpr float Following = 0.65F;  // and after the mouse.
    time += gameSeconds;
    const auto& root = Need(Host().GetInParents<Interface>());
    const Vector2 pointer = Interface::PointOn(root.Host(), Input::Current()->Main().Position);
    // Both shares add up to 1, so the aim stays between -1 and 1. A pointer at a quarter of the
    // width gives 0.5, which counts as 0.325; the swing adds up to 0.35 either way and repeats
    // about every 16 seconds.
    const float aim =
        std::clamp(2 * pointer.x / root.Width(), -1.0F, 1.0F) * Following + std::sin(time * Speed) * Swing;
    // Each frame covers a part of the remaining way: 0.2 seconds cover a quarter of it. The limit
    // of 1 keeps a long frame from overshooting the aim.
    look += (aim - look) * std::min(1.0F, gameSeconds / Slowness);
    for (auto& [name, visual] : layers) Sway(visual);
    for (auto& [kind, visual] : objects) Sway(visual);
    for (AnimalVisual& visual : animals) Sway(visual);
}

// What is near goes further than what is far away.
void VivariumPicture::Sway(Visual& visual) const {
    constexpr float Farthest = -6;
    constexpr float PerDepth = 0.2F;
    constexpr float Nearest = 14;
    if (!visual.Object) return;
    const auto depth = static_cast<float>(visual.Object->Get<Drawable>()->SortingOrder());
    // Order 2 gives -5.6, order 30 gives 0 and stands still, and from order 100 on it is 14. Low
    // orders therefore move against the high ones.
    const float way = std::min(Farthest + PerDepth * depth, Nearest);
    // Counted from the resting place and not from the present position, so the shifts don't add up
    // over the frames.
    visual.Object->SetLocalPosition(visual.Place + Vector3{-look * way, 0, 0});
}

}  // namespace Verantis::Pavilo
