/*
 * Leads a landmark through its round: it cools down, is ready, is collected, and cools down again
 * or is empty until it is charged. GetState works out the state from the record, the template and
 * the flags collecting and charging, and SetupState brings pin, look and countdown in line with
 * it. So whatever changes one of these has to call SetupState afterwards. Collecting goes through
 * the queue and comes back in ActionDone or ActionFailed, while charging calls ParkService and has
 * its own callbacks.
 */
#include "park/objects/LandmarkDataProvider.h"

#include <algorithm>

#include "backend/Balance.h"
#include "cards/ICardManager.h"
#include "core/DateUtils.h"
#include "core/ILocalization.h"
#include "core/ServiceLocator.h"
#include "events/ISeasonEventManager.h"
#include "park/definitions/ObjectDefinition.h"
#include "park/model/EffectMessages.h"
#include "park/model/ExecutionBatchManager.h"
#include "park/model/ParkAnswers.h"
#include "park/model/ParkService.h"
#include "park/model/SpatialModule.h"
#include "park/objects/ObjectRewards.h"
#include "park/view/effects/FloatingTexts.h"
#include "ui/popups/NotificationIcons.h"
#include "ui/popups/StandardPopup.h"

namespace Verantis::Pavilo {

// Hangs over the landmark, also while the player holds it.
class RestingTime : public TimerProvider {
public:
    RestingTime(float seconds, GameEntity& landmark) : TimerProvider(seconds, {}, "sanduhr", 25), landmark(&landmark) {}
    // Asks for the anchor each time instead of keeping a cell, so the text follows a landmark that
    // is moved. It needs a living landmark, which is why the countdown ends when the owner is
    // disposed of.
    Pavilo::Cell Cell() const override { return landmark->Spatial->Anchor(); }

private:
    Ref<GameEntity> landmark;  // Its end is that of the text.
};

LandmarkDataProvider::~LandmarkDataProvider() = default;

// --- Its state

// Landmarks in the park of a friend have no pins, and give nothing.
LandmarkDataProvider::State LandmarkDataProvider::GetState() const {
    // Comes first, because the record is out of date while an answer is pending.
    if (!IsServerKnown() || collecting || charging) return State::Waiting;
    if (!Template().RewardsActive || !Owner->HasModule<PinModule>()) return State::Plain;
    // Tested before the charges: a landmark with 0 charges that still rests is CoolingDown, and
    // turns Empty only when the time has passed.
    if (!Data().RewardTime.Passed()) return State::CoolingDown;
    // No value means no limit. With 3 charges or none given it is Ready, with 0 it is Empty.
    return Data().Charges && *Data().Charges < 1 ? State::Empty : State::Ready;
}

// Can be called at any time and as often as needed, since it starts from nothing: the old
// countdown goes first, even when there is no owner left to show anything on.
void LandmarkDataProvider::SetupState() {
    EndCountdown();
    if (!Owner) return;
    const State state = GetState();
    ShowPin(state == State::Ready ? CollectPin() : state == State::Empty ? RechargePin : "");
    if (state == State::CoolingDown) ShowCountdown();
    ShowState(state);
}

// CommitPinAction compares with this same result, so the pin that is shown is also the one that is
// understood when clicked.
std::string LandmarkDataProvider::CollectPin() const {
    const auto* definition = Owner->GetModule<GameObjectDefinition>();
    return definition && !definition->PinIcon.empty() ? definition->PinIcon : ContextMenuIcons::Star;
}

void LandmarkDataProvider::ShowPin(const std::string& wanted) {
    auto* pins = Owner->GetModule<PinModule>();
    if (!pins) return;
    // Goes through both pins each time, so a change from one to the other hides the old one in the
    // same pass.
    for (const std::string& pin : {CollectPin(), std::string(RechargePin)}) {
        pin == wanted ? pins->ShowPin(pin) : pins->HidePin(pin);
    }
}

// Plain falls through to "ready", so landmarks that give nothing don't look as if they were
// resting.
void LandmarkDataProvider::ShowState(State state) {
    Owner->SetLook(state == State::Waiting || state == State::CoolingDown ? "cooldown"
                   : state == State::Empty                                ? "empty"
                                                                          : "ready");
}

void LandmarkDataProvider::ShowCountdown() {
    constexpr Vector2 Above{0, 30};
    countdown = std::make_shared<RestingTime>(static_cast<float>(Data().RewardTime.Remaining()), *Owner);
    // The pointer is only compared, not followed. When the time runs out by itself it still
    // matches, and SetupState finds the new state. EndCountdown empties the field before it
    // deletes, so an end from there doesn't lead back into SetupState.
    countdown->Kill.Connect(this, [this, ended = countdown.get()] {
        if (countdown.get() == ended) SetupState();  // Otherwise another one has taken its place.
    });
    Service<IMessageBus>()->Publish(
        ShowScrollingMessageMessage(this, countdown, Color{1, 1, 1, 1}, Color{1, 1, 1, 0}, 0, -1, Above));
}

// Dropping the pointer would not be enough, since the published message was given a share in it,
// too.
void LandmarkDataProvider::EndCountdown() {
    if (const auto ended = std::exchange(countdown, nullptr)) ended->Delete();
}

// --- What it gives

void LandmarkDataProvider::CommitPinAction(const std::string& pin) {
    if (pin == RechargePin) return Recharge();
    if (pin == CollectPin()) Collect();
}

void LandmarkDataProvider::Collect() {
    // Pin and menu both lead here. Once collecting is set the state is Waiting, so a second click
    // before the answer sends nothing.
    if (GetState() != State::Ready) return;
    collecting = true;
    Queue({"collectLandmarkReward", {{"id", Id()}}});
    SetupState();
}

// SetupState runs after the answer to any action, not just to collecting, and after the flag is
// cleared; otherwise the landmark would stay in Waiting.
void LandmarkDataProvider::ActionDone(const ExecutionBatchResult& result) {
    KindDataProvider::ActionDone(result);
    if (result.Action == "collectLandmarkReward") {
        collecting = false;
        ReceiveRewards(result.Rewards);
    }
    SetupState();
}

void LandmarkDataProvider::ActionFailed(const ExecutionBatchResult& result) {
    KindDataProvider::ActionFailed(result);
    // Without rewards, but free again, so the player can try once more.
    if (result.Action == "collectLandmarkReward") collecting = false;
    SetupState();
}

// Experience comes with the answer; coins and cards have to be added here.
void LandmarkDataProvider::ReceiveRewards(const Json& answer) {
    const Cell place = Owner->Spatial->Anchor();
    ShowRewards(*this, answer, place);
    const Json rewards = answer["rewards"];
    // The shape of "value" depends on the type. A "money" of 50 adds 50 coins; a "randomcard"
    // holds an object, whose "card_id" of 7 adds one card 7. For "seasonal" there is just an
    // effect.
    for (size_t index = 0; index < rewards.Size(); ++index) {
        const std::string type = rewards[index]["type"].Text();
        const Json value = rewards[index]["value"];
        if (type == "seasonal") ShowEventCurrency(place);
        if (type == "money") Service<IBalanceProvider>()->UpdateBalance({.Default = value.Whole()});
        if (type != "randomcard") continue;
        const Service<ICardManager> cards;
        const CardPointer card = cards->GetCard(static_cast<int>(value["card_id"].Whole()));
        // An unknown card is passed over, and the rewards after it still count.
        if (!card) continue;
        Service<IMessageBus>()->Publish(
            ShowScrollingMessageMessage(this, "+1 " + card->Translation(), Color{1, 1, 1, 1}, place, Vector2{0, 60}));
        cards->AddCard(*card, 1);
    }
}

// How much the card of the landmark brings.
void LandmarkDataProvider::ShowEventCurrency(Cell place) {
    // Without a season service nothing is shown. The amount is asked of the season, not read from
    // the answer.
    const Service<ISeasonEventManager> season;
    if (!season) return;
    Service<IMessageBus>()->Publish(
        ShowEffectMessage(this, EffectType::EventCurrencyEffect, place, season->GetEventCurrencyForCard(CardId())));
}

void LandmarkDataProvider::CommitUpdate(IPlacementInputMode* placement) {
    EndCountdown();
    KindDataProvider::CommitUpdate(placement);
}

// --- Charging it

void LandmarkDataProvider::Recharge() {
    const CardPointer card = Card();
    // A card named "tower" would use the text "tower_recharge" if there is one, and the common
    // text otherwise.
    const std::string own = card ? card->Name + "_recharge" : "";
    const TextTokens tokens{{"name", GetName()},
                            {"price", Template().ChargePrice},
                            {"amount", Template().Charges ? std::to_string(*Template().Charges) : ""}};
    // The popup may stay open longer than the landmark exists, so both it and its owner are
    // checked when the button is pressed.
    const auto buy = [self = Ref(this)](auto&) {
        if (self && self->Owner) self->BuyCharges();
    };
    const auto wait = [self = Ref(this)](auto&) {
        if (self) self->SetupState();
    };
    Service<IMessageBus>()->Publish(
        Popup(this,
              {.Title = Loca::Get("title_recharge_landmark", tokens),
               .Content = Loca::Get(Loca::Has(own) ? own : "label_recharge_landmark", tokens),
               .Icon = NotificationIcons::Diamond,
               .Closes = true,
               .OnClose = wait,
               .NeedsOnClose = true},
              {TextButton("alert_button_recharge", buy)}));
}

void LandmarkDataProvider::BuyCharges() {
    // Any currency other than "premium" counts as the default one.
    const VOPrice price{.Price = Template().ChargePrice,
                        .Kind = Template().ChargeCurrency == "premium" ? Currency::Premium : Currency::Default};
    const Service<IBalanceProvider> balances;
    // The flag is asked first, so that no popup about the balance appears while a charge is
    // already under way.
    if (charging || !balances->IsSufficientCheckWithPopup(price)) return SetupState();
    charging = true;
    SetupState();
    // An answer without "charges_left" clears the count, which GetState takes as no limit. The
    // price isn't subtracted here; the balance is fetched anew.
    const auto charged = [this](const Json& answer) {
        charging = false;
        const Json charges = answer["data"]["charges_left"];
        Data().Charges = charges ? std::optional(static_cast<int>(charges.Whole())) : std::nullopt;
        Service<IBalanceProvider>()->RefreshBalance();
        SetupState();
    };
    const auto refused = [this](const WebError&) {  // The player has read why.
        charging = false;
        SetupState();
    };
    // May run after this method has returned, so the callbacks are copied in and the landmark is
    // checked before the call.
    balances->WhenBooked([=, self = Ref(this)] {
        if (self) Service<ParkService>()->rechargeLandmark.Call(self.Get(), charged, refused, self->Id());
    });
}

// --- Its menu

std::vector<ContextMenuButtonConfig> LandmarkDataProvider::GetButtonConfig() {
    if (!Template().RewardsActive) return {};
    const State state = GetState();
    // A missing count doesn't equal 0, so landmarks without a limit are not empty. This holds
    // during the rest as well: the menu then offers charging before the pin does.
    const bool isEmpty = Data().Charges == 0;
    // The remaining time may already be below zero, which would make no sensible text.
    const std::string rest = DateUtils::TimeSpanString(std::max(0.0, Data().RewardTime.Remaining()));
    std::vector<ContextMenuButtonConfig> buttons{
        {.Icon = ContextMenuIcons::Star,
         .ClickDelegate = [this](auto&) { Collect(); },
         .Enabled = state == State::Ready,
         .ToolTip = state == State::CoolingDown && !isEmpty
                        ? Loca::Get("tt_context_menu_landmark_rest", {{"time", rest}})
                        : Loca::Get("tt_context_menu_landmark_collect")}};
    // The button stays visible but disabled while charges are left: with 2 of them, its tooltip
    // says that none are needed.
    if (Template().Chargeable) {
        buttons.push_back({.Icon = ContextMenuIcons::Charge,
                           .ClickDelegate = [this](auto&) { Recharge(); },
                           .Enabled = isEmpty && !charging,
                           .ToolTip = Loca::Get(isEmpty ? "tt_context_menu_landmark_recharge"
                                                        : "tt_context_menu_encobject_no_recharge_needed")});
    }
    return buttons;
}

}  // namespace Verantis::Pavilo
