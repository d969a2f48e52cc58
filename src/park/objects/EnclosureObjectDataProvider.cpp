/*
 * Lets an object in an enclosure serve a need of the animals around it, by pin or by menu, and
 * lets it be recharged for money or with a card. The simulation update compares charges and needs
 * and shows or hides the pin; tapping the pin or the menu button ends in HandleMany(), which
 * passes the need to the animals of the same enclosure. The flag for a card in use and the state
 * of the purchase both feed IsChargeable(), so the two ways of recharging exclude each other.
 */
#include "park/objects/EnclosureObjectDataProvider.h"

#include <algorithm>
#include <utility>

#include "backend/IGameConstants.h"
#include "cards/ICardManager.h"
#include "core/ILocalization.h"
#include "core/ServiceLocator.h"
#include "park/model/EffectMessages.h"
#include "park/model/ExecutionBatchManager.h"
#include "park/model/ModuleOf.h"
#include "park/model/SpatialModule.h"
#include "park/objects/AnimalDataProvider.h"
#include "park/objects/EnclosureContainerModule.h"
#include "park/view/effects/FloatingTexts.h"
#include "park/view/menu/ContextMenuBase.h"
#include "store/IPaymentManager.h"
#include "store/StorePayments.h"

namespace Verantis::Pavilo {

// --- Needs

static std::vector<AnimalDataProvider*> AnimalsIn(const GameEntity* enclosure) {
    // An enclosure without a container yields an empty list, so callers can loop without a check.
    const auto* container = ModuleOf<EnclosureContainerModule>(enclosure);
    return container ? container->GetContainedModules<AnimalDataProvider>() : std::vector<AnimalDataProvider*>();
}

bool EnclosureObjectDataProvider::MayHandleAnimalNeed(const AnimalNeed& need, std::optional<float> threshold) const {
    // One animal that may handle the need is enough. The threshold is passed through: the pin asks
    // with 0, the menu with none.
    return std::ranges::any_of(AnimalsIn(EnclosureEntity()),
                               [&](const auto* animal) { return animal->MayHandleNeed(need, threshold); });
}

void EnclosureObjectDataProvider::UpdateSimulation() {
    auto* pins = Owner->GetModule<PinModule>();
    const AnimalNeed* need = Serves();
    if (!pins || !need || !IsServerKnown()) return;
    // Comes before the pin is updated and runs even when no animal needs anything, so that the
    // remembered charges keep up.
    NoticeItsEnd();
    Charges() > 0 && MayHandleAnimalNeed(*need, 0) ? pins->ShowPin(need->Pin) : pins->HidePin(need->Pin);
}

// From now on each animal calls for itself again.
void EnclosureObjectDataProvider::NoticeItsEnd() {
    // The exchange stores the current charges on each call, also when it returns early. Going from
    // 2 to 1 stays silent, 1 to 0 shows the message once, and 0 to 0 is silent again. As the
    // memory starts at 0, an object that is empty from the beginning reports nothing.
    if (std::exchange(chargesBefore, Charges()) < 1 || Charges() > 0) return;
    Service<IMessageBus>()->Publish(
        ShowScrollingMessageMessage(this, "encobject_is_empty", Color{1, 1, 1, 1}, Owner->Spatial->Anchor()));
}

void EnclosureObjectDataProvider::CommitPinAction(const std::string& pin) {
    // A tap on a pin that belongs to another need is ignored.
    if (const AnimalNeed* need = Serves(); need && need->Pin == pin) HandleMany(*need);
}

void EnclosureObjectDataProvider::HandleMany(const AnimalNeed& need) {
    // The pin goes at once, with its effect, instead of waiting for the next simulation update.
    if (auto* pins = Owner->GetModule<PinModule>()) pins->HidePin(need.Pin, {{}, EffectType::AnimalPinEffect});
    // Each animal receives the id of this object, so it is known what served it.
    for (AnimalDataProvider* animal : AnimalsIn(EnclosureEntity())) animal->HandleNeed(need, Id());
}

// --- Its menu

std::vector<ContextMenuButtonConfig> EnclosureObjectDataProvider::GetButtonConfig() {
    const AnimalNeed* need = Serves();
    // Objects that serve no need have no buttons of this kind.
    if (!need) return {};
    const bool isNeeded = MayHandleAnimalNeed(*need);
    return {{.Icon = need->Icon,
             .ClickDelegate = [this, need](auto&) { HandleMany(*need); },
             .Enabled = isNeeded,
             .ToolTip = Loca::Get(isNeeded ? need->ToolTipForAll : "tt_context_menu_encobject_not_needed")}};
}

std::vector<ContextMenuBaseButtonConfig> EnclosureObjectDataProvider::GetBaseButtonConfigs() {
    auto buttons = BaseButtonsOf("encobject");
    // The first button stays visible but disabled, and a click on it explains why in a popup.
    // GetCancelResult() refuses the removal as well.
    buttons.front().ToolTip += "_disabled";
    buttons.front().Enabled = false;
    buttons.front().ClickWhileDisabledDelegate = [](ContextMenuButton& button) { button.ExplainInPopup("error"); };
    return buttons;
}

// --- Charges

void EnclosureObjectDataProvider::Charge() {
    // Refuses while charges are left, a card is being used or a purchase is under way.
    if (!IsChargeable()) return;
    refill.Execute(std::make_shared<RechargeEnclosureObjectRequest>(
        *this, Service<IPaymentManager>()->GetBuyOption(BuyOption::RechargeEnclosureObjectFee),
        Const::GetWhole("enclosure_object_misc_big_fodder")));
}

// The card is gone at once, and comes back when the back end refuses.
void EnclosureObjectDataProvider::ChargeByCard(int cardId) {
    const Service<ICardManager> cards;
    const CardPointer card = cards->GetCard(cardId);
    // Checked before anything is taken, so a refused call costs no card.
    if (!card || card->Count() < 1 || !IsChargeable()) return;
    cards->AddCard(*card, -1);
    // Blocks further charging until one of the two callbacks clears it.
    charging = true;
    PlayerAction fill{"fillEnclosureObject", {{"card_id", cardId}, {"enclosure_object_id", Id()}}};
    fill.Done = [this](const auto&) { charging = false; };
    fill.Failed = [this, card](const ExecutionBatchResult& result) {
        charging = false;
        // The card is put back here only if the result brings none itself; otherwise it would be
        // counted twice.
        if (!result.Card) Service<ICardManager>()->AddCard(*card, 1);
    };
    batches->ImmediateBatch.Add(this, fill);
    ShowEffectMessage effect(this, EffectType::RechargeEffect, Owner->Spatial->Anchor());
    effect.Delay = 0.5F;
    Service<IMessageBus>()->Publish(effect);
}

}  // namespace Verantis::Pavilo
