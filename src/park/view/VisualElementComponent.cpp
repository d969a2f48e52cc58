#include "park/view/VisualElementComponent.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "core/ServiceLocator.h"
#include "core/content/ResourceManager.h"
#include "engine/base/Clock.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneObject.h"
#include "park/placement/PlacementMessages.h"
#include "park/view/animation/AnimationRepository.h"
#include "park/view/animation/SetAnimator.h"
#include "park/view/animation/SpriteAnimator.h"

namespace Verantis::Pavilo {

static bool IsPlant(const std::string& name) {
    constexpr std::array Kinds{"tree_", "crown_", "bush_", "bamboo"};
    return std::ranges::any_of(Kinds, [&](const char* kind) { return name.starts_with(kind); });
}

void VisualElementComponent::Show(const VisualPiece& piece) {
    element = {piece.Component, piece.Element};
    offset = piece.Offset;
    flipped = piece.Flipped;
    sways = IsPlant(piece.SpriteName);
    Tint = element->Tint;
    SetSortingOrder(element->SortingOrder);
    Refresh();
    ShowPicture(piece);
}

void VisualElementComponent::SetObstacle(bool value, bool isHidden) {
    constexpr Color Red{1, 0.45F, 0.4F, 1};
    Tint = value ? element->Tint * Red : element->Tint;
    SetSortingOrder(element->SortingOrder + (isHidden ? Obstacles : 0));
}

void VisualElementComponent::SetSeeThrough(bool value, int order) {
    constexpr Color Faint{1, 1, 1, 0.65F};
    Tint = value ? element->Tint * Faint : element->Tint;
    SetSortingOrder(element->SortingOrder + (value ? order : 0));
}

void VisualElementComponent::ShowPicture(const VisualPiece& piece) {
    SetSprite(nullptr);
    const std::string& name = piece.SpriteName;
    auto& pictures = *Service<AnimationRepository>();
    if (piece.Moves && pictures.HasSet(name)) {
        Host().Add<SetAnimator>(pictures.GetSetInstance(name));
        return;
    }
    picture = pictures.HasImage(name) ? &pictures.GetImage(name) : nullptr;
    if (!picture) return ShowSheet(name, piece.ResourcePack);
    picture->AddInitializationTarget(this, [this, shown = picture](const SpritePointer& sprite) {
        if (picture == shown) SetSprite(sprite);  // It may show something else by now.
    });
}

void VisualElementComponent::ShowSheet(const std::string& name, const std::string& resourcePack) {
    const auto& sheets = *Service<SpriteArrayRepository>();
    if (sheets.Contains(name) && !sheets.GetEntry(name).frames.empty()) {
        const SpriteArrayDefinition& sheet = sheets.GetEntry(name);
        SetSprite(sheet.frames.front());
        if (sheet.frames.size() > 1) Host().Add<SpriteAnimator>(sheet);
    } else if (!resourcePack.empty()) {
        auto& bus = *Service<IMessageBus>();
        bus.Subscribe<ResourceMessage>(this, [this, name](const ResourceMessage& message) {
            if (!GetSprite() && message.SpriteName == name) ShowSheet(name, "");
        });
        Service<IResourceManager>()->LoadResource(resourcePack);
    }
}

void VisualElementComponent::SetFlipped(bool value) {
    if (flipped == value) return;
    flipped = value;
    Refresh();
}

void VisualElementComponent::SetShift(Vector3 way) {
    shift = way;
    Refresh();
}

static const Matrix& Facing() {
    static const Matrix facing = Matrix::Compose({}, Quaternion::Euler({30, -45, 0}), {1, 1, 1});
    return facing;
}
Vector3 VisualElementComponent::ToTheRight() { return Facing().right; }

void VisualElementComponent::Refresh() {
    constexpr float PixelsPerUnit = 45;
    // The entity's scale moves the picture, but not by its offset.
    const float entityScale = Host().LocalScale().x * Host().Parent()->LocalScale().x;
    const Vector3 aside = Facing().Direction({static_cast<float>(element->OffsetX) / PixelsPerUnit,
                                              static_cast<float>(-element->OffsetY) / PixelsPerUnit, element->ZOffset});
    position = element->Place.ToVector3() + aside * (1 / entityScale);
    if (flipped) position = {-position.z, position.y, -position.x};
    position += offset.ToVector3() + shift;
    MarkReshaped();
}

Matrix VisualElementComponent::Place() const {
    constexpr float Stretch = 1.0165F;  // The art's cells are a little wider than those that the camera sees.
    const Matrix& facing = Facing();
    const float scale = element->Scale;
    return Host().ToWorld() * Matrix{facing.right * ((flipped ? -Stretch : Stretch) * scale), facing.up * scale,
                                     facing.forward * scale, position};
}

// The wind goes over the land, from one plant to the next. Roots stay in place.
Matrix VisualElementComponent::PicturePlace() const {
    Matrix place = Place();
    if (!sways) return place;
    constexpr double Degree = 0.0175;
    const double time = InScene().GetTasks().GetClock().GameTime();
    const double gust = 1 + std::sin(time * 0.37 - place.origin.x * 0.11);
    const double lean = Degree * gust * std::sin(time * 1.3 - place.origin.x * 0.5 + place.origin.z * 0.3);
    place.up = place.up + place.right * static_cast<float>(flipped ? -lean : lean);
    return place;
}

// Ornaments share the rim of what they decorate: the first picture at a place draws it for all.
void VisualElementComponent::DrawHalo(Canvas& canvas) const {
    bool isFirst = true;
    for (const auto& component : Host().Components()) {
        const auto* picture = dynamic_cast<const VisualElementComponent*>(component.get());
        if (!picture || picture->Destroyed() || picture->position != position) continue;
        if (std::exchange(isFirst, false) && picture != this) return;
        picture->SpriteRenderer::DrawHalo(canvas);
    }
}

VisualElementComponent::Touch VisualElementComponent::TouchedBy(const Ray& ray) const {
    if (!GetSprite()) return Touch::None;
    const Matrix toLocal = Place().Inverse();
    const Ray local{toLocal.Point(ray.origin), toLocal.Direction(ray.direction)};
    if (!LocalBounds().Intersects(local)) return Touch::None;
    const Vector3 place = local.At(-local.origin.z / local.direction.z);
    return GetSprite()->IsSeenAt({place.x, place.y}) ? Touch::Picture : Touch::Frame;
}

}  // namespace Verantis::Pavilo
