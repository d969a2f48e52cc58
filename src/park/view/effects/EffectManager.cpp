/*
 * Turns messages about gains and refusals into pictures and texts that move over the interface.
 * Show finds a starting place for a gain and hands it to Fly, which lets it pop up and hop; FlyOn
 * then carries it to its counter and lets it vanish there. A counter is raised only on arrival, by
 * the function from CountOnArrival. OnFrame watches whether something covers the park and
 * publishes each change, which ParkEffects listens to as well. While the park is covered, gains
 * don't fly, but sparkles on cards and refusals are still shown.
 */
#include "park/view/effects/EffectManager.h"

#include <algorithm>
#include <cmath>

#include "backend/Balance.h"
#include "cards/ICardManager.h"
#include "core/ILocalization.h"
#include "core/Logger.h"
#include "core/StringUtils.h"
#include "engine/app/Application.h"
#include "engine/data/Random.h"
#include "engine/draw/Camera.h"
#include "engine/draw/Particles.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Tween.h"
#include "engine/widgets/Image.h"
#include "engine/widgets/Interface.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/Services.h"
#include "events/ISeasonEventManager.h"
#include "park/model/CameraMessages.h"
#include "park/model/IInstanceManager.h"
#include "park/model/SpatialModule.h"
#include "park/view/animation/AnimationRepository.h"
#include "park/view/effects/FloatingTexts.h"
#include "store/BalanceWidget.h"
#include "ui/hud/LevelBar.h"
#include "ui/hud/LoadingScreenMessages.h"
#include "ui/popups/PopupManager.h"
#include "ui/windows/Navigator.h"
#include "vivarium/IVivariumView.h"
#include "vivarium/VivariumDataProvider.h"

