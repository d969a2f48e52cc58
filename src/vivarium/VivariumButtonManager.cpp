/*
 * Keeps the buttons for one tank in step with its animals and passes the taps on. SetTank has to
 * come first; until then Refresh and whatever acts on the tank do nothing. Care, food and fun
 * reach all animals through Handle, which refreshes the buttons afterwards. Removal asks in a
 * popup first, while shop and breeding open windows that lead back to this one.
 */
#include "vivarium/VivariumButtonManager.h"

#include <algorithm>

#include "breeding/BreedingWindowAction.h"
#include "breeding/EnclosureBreedingModule.h"
#include "cards/ShopWindowAction.h"
#include "core/ILocalization.h"
#include "engine/widgets/Button.h"
#include "park/placement/EntityRemoval.h"
#include "ui/parts/ToolTip.h"
#include "ui/popups/StandardPopup.h"
#include "vivarium/VivariumAnimalDataProvider.h"
#include "vivarium/VivariumEnclosureContainerModul.h"
#include "vivarium/VivariumWindow.h"

namespace Verantis::Pavilo {

static const Views<VivariumButtonManager> knownVivariumButtonManager;

class BreedingWindow;
class ShopWindow;

void VivariumButtonManager::Bind(Bindings& bind) {
    bind("Care", careButton)("Feed", feedButton)("Entertain", entertainButton)("Remove", removeButton);
    bind("OpenShop", openShopButton)("Breeding", breedingButton);
    bind("OnCareClicked", &VivariumButtonManager::OnCareClicked);
    bind("OnFeedClicked", &VivariumButtonManager::OnFeedClicked);
    bind("OnFunClicked", &VivariumButtonManager::OnFunClicked);
    bind("OnRemovedClicked", &VivariumButtonManager::OnRemovedClicked);
    bind("OnShopClicked", &VivariumButtonManager::OnShopClicked);
    bind("OnBreedingClicked", &VivariumButtonManager::OnBreedingClicked);
}

void VivariumButtonManager::SetTank(VivariumDataProvider& shown, VivariumWindow& owner) {
    tank = &shown;
    window = &owner;
    Refresh();
}

static void Offer(Button& button, bool isUsable, const char* whatItDoes, const char* whyNot) {
    button.SetUsable(isUsable);
    // The text is replaced in both cases, so that a button which can't be used says why.
    ToolTip::FindOrCreateToolTip(button.Host()).Text = Loca::Get(isUsable ? whatItDoes : whyNot);
}

void VivariumButtonManager::Refresh() {
    if (!tank || !window) return;
    const auto animals = tank->Animals();
    const bool isInhabited = !animals.empty();
    const auto allNeed = [&](const AnimalNeed& need) {
        // One animal that doesn't need it blocks the button for all: if two of three may be fed,
        // feeding isn't offered. The check for inhabitants is necessary because all_of is true for
        // an empty list.
        return isInhabited && std::ranges::all_of(animals, [&](auto* animal) { return animal->MayHandleNeed(need); });
    };
    const auto& container = Need(tank->Container());
    const auto* breeding = tank->Owner->GetModule<EnclosureBreedingModule>();
    // A tank without a breeding module counts as one where no breeding is under way.
    const bool isNeeded = container.HasBaby() || (breeding && breeding->CurrentBreeding());  // A pair rests there, too.
    constexpr const char* NobodyNeedsIt = "tt_vivarium_not_needed";
    Offer(*careButton, allNeed(AnimalNeed::Care), "tt_vivarium_care", NobodyNeedsIt);
    Offer(*feedButton, allNeed(AnimalNeed::Food), "tt_vivarium_feed", NobodyNeedsIt);
    Offer(*entertainButton, allNeed(AnimalNeed::Fun), "tt_vivarium_fun", NobodyNeedsIt);
    // Needs somebody to take out, and neither a baby nor a breeding under way.
    removeButton->SetUsable(isInhabited && !isNeeded);
    const bool hasPair = container.HasGender(AnimalGender::Male) && container.HasGender(AnimalGender::Female);
    Offer(*breedingButton, hasPair, "tt_vivarium_breeding", "breeding_window_no_couple");
    window->UpdateNeeds();
}

// --- Care, one tap for all

void VivariumButtonManager::Handle(const AnimalNeed& need) {
    constexpr int FromNoObject = -1;
    if (!tank) return;
    // The animals aren't checked one by one here, as Refresh makes the button usable only when all
    // of them may be served.
    for (VivariumAnimalDataProvider* animal : tank->Animals()) animal->HandleNeed(need, FromNoObject);
    Refresh();
}

void VivariumButtonManager::OnCareClicked() { Handle(AnimalNeed::Care); }
void VivariumButtonManager::OnFeedClicked() { Handle(AnimalNeed::Food); }
void VivariumButtonManager::OnFunClicked() { Handle(AnimalNeed::Fun); }

// --- Emptying it

void VivariumButtonManager::OnRemovedClicked() {
    // Nothing leaves yet: RemoveAll runs when the popup is confirmed, and looks at the tank only
    // then.
    const auto remove = [this](INotification&) { RemoveAll(); };
    bus->Publish(Popup(this,
                       {.Title = Loca::Get("confirm_remove_vivarium_enclosure_title"),
                        .Content = Loca::Get("confirm_remove_vivarium_enclosure"),
                        .Icon = "error"},
                       {RemoveButton("alert_button_ok", remove), TextButton("alert_button_cancel")}));
}

// They leave when the back end agrees.
void VivariumButtonManager::RemoveAll() {
    if (tank) RemoveContents(tank->GetEntity());
}

// --- Elsewhere

// An empty tank needs somebody first.
void VivariumButtonManager::OnShopClicked() {
    if (!tank) return;
    // With animals in the tank the shop offers objects instead; either way the filter keeps to the
    // enclosure types of this tank's template.
    const CardType missing = tank->Animals().empty() ? CardType::Animal : CardType::EnclosureObject;
    const CardFilter fitting(missing, static_cast<int>(tank->Template().EnclosureTypes));
    const auto action = std::make_shared<ShopWindowAction>(fitting);
    action->IsForTank = true;
    // Taken before the message goes out, while this window is still the one to return to.
    action->Back = window->WayBack();
    bus->Publish(OpenWindow<ShopWindow>(this, action));
}

void VivariumButtonManager::OnBreedingClicked() {
    if (!tank) return;
    // No pair is asked for here; Refresh makes the button usable only when the tank has both
    // genders.
    auto action = std::make_shared<BreedingWindowAction>(tank->Owner);
    action->Back = window->WayBack();
    bus->Publish(OpenWindow<BreedingWindow>(this, action));
}

}  // namespace Verantis::Pavilo
