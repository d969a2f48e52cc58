/*
 * Declares the staff window and the view of one slot in it. The window owns the list of slot views
 * and a single purchase; each view keeps a pointer to its slot and redraws from that.
 */
#pragma once

#include "park/staff/EmployeePopups.h"
#include "park/staff/EmployeeWindowAction.h"
#include "store/IPaymentManager.h"
#include "ui/parts/SwipeList.h"
#include "ui/windows/BaseWindow.h"

namespace Verantis::Pavilo {

struct EmployeeSlotChanged;

// A place for an employee: locked, free, or with somebody in it.
class EmployeeSlotViewModel : public ViewModelBehavior {
public:
    // Has to come before Refresh and before anyone looks through Slot(), because both use the
    // pointer without a null test.
    void SetData(const EmployeeSlotPointer& value);
    void Refresh();
    const EmployeeSlotPointer& Slot() const { return slot; }
    void Bind(Bindings& bind) override;

private:
    // Shared, not copied: changes made inside the slot show only after the next Refresh.
    EmployeeSlotPointer slot;
    Ref<SceneObject> unlockedState, occupiedState, lockedState;
    Ref<Label> employeeName, employeeDuration, employeeExpires;
    Ref<Image> background;
    Ref<CurrencyLabel> price;
    Ref<EmployeeImage> picture;
};

// The player's staff.
class EmployeeWindow : public ActionWindow<EmployeeWindowAction> {
public:
    WindowMode Mode() const override { return WindowMode::ResourcesUsable; }
    void Bind(Bindings& bind) override;

protected:
    void Init() override;

private:
    void CheckRights();
    void OnEmployeeSlotSelected(SceneObject& control);
    void AskWhomToHire(int slotId);
    void ShowChange(const EmployeeSlotChanged& change);
    SwipeListContentProvider<EmployeeSlotViewModel, EmployeeSlotPointer> slots;
    // One for the whole window, so buying a slot and hiring exclude each other across all places.
    SinglePurchase purchase;
};

}  // namespace Verantis::Pavilo
