/*
 * Shows the staff slots and turns a tap on one into a purchase. Init fills the list from the
 * employee manager, and from then on each EmployeeSlotChanged message refreshes the view with the
 * same slot id. A tap on a locked slot buys the slot, and a tap on a free one opens the hiring
 * popup, whose button buys the chosen employee. Both ways go through the one purchase member,
 * which also blocks taps while it is under way.
 */
#include "park/staff/EmployeeWindow.h"

#include <algorithm>

#include "backend/IUserManager.h"
#include "cards/MissingBuilding.h"
#include "core/DateUtils.h"
#include "core/EnumerableExtensions.h"
#include "engine/layout/Views.h"
#include "engine/widgets/Image.h"
#include "engine/widgets/Label.h"
#include "park/model/IInstanceManager.h"
#include "park/staff/EmployeeCardInfo.h"
#include "park/staff/EmployeeManager.h"
#include "park/staff/EmployeeMessages.h"
#include "park/staff/EmployeePayments.h"
#include "park/staff/EmployeeRecords.h"
#include "ui/parts/CurrencyLabel.h"
#include "ui/parts/ToolTip.h"
#include "ui/popups/StandardNotification.h"

namespace Verantis::Pavilo {

static const Views<EmployeeWindow, EmployeeSlotViewModel> knownEmployeeWindow;

// --- A slot

void EmployeeSlotViewModel::Bind(Bindings& bind) {
    bind("UnlockedState", unlockedState)("OccupiedState", occupiedState)("LockedState", lockedState);
    bind("EmployeeName", employeeName)("EmployeeDuration", employeeDuration)("EmployeeExpires", employeeExpires);
    bind("Background", background)("Price", price)("Picture", picture);
}

void EmployeeSlotViewModel::SetData(const EmployeeSlotPointer& value) {
    slot = value;
    Refresh();
}

// Exactly one of the three states is active. An employee outranks the lock: a slot that is locked
// and occupied shows as occupied.
void EmployeeSlotViewModel::Refresh() {
    const EmployeePointer& employee = slot->Employee;
    lockedState->SetActive(slot->Locked && !employee);
    unlockedState->SetActive(!slot->Locked && !employee);
    occupiedState->SetActive(employee != nullptr);
    price->SetPrice(slot->Price);
    // An occupied slot gets an empty key, so the text of its earlier state doesn't linger.
    ToolTip::FindOrCreateToolTip(Host()).LocaKey = employee       ? ""
                                                   : slot->Locked ? "tt_employees_window_slot_unlock"
                                                                  : "tt_employees_window_slot_hire";
    // Without an employee only the background is reset. Picture and labels keep their last
    // contents while occupiedState is inactive, and the code below may rely on employee not being
    // null.
    if (!employee) return background->SetSpriteName("panel_inset");
    background->SetSpriteName("panel_" + std::string(EnumName(employee->Type)));
    picture->SetEmployee(*employee);
    employeeName->SetText(employee->Translation());
    employeeDuration->SetText(employee->DurationText());
    const Service<IUserManager> user;
    // The slot holds the time left, so the date is worked out from Remaining() at each refresh.
    // Without an expiry the label gets an empty date.
    const std::string date =
        slot->Expires ? DateUtils::DateOnlyString(user->LocalDateIn(slot->Expires->Remaining())) : "";
    employeeExpires->SetText(Loca::Get("employees_window_expire_label", {{"expires", date}}));
}

// --- The window

void EmployeeWindow::Bind(Bindings& bind) {
    bind("Slots", slots)("OnEmployeeSlotSelected", &EmployeeWindow::OnEmployeeSlotSelected);
}

void EmployeeWindow::Init() {
    Listen<EmployeeSlotChanged>(&EmployeeWindow::ShowChange);
    slots.UpdateData(Service<IEmployeeManager>()->GetEmployeeSlots());
    CheckRights();
}

// Replaces the view's slot pointer by the one in the message. Slots are matched by id, not by
// pointer, so the message may carry another object for the same place.
void EmployeeWindow::ShowChange(const EmployeeSlotChanged& change) {
    for (EmployeeSlotViewModel* view : slots.GetComponents()) {
        if (view->Slot()->Id == change.ChangedSlot->Id) view->SetData(change.ChangedSlot);
    }
}

// Runs last in Init, so the slots are already filled in when the player is asked for the missing
// building. The callback closes this window.
void EmployeeWindow::CheckRights() {
    if (Service<IInstanceManager>()->Own().Park->HasFinished(BuildingType::Administration)) return;
    AskForBuilding(*this, BuildingType::Administration, "employees_unlock_feature", [this] { OnCloseClicked(); });
}

void EmployeeWindow::OnEmployeeSlotSelected(SceneObject& control) {
    const EmployeeSlotPointer* slot = slots.ItemOf(control);
    // ItemOf can give null for a control. An occupied slot has nothing to buy.
    if (!slot || (*slot)->Employee || purchase.IsUnderWay()) return;  // It may be for this very place.
    if (!(*slot)->Locked) return AskWhomToHire((*slot)->Id);
    purchase.Execute(std::make_shared<BuyEmployeeSlotRequest>(**slot));
}

void EmployeeWindow::AskWhomToHire(int slotId) {
    auto data = std::make_shared<EmployeeSelectionData>();
    data->Employees = Service<IEmployeeManager>()->GetEmployees();
    // WindowAction may be null when the window was opened without a wish. WantedId then stays 0,
    // as it does when the offer isn't found or no card fits it.
    const EmployeePointer wanted = WindowAction ? FindById(data->Employees, WindowAction->EmployeeId) : nullptr;
    if (wanted && EmployeeCardInfo::FindCardFor(*wanted)) data->WantedId = wanted->Id;  // Not once the card is used up.
    // Reads the choice when the button is pressed, not when the popup opens. The popup can outlast
    // the window, so the window is held by a Ref and tested before use. The cast is to a reference
    // and would throw for any other type of popup.
    const auto hire = [window = Ref(this), slotId](INotification& popup, const VOPrice&) {
        const EmployeePointer chosen = dynamic_cast<EmployeeSelectionNotification&>(popup).SelectedEmployee();
        if (chosen && window) window->purchase.Execute(std::make_shared<BuyEmployeeRequest>(slotId, chosen));
    };
    // The button starts with a default price. It has to stay the first one, since ShowPriceOf puts
    // the chosen employee's price on the first button.
    bus->Publish(Popup<EmployeeSelectionNotification>(
        this, data, {{std::make_shared<PriceNotificationButton>(VOPrice(), "alert_button_buy_employee", hire)}}));
}

}  // namespace Verantis::Pavilo
