/*
 * Fills the popups that tell of shop days before, during and after them. SaleView keeps its own
 * copy of the sale: ProcessData sets it, Follow replaces it when the manager publishes a change,
 * and a timer tick every second leads through Refresh to Show, so that countdowns move on. IsOver
 * decides by the manager's state when such a popup closes itself. The credit popup stands apart:
 * it is fed by a back-end notification and does not follow the manager.
 */
#include "events/cashback/BlackFridayPopups.h"

#include <algorithm>

#include "backend/IUserManager.h"
#include "core/DateUtils.h"
#include "core/StringUtils.h"
#include "engine/widgets/Image.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/ProgressBar.h"
#include "events/cashback/BlackFridayMessages.h"
#include "store/IPremiumStore.h"
#include "ui/parts/RemoteImage.h"

namespace Verantis::Pavilo {

static const Views<SalePicture, BlackFridayNotification, SalesPaybackEntry, SaleNotification,
                   BlackFridayInfoNotification, BlackFridayCreditNotification>
    knownBlackFridayPopups;

using State = BlackFridayManager::State;

void SalePicture::Show(const VOBlackFriday& sale) {
    // Without a type the path would have an empty folder in it, such as
    // images/sale//upperleft.png, so an empty path is passed instead.
    RemoteImage::Show(*Host().Get<Image>(), sale.Type.empty() ? "" : sale.Picture(file));
}

// --- All of them

void SaleView::Init() {
    Listen<BlackFridayChangedMessage>(&SaleView::Follow);
    StartTimer(1);
}

void SaleView::ProcessData(BlackFridayNotificationData& data) {
    sale = data.BlackFriday;
    Show();
}

void SaleView::Follow() {
    const auto& event = Service<BlackFridayManager>()->GetEvent();
    // The manager drops its event when the back end has no sale or one without steps or theme, and
    // then there is nothing to copy.
    if (!GetData() || !event) return CloseInstant();
    sale = *event;
    Refresh();
}

void SaleView::Refresh() {
    if (!GetData() || Closing()) return;
    IsOver(Service<BlackFridayManager>()->GetCurrentState()) ? CloseInstant() : Show();
}

bool SaleView::IsOver(State state) const { return state == State::BeforePayout || state == State::Payout; }

// --- One step

void BlackFridayNotification::Bind(Bindings& bind) {
    bind("ContentTextLabel", contentText)("CashBackTextLabel", cashBackText)("CoinsLabel", coins)("TimerLabel", timer);
    bind("CashBackTransform", cashBack)("PreviewTransform", preview);
    bind("OnClickOpenPayment", &BlackFridayNotification::OnClickOpenPayment);
}

void BlackFridayNotification::Show() {
    const bool hasStarted = sale.HasStarted();
    // Turns the time left into a local date. If the reckoning lands on 23:59:59, the added minute
    // makes it 00:00:59 of the intended day.
    const auto dateOf = [](const DeltaTime& time) {
        constexpr int Minute = 60;  // A moment before midnight would be the day before.
        return DateUtils::DateOnlyString(Service<IUserManager>()->LocalDateIn(time.Remaining() + Minute));
    };
    ShowTitle(sale.Title());
    contentText->SetText(Loca::Get(
        hasStarted ? "black_friday_information" : "black_friday_start_information",
        {{"date", dateOf(sale.StartDeltaTime)}, {"percent", StringUtils::FormatPercent(sale.CurrentPayback())}}));
    cashBackText->SetText(Loca::Get("black_friday_cash_back_information", {{"date", dateOf(sale.StartPayDeltaTime)}}));
    cashBack->SetActive(hasStarted);
    coins->SetText(StringUtils::FormatNumber(sale.CashBack()));
    preview->SetActive(!hasStarted);
    timer->SetText(
        Loca::Get("black_friday_start_time", {{"time", DateUtils::TimeSpanString(sale.StartDeltaTime.Remaining())}}));
}

void BlackFridayNotification::OnClickOpenPayment() {
    CloseInstant();
    OpenPremiumStore();
}

// --- Several steps

void SalesPaybackEntry::Bind(Bindings& bind) { bind("AmountLabel", amount)("PaybackLabel", payback); }

void SalesPaybackEntry::SetData(const VOBlackFriday::PaybackEntry& entry) {
    payback->SetText(StringUtils::FormatPercent(entry.Payback));
    amount->SetText(StringUtils::FormatNumber(entry.Amount));
}

void SaleNotification::Bind(Bindings& bind) {
    bind("Picture", pictures)("DescriptionTextLabel", description)("TimerLabel", timer);
    bind("PaybackDateLabel", paybackDate)("ActiveState", activeState)("LowerTitleLabel", lowerTitle);
    bind("PaybackAmountLabel", paybackAmount)("PaybackDurationLabel", paybackDuration);
    bind("CurrentAmountLabel", currentAmount)("Progressbar", progressBar)("Steps", steps);
}

void SaleNotification::Show() {
    const bool hasStarted = sale.HasStarted();
    for (const auto& picture : pictures) picture->Show(sale);
    ShowTitle(sale.Title());
    description->SetText(sale.Text("inactive_desc_label"));
    const double left = (hasStarted ? sale.EndDeltaTime : sale.StartDeltaTime).Remaining();
    // The token is named date but receives the time left, to the end while the sale runs and
    // otherwise to the start.
    timer->SetText(
        sale.Text(hasStarted ? "endtime_label" : "starttime_label", {{"date", DateUtils::TimeSpanString(left)}}));
    paybackDate->SetText(
        sale.Text("payback_label", {{"date", DateUtils::TimeSpanString(sale.StartPayDeltaTime.Remaining())}}));
    activeState->SetActive(hasStarted);
    paybackDuration->SetShown(hasStarted);
    if (hasStarted) ShowCashBack();
}

void SaleNotification::ShowCashBack() {
    lowerTitle->SetText(sale.Text("lower_title"));
    paybackAmount->SetText(StringUtils::FormatNumber(sale.CashBack()));
    // Both times are counted from now, so now cancels out: a payout that starts in 2 days and ends
    // in 9 lasts 7.
    const double duration = sale.EndPayDeltaTime.Remaining() - sale.StartPayDeltaTime.Remaining();
    paybackDuration->SetText(Loca::Get("sale_payback_duration", {{"duration", DateUtils::DurationString(duration)}}));
    currentAmount->SetText(StringUtils::FormatNumber(sale.Amount));
    progressBar->FillTint = sale.FindColor("progress_color");
    progressBar->SetValue(CalculateProgressBarValue(sale.Payback, sale.Amount));
    steps.UpdateData(sale.Payback);
}

// Needs steps in ascending order, as AfterRead leaves them. With steps at 100, 500 and 1000, an
// amount of 300 lies between 0 and 500, giving 0.6 of the first third, or 0.2. An amount of 600
// gives one full third and 0.2 of the next, or 0.4. At 1500 it is halfway from 1000 to 2000, so
// 2.5 / 3, about 0.83.
float SaleNotification::CalculateProgressBarValue(const std::vector<VOBlackFriday::PaybackEntry>& steps,
                                                  int64_t amount) {
    if (steps.empty()) return 0;
    // Starts at the second step because amounts below the first already earn its percentage; a
    // step reached exactly counts as passed, as in CurrentPayback.
    const auto next =
        std::find_if(steps.begin() + 1, steps.end(), [=](const auto& step) { return step.Amount > amount; });
    const int64_t from = next == steps.begin() + 1 ? 0 : std::prev(next)->Amount;
    const int64_t to = next == steps.end() ? 2 * steps.back().Amount : next->Amount;
    // The range is empty when the last step begins at 0; the bar is then full, and nothing is
    // divided by zero.
    const float share = to > from ? static_cast<float>(amount - from) / static_cast<float>(to - from) : 1;
    const auto filled = static_cast<float>(next - steps.begin() - 1);
    // Beyond twice the last step the share exceeds 1: with the steps above, 5000 gives (2 + 4) /
    // 3, which is cut to 1.
    return std::clamp((filled + share) / static_cast<float>(steps.size()), 0.0F, 1.0F);
}

// --- Until the payout

void BlackFridayInfoNotification::Bind(Bindings& bind) {
    bind("Picture", pictures)("Description", description);
    bind("AmountBeforePayoutLabel", amount)("TimerBeforePayoutLabel", timer);
}

// Turns the base rule round: this popup lives only while the payout is awaited, and closes when it
// starts or the event is gone.
bool BlackFridayInfoNotification::IsOver(State state) const { return state != State::BeforePayout; }

void BlackFridayInfoNotification::Show() {
    for (const auto& picture : pictures) picture->Show(sale);
    ShowTitle(sale.Text("before_payout_title"));
    description->SetText(sale.Text("before_payout_desc_label"));
    amount->SetText(StringUtils::FormatNumber(sale.CashBack()));
    timer->SetText(DateUtils::TimeSpanString(sale.StartPayDeltaTime.Remaining()));
}

// --- The payout

void BlackFridayCreditNotification::Bind(Bindings& bind) {
    bind("Picture", pictures)("ContentTextLabel", contentText)("CoinsLabel", coins);
}

void BlackFridayCreditNotification::ProcessData(BlackFridayCreditNotificationData& data) {
    BackendNotification::ProcessData(data);
    // The notification brings a type and an amount, and the type is all that a theme's pictures,
    // texts and colors are looked up by, so a sale with nothing else set is enough.
    VOBlackFriday sale;
    sale.Type = data.Type;
    for (const auto& picture : pictures) picture->Show(sale);
    const std::string amount = StringUtils::FormatNumber(data.Amount);
    const std::string text = sale.Text("finish", {{"amount", amount}});
    contentText->SetText(text.empty() ? Loca::Get("black_friday_credit", {{"amount", amount}}) : text);
    coins->SetText(amount);
    coins->SetInk(sale.FindColor("payback_text_color"));
}

}  // namespace Verantis::Pavilo
