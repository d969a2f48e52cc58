/*
 * Lets the player choose an employee inside a popup. EmployeeChoice::Show groups the offers by
 * name into kinds, each with a tile, and a tile steps through the durations of its kind. Every
 * choice ends in ShowWork, which describes the work and raises Changed; the popups listen to that
 * and write the matching price on their first button. The tiles hold the selection, and
 * SelectedEmployee reads it from the chosen one.
 */
#include "park/staff/EmployeePopups.h"

#include <algorithm>
#include <tuple>

#include "backend/ILevel.h"
#include "cards/LockComponent.h"
#include "core/StringUtils.h"
#include "engine/base/Contains.h"
#include "engine/layout/Views.h"
#include "engine/widgets/Button.h"
#include "engine/widgets/Image.h"
#include "engine/widgets/Label.h"
#include "park/staff/EmployeeCardInfo.h"
#include "park/staff/EmployeeManager.h"
#include "ui/parts/CurrencyLabel.h"
#include "ui/parts/ToolTip.h"
#include "ui/popups/NotificationButton.h"

namespace Verantis::Pavilo {

static const Views<EmployeeImage, EmployeeViewModel, EmployeeChoice, EmployeeSelectionNotification,
                   EmployeeExpiredNotification>
    knownEmployeePopups;

void EmployeeImage::SetEmployee(const VOEmployee& employee) {
    const std::string sprite = employee.SpriteName();
    // Experts come as a group, so the team replaces the single picture. The sprites are set on
    // both, whichever is visible.
    const bool isExpert = employee.Quality == EmployeeQuality::Expert;
    single->SetSpriteName(sprite);
    single->SetShown(!isExpert);
    team->SetActive(isExpert);
    for (const Ref<Image>& member : members) member->SetSpriteName(sprite);
}

// --- One kind

void EmployeeViewModel::Bind(Bindings& bind) {
    bind("Name", nameLabel)("Duration", duration)("ForFree", forFree)("Discount", discount);
    bind("DiscountBanner", discountBanner)("ButtonNext", next)("ButtonPrev", previous)("Price", price);
    bind("Picture", picture)("Back", back)("Highlight", highlight)("Card", explained)("Lock", lock);
}

// A card makes its offer the first choice, otherwise it is the longer time.
void EmployeeViewModel::SetData(const EmployeeKind& offers) {
    employees = offers;
    // Relies on the order by duration: of 7 and 30 days, index 1 is the 30. A free offer in front
    // or a single offer gives 0.
    selected = employees.size() > 1 && !employees.front()->IsForFree ? 1 : 0;
    const bool hasChoice = employees.size() > 1;
    next->SetShown(hasChoice);
    previous->SetShown(hasChoice);
    Refresh();
}

void EmployeeViewModel::Select(int employeeId) {
    const auto found = std::ranges::find(employees, employeeId, [](const auto& employee) { return employee->Id; });
    // An id of another kind leaves the selection as SetData made it, so Show can call this on
    // every tile.
    if (found == employees.end()) return;
    selected = static_cast<size_t>(found - employees.begin());
    Refresh();
}

void EmployeeViewModel::Step(int by) {
    // Reckoned as int, since an unsigned 0 - 1 would wrap to a huge index. The ends don't lead
    // round to the other side.
    const int wanted = static_cast<int>(selected) + by;
    if (wanted < 0 || wanted >= static_cast<int>(employees.size())) return;
    selected = static_cast<size_t>(wanted);
    Refresh();
}

void EmployeeViewModel::SetSelected(bool value) { highlight->SetActive(value); }

// What 30 days save in percent against paying by the week. With 70 for a week and 240 for the
// month, asWeeks is 300 and the result (300 - 240) * 100 / 300 = 20. Fractions are cut off, and a
// dearer month gives a negative number, for which Refresh shows no banner.
int EmployeeViewModel::Discount(const VOEmployee& employee) const {
    const auto lasts = [](float days) {
        return [days](const EmployeePointer& offer) { return offer->Duration == days; };
    };
    const auto week = std::ranges::find_if(employees, lasts(7));
    // Without a week's price above 0 there is nothing to compare with, and the division below
    // would fail.
    if (employee.Duration != 30 || week == employees.end() || (*week)->Price.Price <= 0) return 0;
    const double asWeeks = static_cast<double>((*week)->Price.Price) / 7 * 30;
    return static_cast<int>((asWeeks - static_cast<double>(employee.Price.Price)) * 100 / asWeeks);
}

// "care_expert": "expert_keeper"
static std::string ToolTipOf(const VOEmployee& employee) {
    // These three trades have other names in the texts than in the enum; the rest use the enum's
    // name.
    const std::string trade = employee.Type == JobType::TrashCollecting ? "dustman"
                              : employee.Type == JobType::Gardening     ? "gardener"
                              : employee.Type == JobType::AnimalKeeping ? "keeper"
                                                                        : std::string(EnumName(employee.Type));
    const std::string quality = employee.Quality == EmployeeQuality::Expert ? "expert_" : "";
    return "tt_employee_selection_slot_" + quality + trade;
}

// Has to follow each change of the selection, as every part of the tile, even its tool tip,
// depends on the employee shown.
void EmployeeViewModel::Refresh() {
    const EmployeePointer employee = SelectedEmployee();
    if (!employee) return;
    const int percent = employee->IsForFree ? 0 : Discount(*employee);
    nameLabel->SetText(employee->Translation());
    duration->SetText(employee->DurationText());
    picture->SetEmployee(*employee);
    back->SetSpriteName("panel_" + std::string(EnumName(employee->Type)));
    forFree->SetShown(employee->IsForFree);
    price->Host().SetActive(!employee->IsForFree);
    price->SetPrice(employee->Price);
    const int minLevel = employee->Price.MinLevel;
    const bool tooEarly = minLevel > Service<IUserLevelProvider>()->Level().Level;
    // A card opens its offer below the required level too, so a free one is never locked.
    tooEarly && !employee->IsForFree ? lock->Show(minLevel) : lock->Hide();
    discountBanner->SetActive(percent > 0);
    discount->SetText("-" + StringUtils::FormatPercent(percent));
    ToolTip::FindOrCreateToolTip(*explained).LocaKey = ToolTipOf(*employee);
    previous->SetUsable(selected > 0);
    next->SetUsable(selected + 1 < employees.size());
}

// --- All of them

void EmployeeChoice::Bind(Bindings& bind) {
    bind("Cards", cards)("Work", work)("OnEmployeeSelected", &EmployeeChoice::OnEmployeeSelected);
    bind("OnNextClicked", &EmployeeChoice::OnNextClicked)("OnPrevClicked", &EmployeeChoice::OnPrevClicked);
}

// Somebody of that trade.
static bool WorksAlready(JobType trade) {
    return std::ranges::any_of(Service<IEmployeeManager>()->GetEmployeeSlots(),
                               [trade](const auto& slot) { return slot->Employee && slot->Employee->Type == trade; });
}

void EmployeeChoice::Show(const std::vector<EmployeePointer>& offers, int selectedId) {
    std::vector<EmployeeKind> kinds;
    for (const EmployeePointer& offer : offers) {
        // Written on the shared offers at each showing, since a card may have been spent
        // meanwhile. The price, the lock and BuyEmployeeRequest all read it.
        offer->IsForFree = EmployeeCardInfo::FindCardFor(*offer) != nullptr;
        const auto kind = std::ranges::find(kinds, offer->Name, [](const auto& known) { return known.front()->Name; });
        kind == kinds.end() ? kinds.push_back({offer}) : kind->push_back(offer);
    }
    for (EmployeeKind& kind : kinds) {
        // Must be done before the tiles get their data: they take the next index for the next
        // longer duration.
        std::ranges::stable_sort(kind, {}, [](const EmployeePointer& offer) { return offer->Duration; });
    }
    cards.UpdateData(kinds);
    // Comes after UpdateData, because new data resets the selection of a tile.
    for (EmployeeViewModel* card : cards.GetComponents()) card->Select(selectedId);
    const auto first = std::ranges::min_element(kinds, {}, [selectedId](const EmployeeKind& kind) {
        // False sorts before true, so the kind with the wanted id wins, then one with a free
        // offer, then a trade that nobody does yet. Without the wanted id, a free kind whose trade
        // is taken still beats a paid one with a new trade. Equal kinds keep the order of the
        // offers.
        return std::tuple(!Contains(kind, selectedId, &VOEmployee::Id), !Contains(kind, true, &VOEmployee::IsForFree),
                          WorksAlready(kind.front()->Type));
    });
    cards.Choose(first == kinds.end() ? nullptr : &*first);
    ShowWork();
}

void EmployeeChoice::ShowWork() {
    const EmployeePointer chosen = SelectedEmployee();
    work->SetText(chosen ? ToolTip::PartsOf(Loca::Get(ToolTipOf(*chosen))).Body : "");
    // Raised even if nothing is chosen, so listeners must cope with a null employee.
    Changed();
}

EmployeePointer EmployeeChoice::SelectedEmployee() const {
    const EmployeeViewModel* card = cards.ChosenTile();
    return card ? card->SelectedEmployee() : nullptr;
}

void EmployeeChoice::Choose(const SceneObject& control, int step) {
    // The tile that holds the control becomes the chosen one first, so an arrow on another tile
    // both chooses it and steps.
    cards.Choose(cards.ItemOf(control));
    if (EmployeeViewModel* card = cards.ChosenTile()) card->Step(step);
    ShowWork();
}

// --- The popups

void ShowPriceOf(const EmployeePointer& employee, const std::vector<std::shared_ptr<NotificationButton>>& buttons) {
    if (buttons.empty() || !employee) return;
    // Another kind of button in front is left alone, as it has no price to refresh.
    if (auto* button = dynamic_cast<PriceNotificationButton*>(buttons.front().get())) {
        button->Refresh(employee->IsForFree ? VOPrice() : employee->Price);
    }
}

void EmployeeSelectionNotification::OnAwake() {
    // Buttons are asked for at each change, not remembered from here.
    choice->Changed.Connect(this, [this] { ShowPriceOf(SelectedEmployee(), Buttons()); });
}

std::shared_ptr<INotificationData> EmployeeSelectionNotification::ExampleData() const {
    auto data = std::make_shared<EmployeeSelectionData>();
    data->Employees = Service<IEmployeeManager>()->GetEmployees();
    return data;
}

void EmployeeExpiredNotification::OnAwake() {
    choice->Changed.Connect(this, [this] { ShowPriceOf(SelectedEmployee(), Buttons()); });
}

void EmployeeExpiredNotification::ProcessData(EmployeeExpiredData& data) {
    BackendNotification::ProcessData(data);
    content->SetText(data.Content);
    // A copy, so that dropping the other names doesn't touch the manager's list.
    std::vector<EmployeePointer> offers = Service<IEmployeeManager>()->GetEmployees();
    std::erase_if(offers, [&](const EmployeePointer& offer) { return offer->Name != data.Employee->Name; });
    // Starts with the duration that has just run out, if it is still offered.
    choice->Show(offers, data.Employee->Id);
}

std::shared_ptr<INotificationData> EmployeeExpiredNotification::ExampleData() const {
    auto data = std::make_shared<EmployeeExpiredData>();
    data->Content = Loca::Get("notification_employee_expired_text");
    const auto& offers = Service<IEmployeeManager>()->GetEmployees();
    // Never null, because ProcessData reads the name and id of this employee.
    data->Employee = offers.empty() ? std::make_shared<VOEmployee>() : offers.front();
    return data;
}

}  // namespace Verantis::Pavilo
