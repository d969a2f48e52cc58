/*
 * Lets copies of the won cards fly from the table to their targets. Begin copies the face-up cards
 * at their places, and Fly then launches them one by one, waits for the last to land, and has
 * Finish remove them. Since the copies belong to this object, the views in the message are needed
 * only while Begin runs.
 */
#include "cards/boosters/BoosterRedeemEffect.h"

#include <algorithm>

#include "cards/CardViewModel.h"
#include "cards/boosters/BoosterCardViewModel.h"
#include "engine/scene/Tween.h"
#include "engine/widgets/PlayAnimation.h"
#include "ui/popups/PopupManager.h"

namespace Verantis::Pavilo {

static const Views<BoosterRedeemEffect> knownBoosterRedeemEffect;

namespace {

// Whoever has turned over all eight needn't look on for longer.
double PauseBetweenCards(size_t cards) { return std::min(0.5, 2.0 / static_cast<double>(cards)); }
// Must stay longer than FlightSeconds, or Finish would remove the last card in mid-air.
constexpr double PauseAfterLastCard = 1;
constexpr float FlightSeconds = 0.9F;

}  // namespace

void BoosterRedeemEffect::Bind(Bindings& bind) {
    bind("PartTarget", partTarget)("MoneyTarget", moneyTarget)("CardTarget", cardTarget);
    bind("EffectCardTemplate", effectCardTemplate);
}

void BoosterRedeemEffect::Init() { Listen<ShowBoosterRedeemEffectMessage>(&BoosterRedeemEffect::Begin); }

void BoosterRedeemEffect::Begin(const ShowBoosterRedeemEffectMessage& message) {
    // The old task goes before its list does, since Fly and Launch read the list by index.
    StopTasks("Fly");
    Finish();
    for (const BoosterCardViewModel* view : message.Views) {
        const CardPointer card = view->BoosterCard().Card;
        if (!view->IsRevealed() || !card) continue;
        auto& copy = effectCardTemplate.Instantiate<CardViewModel>(Host());
        copy.SetCard(card);
        copy.Host().SetPosition(view->Host().Position());
        cards.push_back({&copy.Host(), card});
    }
    if (cards.empty()) return;
    // Matches the waits in Fly: 8 cards take 0.25 seconds each and 3 in all, 2 cards take 0.5 each
    // and 2 in all.
    const double duration = PauseBetweenCards(cards.size()) * static_cast<double>(cards.size()) + PauseAfterLastCard;
    if (auto* popups = PopupManager::Instance()) popups->LetWatch(duration);
    Start(Fly(), "Fly");
}

Task BoosterRedeemEffect::Fly() {
    for (size_t index = 0; index < cards.size(); ++index) {
        co_await Seconds(PauseBetweenCards(cards.size()));
        Launch(index);
    }
    co_await Seconds(PauseAfterLastCard);
    Finish();
}

// Up a little, as if it were picked up, and away.
void BoosterRedeemEffect::Launch(size_t index) {
    SceneObject& card = *cards[index].View;
    const Vector3 start = card.Position();
    const Vector3 end = TargetOf(*cards[index].Card).Position();
    // Three tenths of the way along, raised by 0.35. From (0, 0) to (1, 2) the path bends through
    // (0.3, 0.95).
    const Vector3 middle = start + (end - start) * 0.3F + Vector3{0, 0.35F, 0};
    card.SetIndex(Host().ChildCount() - 1);
    // The callback keeps a reference to the scene object, not to its entry in the list. The card
    // is only hidden on landing; Finish destroys it.
    MoveAlong(card, {start, middle, end},
              {.Duration = FlightSeconds, .Shape = Ease::CubicInOut, .Then = [&card] { card.SetActive(false); }});
    TweenTo(card, TweenProperty::Scale, {0.3F, 0.3F, 1}, {.Duration = FlightSeconds, .Shape = Ease::CubicIn});
}

SceneObject& BoosterRedeemEffect::TargetOf(const VOCard& card) const {
    if (card.Type == CardType::Part) return *partTarget;
    // Whatever is neither a part nor money flies to the card target.
    return card.Type == CardType::Money ? *moneyTarget : *cardTarget;
}

void BoosterRedeemEffect::Finish() {
    for (const FlyingCard& card : cards) {
        if (card.View) card.View->DestroyLater();
    }
    // With the list empty, another call does nothing, so the end of a flight, a new one and DeInit
    // can all come through here.
    cards.clear();
}

}  // namespace Verantis::Pavilo
