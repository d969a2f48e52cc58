#include "cards/boosters/BoosterRedeemEffect.h"

#include "cards/CardViewModel.h"
#include "cards/ICardManager.h"
#include "cards/boosters/BoosterCardViewModel.h"
#include "core/Logger.h"
#include "engine/scene/Tween.h"
#include "engine/widgets/PlayAnimation.h"

namespace Verantis::Pavilo {

static const Views<BoosterRedeemEffect> known;

namespace {

constexpr double PauseBetweenCards = 0.5;
constexpr double PauseAfterLastCard = 1;
constexpr float FlightSeconds = 0.9F;

}  // namespace

void BoosterRedeemEffect::Bind(Bindings& bind) {
    bind("PartTarget", partTarget)("MoneyTarget", moneyTarget)("CardTarget", cardTarget);
    bind("EffectCardTemplate", effectCardTemplate);
}

void BoosterRedeemEffect::Init() { Listen<ShowBoosterRedeemEffectMessage>(&BoosterRedeemEffect::Begin); }

void BoosterRedeemEffect::Begin(const ShowBoosterRedeemEffectMessage& message) {
    StopTasks("Fly");
    Finish();
    credited = message.Cards;
    for (const BoosterCardViewModel* view : message.Views) {
        const CardPointer card = view->BoosterCard().Card;
        if (!view->IsRevealed() || !card) continue;
        auto& copy = effectCardTemplate.Instantiate<CardViewModel>(Host());
        copy.SetCard(card);
        copy.Host().SetPosition(view->Host().Position());
        cards.push_back({&copy.Host(), card});
    }
    Start(Fly(), "Fly");
}

Task BoosterRedeemEffect::Fly() {
    for (size_t index = 0; index < cards.size(); ++index) {
        co_await Seconds(PauseBetweenCards);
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
    const Vector3 middle = start + (end - start) * 0.3F + Vector3{0, 0.35F, 0};
    card.SetIndex(Host().ChildCount() - 1);
    MoveAlong(card, {start, middle, end},
              {.Duration = FlightSeconds, .Shape = Ease::CubicInOut, .Then = [this, index] { Arrive(index); }});
    TweenTo(card, TweenProperty::Scale, {0.3F, 0.3F, 1}, {.Duration = FlightSeconds, .Shape = Ease::CubicIn});
}

SceneObject& BoosterRedeemEffect::TargetOf(const VOCard& card) const {
    if (card.Type == CardType::Part) return *partTarget;
    return card.Type == CardType::Money ? *moneyTarget : *cardTarget;
}

void BoosterRedeemEffect::Arrive(size_t index) {
    FlyingCard& flying = cards[index];
    if (flying.View) flying.View->SetActive(false);
    if (std::exchange(flying.HasArrived, true)) return;
    const Service<ICardManager> manager;
    const CardPointer card = TakeCredited(*flying.Card);
    if (flying.Card->Type == CardType::Money) return manager->AddCard(*flying.Card, 1);
    if (card) return manager->AddCardFromServer(*card);
    Logger::Log("[Booster] No card to redeem found in the list!", LogLevel::Warning);
    Logger::Log("[Booster] _CardToRedeem: " + flying.Card->Name, LogLevel::Warning);
    for (const CardPointer& each : credited) {
        Logger::Log("[Booster] CardInList: " + each->Name, LogLevel::Warning);
    }
}

CardPointer BoosterRedeemEffect::TakeCredited(const VOCard& won) {
    auto found = std::ranges::find_if(credited, [&](const CardPointer& card) { return card->Id == won.Id; });
    if (found == credited.end()) found = std::ranges::find(credited, won.Name, &VOCard::Name);
    if (found == credited.end()) return nullptr;
    const CardPointer card = *found;
    credited.erase(found);
    return card;
}

void BoosterRedeemEffect::Finish() {
    for (size_t index = 0; index < cards.size(); ++index) Arrive(index);
    for (const CardPointer& card : std::exchange(credited, {})) Service<ICardManager>()->AddCardFromServer(*card);
    for (const FlyingCard& card : cards) {
        if (card.View) card.View->DestroyLater();
    }
    cards.clear();
}

}  // namespace Verantis::Pavilo
