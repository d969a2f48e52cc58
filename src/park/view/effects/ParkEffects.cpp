/*
 * Plays particle effects at cells of the park: smoke under what is placed, hearts, leaves and
 * coins over pins, and stars over arrivals. Most are played as soon as their message comes.
 * Arrivals are kept as news instead, and OnFrame plays them once the park is uncovered and the
 * place is in view, for which it may move the camera. Whether the park is uncovered comes from the
 * ToggleEffectsMessage that EffectManager publishes; OnFrame and ShowPinEffect heed it, Show plays
 * without asking.
 */
#include "park/view/effects/ParkEffects.h"

#include <algorithm>

#include "core/ServiceLocator.h"
#include "core/SoundManager.h"
#include "engine/draw/Camera.h"
#include "engine/scene/SceneObject.h"
#include "park/life/Agent.h"
#include "park/model/CameraMessages.h"
#include "park/model/IInstanceManager.h"
#include "park/model/ModuleOf.h"
#include "park/model/SpatialModule.h"
#include "park/objects/BuildingDataProvider.h"
#include "park/objects/EnclosureDataProvider.h"
#include "park/view/animation/AnimationRepository.h"

namespace Verantis::Pavilo {

namespace {

// Play sets the picture on the copy in each particle system, so one description serves all
// pictures.
const ParticleEffect Fountain{.Duration = 0.25F,
                              .Burst = 7,
                              .Life = {0.6F, 1.0F},
                              .Speed = {1.2F, 2.2F},
                              .Spread = 45,
                              .Radius = 0.2F,
                              .Gravity = 2.5F,
                              .Size = {0.4F, 0.65F},
                              .Growth = 0.7F};
const ParticleEffect Puff{.Duration = 0.15F,
                          .Burst = 3,
                          .Life = {0.5F, 0.9F},
                          .Speed = {0.3F, 0.7F},
                          .Spread = 60,
                          .Radius = 0.3F,
                          .Size = {0.5F, 0.8F},
                          .Growth = 1.7F,
                          .Spin = {-40, 40},
                          .FadeOut = 0.8F};

Vector3 Over(Cell cell) { return cell.ToVector3() + Vector3{0.5F, 1.2F, -0.5F}; }

}  // namespace

void ParkEffects::OnCreated() {
    auto& bus = *Service<IMessageBus>();
    bus.Subscribe<ToggleEffectsMessage>(this, [this](const auto& message) { enabled = message.EnableEffects; });
    bus.Subscribe<ShowEffectMessage>(this, &ParkEffects::Show);
    bus.Subscribe<HidePinMessage>(this, &ParkEffects::ShowPinEffect);
}

void ParkEffects::Play(Vector3 place, const std::string& picture, const ParticleEffect& effect) {
    auto& pictures = *Service<AnimationRepository>();
    if (!pictures.HasImage(picture)) return;
    SceneObject& cloud = Host().AddChild(picture);
    cloud.SetPosition(place);
    // The effect is captured by value, since the sprite may come after this call and the caller's
    // copy may be gone.
    pictures.GetImage(picture).AddInitializationTarget(&cloud, [&cloud, effect](const SpritePointer& sprite) {
        constexpr int AboveAllObjects = 5;
        auto& particles = cloud.Add<ParticleSystem>(effect);
        particles.Effect.Look = sprite;
        particles.DestroyWhenDone = true;
        particles.SetSortingOrder(AboveAllObjects);
    });
}

void ParkEffects::Show(const ShowEffectMessage& message) {
    if (message.Effect == EffectType::PlacementSmokeEffect) return ShowSmoke(message);
    if (message.Effect == EffectType::BabyPlacementEffect) Play(Over(message.GameCell), "heart", Fountain);
    if (message.Effect == EffectType::RechargeEffect) {
        // Only the cell is copied, as the message may not outlive the delay.
        After(message.Delay, [this, cell = message.GameCell] {
            if (!Service<IInstanceManager>()->IsOwn()) return;  // The player visits somebody else by now.
            Play(Over(cell), "leaf", Fountain);
            Service<ISoundManager>()->PlaySound(Sounds::Feed);
        });
    }
    if (message.Effect == EffectType::SpawnEmployeeEffect) {
        const bool isHired = ModuleOf<AgentModule>(message.EffectTarget) != nullptr;
        // There is room for one piece of news: a later arrival replaces one that still waits.
        news = message;
        secondsForNews = 30;
        // The view follows only somebody hired while the park was covered, as from a window. If
        // the park is open, the player is already looking at it.
        viewFollows = isHired && !enabled;
    }
}

// An employee goes on and occupies nothing, and what stood there may be gone.
static CellSet CellsOf(const ShowEffectMessage& news) {
    const GameEntity* entity = news.EffectTarget.get();
    if (!entity) return news.GameCells;
    // Something sold or removed in the meantime has no cells; OnFrame takes that as a sign to drop
    // the news.
    if (entity->Disposed()) return {};
    const CellSet& cells = entity->Spatial->OccupiedCells();
    return cells.Empty() ? CellSet({entity->Spatial->Anchor()}) : cells;
}

// Below a star for each cell a large home would vanish. New land has nothing on it.
static std::vector<Cell> PlacesOfStars(const ShowEffectMessage& news) {
    constexpr size_t Most = 5;
    const CellSet cells = CellsOf(news);
    if (!news.EffectTarget) return cells.Cells();
    std::vector<Cell> few;
    // Rounding up keeps the number of stars at five or below, and starting at half a step centres
    // them. For 12 cells the step is 3 and the stars stand at 1, 4, 7 and 10; for 25 it is 5, from
    // 2 to 22. Without cells the step is 0, but the loop doesn't run.
    const size_t step = (cells.Count() + Most - 1) / Most;
    for (size_t index = step / 2; index < cells.Count(); index += step) few.push_back(cells.Cells()[index]);
    return few;
}

static bool IsSeen(Cell cell) {
    const Camera* camera = Camera::Watching(Layer::Park);
    return camera && camera->MarginAround(cell.ToVector3()) > 0;
}

// It is welcomed where the player sees it, also if they come there a little later. The view leaves only for whom they
// have just hired, when they close that window: it would be a riddle at any other time.
void ParkEffects::OnFrame(float gameSeconds) {
    // The seconds for the news are counted only beyond this line, so they don't run out while the
    // park is covered or during a visit.
    if (!enabled || !news || !Service<IInstanceManager>()->IsOwn()) return;  // It waits for the player's return.
    // The wish to follow holds for the first uncovered frame only. Later the news just waits until
    // the player happens to look there.
    const bool glides = std::exchange(viewFollows, false);
    const CellSet cells = CellsOf(*news);
    if ((secondsForNews -= gameSeconds) <= 0 || cells.Empty()) return news.reset();
    const bool isSeen = std::ranges::any_of(cells, IsSeen);
    if (!isSeen && !glides) return;
    constexpr double Glide = 0.5;
    if (!isSeen) Service<IMessageBus>()->Publish(GlideMessage(this, *cells.begin()));
    // The exchange empties the news at once, so the next frame doesn't play it again.
    // PlacesOfStars asks for the cells after the delay, so the stars appear where an employee has
    // walked to by then.
    After(isSeen ? 0 : Glide, [this, message = *std::exchange(news, {})] {
        for (const Cell cell : PlacesOfStars(message)) Play(Over(cell), "star", Fountain);
    });
}

// Pins of the own park also go during a visit.
void ParkEffects::ShowPinEffect(const HidePinMessage& message) {
    const GameEntity* entity = message.PinProvider ? message.PinProvider->Entity() : nullptr;
    const std::optional<Cell> cell = entity ? message.PinProvider->GetPinCell() : std::nullopt;
    const EffectConfig& wanted = message.Effect;
    // An effect that isn't set differs from None and passes this test; None asks for no effect at
    // all.
    if (!enabled || !cell || wanted.Effect == EffectType::None) return;
    IInstanceManager& parks = *Service<IInstanceManager>();
    // A pin may belong to a park that isn't on the screen, and its cell would then mean another
    // place in the one shown.
    if (parks.GetInstanceByGameEntity(*entity) != &parks.Current()) return;
    const bool onlyColor = wanted.EffectColor && !wanted.Effect;
    // Stars stand in for a missing effect if a colour is given. In somebody else's park they come
    // in any case, together with the picture chosen below if there is one.
    if (onlyColor || !parks.IsOwn()) {
        ParticleEffect stars = Fountain;
        stars.StartColor = wanted.EffectColor.value_or(stars.StartColor);
        Play(Over(*cell), "star", stars);
    }
    switch (wanted.Effect.value_or(EffectType::None)) {
        case EffectType::PinEffectWater:
            return Play(Over(*cell), "drop", Fountain);
        case EffectType::CollectTrash:
            return Play(Over(*cell), "leaf", Fountain);
        case EffectType::AnimalPinEffect:
            return Play(Over(*cell), "heart", Fountain);
        case EffectType::MoneyGainEffect:
            return Play(Over(*cell), "coin", Fountain);
        default:
            return;
    }
}

// Along the outline of what has come down.
void ParkEffects::ShowSmoke(const ShowEffectMessage& message) {
    const GameEntity* target = message.EffectTarget.get();
    const bool isHeavy =
        target && (target->HasModule<BuildingDataProvider>() || target->HasModule<EnclosureDataProvider>());
    if (!isHeavy) return;
    for (const Cell cell : message.GameCells) {
        for (const Cell side : Directions) {
            // A side towards another cell of the same object lies inside it and gets no smoke.
            if (message.GameCells.Contains(cell + side)) continue;
            // Half a cell leads from the middle to the edge. Together with the 1.2 of Over, the
            // -1.1 leaves the smoke 0.1 above the ground. Y is negated because it runs against z,
            // as in Over.
            const Vector3 outwards{static_cast<float>(side.X) * 0.5F, -1.1F, static_cast<float>(-side.Y) * 0.5F};
            Play(Over(cell) + outwards, "smoke", Puff);
        }
    }
}

}  // namespace Verantis::Pavilo
