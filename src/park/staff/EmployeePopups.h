#pragma once

#include <map>
#include <string>
#include <vector>

#include "engine/widgets/Image.h"
#include "engine/widgets/Label.h"
#include "park/staff/EmployeeRecords.h"
#include "ui/parts/ChoiceList.h"
#include "ui/popups/BackendNotification.h"

namespace Verantis::Pavilo {

class LockComponent;

// The picture of an employee: an expert is drawn with two colleagues.
class EmployeeImage : public View {
public:
    void SetEmployee(const VOEmployee& employee);
    void Bind(Bindings& bind) override { bind("Single", single)("Team", team)("Member", members); }

private:
    Ref<Image> single;
    Ref<SceneObject> team;
    std::vector<Ref<Image>> members;
};

// Offers of one kind, the shortest first.
using EmployeeKind = std::vector<EmployeePointer>;

// One kind of employee. Arrows choose for how long.
class EmployeeViewModel : public ViewModelBehavior {
public:
    void SetData(const EmployeeKind& offers);
    void Select(int employeeId);  // If it is one of these.
    EmployeePointer SelectedEmployee() const { return selected < employees.size() ? employees[selected] : nullptr; }
    void Step(int by);
    void SetSelected(bool value);
    void Bind(Bindings& bind) override;

private:
    void Refresh();
    int Discount(const VOEmployee& employee) const;  // In percent, against the week's price.
    EmployeeKind employees;
    size_t selected = 0;
    Ref<Label> nameLabel, duration, forFree, discount;
    Ref<Button> next, previous;
    Ref<CurrencyLabel> price;
    Ref<SceneObject> discountBanner, highlight;
    Ref<LockComponent> lock;
    Ref<EmployeeImage> picture;
    Ref<Image> back;
    Ref<SceneObject> explained;
};

// All kinds to choose from.
class EmployeeChoice : public ViewModelBehavior {
public:
    void Show(const std::vector<EmployeePointer>& offers, int selectedId = 0);
    EmployeePointer SelectedEmployee() const;
    Event<> Changed;
    void Bind(Bindings& bind) override;

private:
    void OnEmployeeSelected(SceneObject& control) { Choose(control, 0); }
    void OnNextClicked(SceneObject& control) { Choose(control, 1); }
    void OnPrevClicked(SceneObject& control) { Choose(control, -1); }
    void Choose(const SceneObject& control, int step);
    void ShowWork();  // What the chosen one does.
    ChoiceList<ListProvider<EmployeeViewModel, EmployeeKind>> cards;
    Ref<Label> work;
};

// The popup's first button tells what the chosen one costs.
void ShowPriceOf(const EmployeePointer& employee, const std::vector<std::shared_ptr<NotificationButton>>& buttons);

struct EmployeeSelectionData : INotificationData {
    std::vector<EmployeePointer> Employees;
    int WantedId = 0;  // The first choice; 0: whoever comes for nothing.
};

// Whom to hire?
class EmployeeSelectionNotification : public AbstractNotification<EmployeeSelectionData> {
public:
    EmployeePointer SelectedEmployee() const { return choice->SelectedEmployee(); }
    void Bind(Bindings& bind) override { bind("Choice", choice); }
    std::shared_ptr<INotificationData> ExampleData() const override;

protected:
    void OnAwake() override;
    void ProcessData(EmployeeSelectionData& data) override { choice->Show(data.Employees, data.WantedId); }

private:
    Ref<EmployeeChoice> choice;
};

class EmployeeExpiredData : public BackendNotificationData {
public:
    EmployeePointer Employee;  // Who has left.
};

// Somebody's time is over. The player can hire the same kind again.
class EmployeeExpiredNotification : public BackendNotification<EmployeeExpiredData> {
public:
    EmployeePointer SelectedEmployee() const { return choice->SelectedEmployee(); }
    void Bind(Bindings& bind) override { bind("Content", content)("Choice", choice); }
    std::shared_ptr<INotificationData> ExampleData() const override;

protected:
    void OnAwake() override;
    void ProcessData(EmployeeExpiredData& data) override;

private:
    Ref<Label> content;
    Ref<EmployeeChoice> choice;
};

}  // namespace Verantis::Pavilo