namespace Verantis::Pavilo {

static const Views<EffectManager> knownEffectManager;

namespace {

// Where a counter stands; none while it is not to be seen.
template <class Counter>
std::optional<Vector3> PlaceOf(const Scene& scene) {
    const Counter* counter = scene.FindComponent<Counter>();
    return counter ? std::optional(counter->Host().Position()) : std::nullopt;
}

// The values are copied because the message may be gone when the gain arrives, more than a second
// later. The level bar is looked up only then, so a bar that has disappeared in the meantime is
// passed over.
std::function<void()> CountOnArrival(const ShowEffectMessage& gain) {
    return [amount = gain.Amount, isMoney = gain.Effect == EffectType::MoneyGainEffect, action = gain.Action] {
        if (isMoney) return Service<IBalanceProvider>()->AddUnbooked(amount, action);
        if (auto* stars = Application::Current().Scene.FindComponent<LevelBar>()) stars->Count(amount, action);
    };
}

}  // namespace

void EffectManager::Init() {
    Listen<ShowEffectMessage>(&EffectManager::Show);
    Listen<ShowScrollingUITextMessage>(&EffectManager::ShowText);
    Listen<ActionRefusedMessage>(&EffectManager::TellOfRefusal);
    // Both kinds of loading screen set the same flag, so the message that came last decides.
    Listen<ShowLoadingScreenMessage>([this] { loading = true; });
    Listen<HideLoadingScreenMessage>([this] { loading = false; });
    Listen<ShowCloudLoadingScreenMessage>([this] { loading = true; });
    Listen<HideCloudLoadingScreenMessage>([this] { loading = false; });
}

bool EffectManager::IsParkCovered() const {
    const PopupManager* popups = PopupManager::Instance();
    const bool isInTank = IVivariumView::Instance.Get() != nullptr;  // What is done there is to be seen, too.
    return loading || (Navigator::IsWindowOpen() && !isInTank) || (popups && popups->CoversPark());
}

void EffectManager::OnFrame(float) {
    const bool show = !IsParkCovered();
    // The exchange stores the new state and compares it with the old one, so listeners hear of
    // changes only and not of every frame.
    if (std::exchange(showEffects, show) == show) return;
    Logger::Log(show ? "[Effects] ShowEffects: True" : "[Effects] ShowEffects: False");
    bus->Publish(ToggleEffectsMessage(this, show));
}

void EffectManager::Show(const ShowEffectMessage& message) {
    // Gliding to the target and sparkling on a card are dealt with before showEffects is tested:
    // they also happen while a window covers the park.
    if (message.Effect == EffectType::ZoomEffect && message.EffectTarget) {
        return bus->Publish(GlideMessage(this, message.EffectTarget->Spatial->Anchor()));
    }
    const bool isOnCard =
        message.Effect == EffectType::CardFlipEffect || message.Effect == EffectType::StarCollectedEffect;
    if (isOnCard && message.Place) return Sparkle(*message.Place, message.Delay);
    // A given place is in world coordinates and has to be converted; PlaceOver already answers in
    // those of the host.
    const std::optional<Vector3> start =
        message.Place ? std::optional(Host().WorldToLocal(*message.Place)) : PlaceOver(message.GameCell);
    if (!showEffects || !start) return;
    const std::string amount = StringUtils::FormatNumber(message.Amount);
    switch (message.Effect) {
        case EffectType::XpGainEffect:
        case EffectType::XpGainVivariumEffect:
            return Fly(*start, FindSprite("xp_full"), amount, PlaceOf<LevelBar>(InScene()), CountOnArrival(message));
        case EffectType::MoneyGainEffect:
            return Fly(*start, FindSprite("icon_money"), amount, PlaceOf<BalanceWidget>(InScene()),
                       CountOnArrival(message));
        case EffectType::EventCurrencyEffect:
            // Without a target the gain rises a little from where it started and vanishes there.
            return Fly(*start, Service<ISeasonEventManager>()->CurrencySprite(), amount, {});
        case EffectType::RewardText:
            return Fly(*start, nullptr, message.Text, {});
        default:
            return;
    }
}

std::optional<Vector3> EffectManager::PlaceOver(Cell cell) const {
    if (!Service<IInstanceManager>()->IsOwn()) return {};  // The staff at home has earned it.
    if (const auto* tank = IVivariumView::Instance.Get()) {
        const VivariumDataProvider* shown = tank->SelectedEnclosureProvider();
        // With the tank open, only what happens at most one cell from the anchor of the enclosure
        // on show counts as visible.
        const bool isThere = shown && cell.Distance(shown->Owner->Spatial->Anchor()) <= 1;
        return isThere ? std::optional(PlaceIn(*tank)) : std::nullopt;
    }
    const Camera* camera = Camera::Watching(Layer::Park);
    // A negative margin means that the cell is outside the view. Without a camera on the park
    // nothing can be placed either.
    if (!camera || camera->MarginAround(cell.ToVector3()) < 0) return {};
    const Vector2 place = Interface::PointOn(Host(), camera->WorldToScreen(cell.ToVector3()));
    return Vector3{place.x, place.y, 0};
}

// Somewhere around the middle: the animals don't stand still.
Vector3 EffectManager::PlaceIn(const IVivariumView& tank) const {
    constexpr float Spread = 0.25F;
    const Rectangle bounds = tank.ViewBounds();
    Random& random = GameRandom();
    // The offset is at most a quarter of the bounds to each side, so the place stays in their
    // middle half: with a width of 8, no more than 2 from the centre.
    const Vector2 place = bounds.Center() + Vector2{bounds.width * random.Between(-Spread, Spread),
                                                    bounds.height * random.Between(-Spread, Spread)};
    return Host().WorldToLocal(tank.TankView().ToWorld().Point({place.x, place.y, 0}));
}

void EffectManager::Sparkle(Vector3 place, float delay) {
    auto& pictures = *Service<AnimationRepository>();
    if (!pictures.HasImage("star")) return;
    SceneObject& stars = Host().AddChild("stars");
    stars.SetPosition(place);
    // The particles need the sprite, so they are added only when the image hands it over. The
    // delay is captured by value, since this call may have ended by then.
    pictures.GetImage("star").AddInitializationTarget(&stars, [&stars, delay](const SpritePointer& sprite) {
        constexpr int AboveAllWindows = 60;
        auto& particles = stars.Add<ParticleSystem>(ParticleEffect{.Look = sprite,
                                                                   .Delay = delay,
                                                                   .Duration = 0.25F,
                                                                   .Burst = 12,
                                                                   .Life = {0.5F, 0.9F},
                                                                   .Speed = {120, 260},
                                                                   .Spread = 180,
                                                                   .Radius = 30,
                                                                   .Size = {24, 44},
                                                                   .Growth = 0.5F,
                                                                   .Spin = {-90, 90}});
        // The child made for this sparkle goes with its last particle; otherwise one would be left
        // under the host each time.
        particles.DestroyWhenDone = true;
        particles.SetSortingOrder(AboveAllWindows);
    });
}

// --- Flying

void EffectManager::Fly(Vector3 from, const SpritePointer& icon, const std::string& text, std::optional<Vector3> target,
                        const std::function<void()>& arrived) {
    SceneObject& flying = gainEffect.Instantiate<Widget>(Host()).Host();
    flying.GetBelow<Image>()->SetSprite(icon);
    flying.GetBelow<Image>()->SetShown(icon != nullptr);
    flying.GetBelow<Label>()->SetText(text);
    // The free place is sought before this gain joins the list. The entry then keeps the row
    // occupied until FlyOn removes it.
    flying.SetLocalPosition(FreePlaceFrom(from));
    gainsAtStart.emplace_back(flying.LocalPosition(), &flying);

    // It pops up, hops to one side, and leaves.
    Random& random = GameRandom();
    const float side = (random.Fraction() < 0.5F ? 1.0F : -1.0F) * random.Between(0.1F, 0.15F);
    // The goal is fixed before the hop, so a gain without a counter ends 0.4 above its starting
    // place, not above the end of the hop.
    const Vector3 goal = target.value_or(flying.Position() + Vector3{0, 0.4F, 0});
    TweenFrom(flying, TweenProperty::Scale, {0.5F, 0.5F, 1}, {.Duration = 0.3F});
    // The hop goes sideways only when a counter is the target; other gains go straight up. The
    // lambda copies the goal and the function, as the parameters end with this call, but refers to
    // the object, which lives until the last tween of FlyOn destroys it.
    MoveBy(flying, {target ? side : 0, 0.2F, 0},
           {.Duration = 0.4F, .Delay = 0.1F, .Shape = Ease::ElasticOut, .Then = [=, this, &flying] {
                FlyOn(flying, goal, arrived);
            }});
}

// What one tap brings rises in rows, so that all of it can be read.
Vector3 EffectManager::FreePlaceFrom(Vector3 place) {
    constexpr float Width = 220;
    constexpr float Height = 60;
    // Entries whose object was destroyed before it flew on would block their rows for good.
    std::erase_if(gainsAtStart, [](const auto& gain) { return !gain.second; });
    // Each pass lifts the place by one row until no gain overlaps it. With gains at heights 0 and
    // 60, a new one at 0 goes to 60 and then to 120. The 1 taken off the height keeps a neighbour
    // exactly one row away from counting as an overlap through rounding.
    const auto covers = [&place](const auto& gain) {
        const Vector3 distance = gain.first - place;
        return std::abs(distance.x) < Width && std::abs(distance.y) < Height - 1;
    };
    while (std::ranges::any_of(gainsAtStart, covers)) place.y += Height;
    return place;
}

void EffectManager::FlyOn(SceneObject& flying, Vector3 target, const std::function<void()>& arrived) {
    // The row is free again as soon as the gain leaves it, so the next one can start there.
    std::erase_if(gainsAtStart, [&](const auto& gain) { return gain.second.Get() == &flying; });
    const Vector3 start = flying.Position();
    Vector3 middle = (start + target) * 0.5F;
    // Shifting the middle point at random bends the path, so gains with the same start and goal
    // don't all take the same line.
    middle.x += GameRandom().Between(-0.3F, 0.3F);
    const auto vanish = [&flying] {
        TweenTo(flying, TweenProperty::Scale, {0, 0, 1},
                {.Duration = 0.1F, .Shape = Ease::QuadraticIn, .Then = [&flying] { flying.Destroy(); }});
    };
    // The counter is raised at the moment of contact, before the gain shakes, swells and shrinks
    // away. The functions are copied because they run after FlyOn has returned.
    const auto arrive = [&flying, vanish, arrived] {
        if (arrived) arrived();
        Shake(flying, {0, 0, 30}, {.Duration = 0.2F});
        TweenTo(flying, TweenProperty::Scale, {1.3F, 1.3F, 1},
                {.Duration = 0.2F, .Shape = Ease::BounceOut, .Then = vanish});
    };
    MoveAlong(flying, {start, middle, target}, {.Duration = 0.75F, .Shape = Ease::CubicInOut, .Then = arrive});
}

void EffectManager::ShowText(const ShowScrollingUITextMessage& message) {
    constexpr float Way = 100;
    constexpr float Seconds = 1.5F;
    constexpr int AbovePopups = 1;
    auto& plate = risingText.Instantiate<Widget>(Host());
    SceneObject& text = plate.Host();
    text.GetBelow<Label>()->SetText(message.Text);
    plate.SetSortingOrder(AbovePopups);
    // The width of the plate depends on its text, so the layout must be done before its size is
    // read below.
    plate.LayoutNow();
    // This is how far the centre may be from the middle with the whole plate still inside: 350 for
    // a plate of 300 in a host of 1000. A plate wider than the host gives 0 and is centred.
    const float room = std::max(0.0F, Need(Host().Get<Widget>()).Size().x - plate.Size().x) / 2;
    const Vector3 start{std::clamp(message.Position.x, -room, room), message.Position.y, 0};
    text.SetLocalPosition(start);
    TweenTo(text, TweenProperty::Position, {start.x, start.y + Way, 0},
            {.Duration = Seconds, .Shape = Ease::QuadraticOut, .Then = [&text] { text.Destroy(); }});
    // Fading starts after 1 second and takes 0.5, so it ends just when the movement does and the
    // text is destroyed. Change these times together with Seconds.
    TweenNumber(text, 1, 0, [&plate](float alpha) { plate.SetAlpha(alpha); }, {.Duration = 0.5F, .Delay = 1});
}

// Where it happened, or by its name when the player looks elsewhere.
void EffectManager::TellOfRefusal(const ActionRefusedMessage& message) {
    const bool seesPark = !Navigator::IsWindowOpen() && Service<IInstanceManager>()->IsOwn();
    // PlaceOver only tells here whether the cell can be seen; the message takes the cell itself.
    if (message.Place && seesPark && PlaceOver(*message.Place)) {
        return bus->Publish(ShowScrollingMessageMessage(this, "placement_refused", Color{1, 1, 1, 1}, *message.Place));
    }
    const CardPointer card = Service<ICardManager>()->GetCard(message.CardId);
    // Without a card for the id there is no name to insert, so a text without one is used.
    const std::string text = card ? Loca::Get("placement_refused_named", {{"name", card->Translation()}})
                                  : Loca::Get("placement_refused_elsewhere");
    ShowText(ShowScrollingUITextMessage(this, text, Vector2{}));
}

}  // namespace Verantis::Pavilo
