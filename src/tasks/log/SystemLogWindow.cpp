/*
 * Shows the notifications page by page. Init listens for answers and asks for the first page;
 * CreateEntries then sets list, label and buttons from what the log manager holds. The page
 * numbers change only there, so a click on a pager button moves nothing until the answer has come.
 */
#include "tasks/log/SystemLogWindow.h"

#include <algorithm>

#include "core/DateUtils.h"
#include "core/ILocalization.h"
#include "engine/data/Text.h"
#include "engine/draw/Text.h"
#include "engine/widgets/Button.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/ScrollView.h"
#include "tasks/log/SystemLogManager.h"
#include "tasks/log/SystemLogMessages.h"
#include "tasks/log/SystemLogRecords.h"

namespace Verantis::Pavilo {

static const Views<SystemLogWindow, LogEntryViewModel> knownSystemLogWindow;

void LogEntryViewModel::Bind(Bindings& bind) { bind("Date", date)("Message", message); }

// Numbers come as texts, too. A friend may be called "007".
static TokenValue ValueOf(const std::string& name, const std::string& parameter) {
    const std::optional<int64_t> number = name == "friend" ? std::nullopt : ParseWhole(parameter);
    return number ? TokenValue(*number) : TokenValue(WithoutMarkup(parameter));
}

void LogEntryViewModel::SetData(const VOSystemNotification& entry) {
    date->SetText(DateUtils::DateString(entry.Created.UniversalToLocal()));
    TextTokens tokens;
    for (const auto& [name, value] : entry.Params) tokens.emplace_back(name, ValueOf(name, value));
    // The type "gift" leads to the key "system_notification_gift_content".
    message->SetText(Loca::Get("system_notification_" + entry.Type + "_content", tokens));
}

void SystemLogWindow::Bind(Bindings& bind) {
    bind("EntryList", entries)("PagerLabel", pagerLabel)("PrevButton", prevButton)("NextButton", nextButton);
    bind("ScrollView", scrollView)("NextPage", &SystemLogWindow::NextPage)("PrevPage", &SystemLogWindow::PrevPage);
    bind.Setting("maxRows", maxRows);
}

void SystemLogWindow::Init() {
    // The setting may be zero or less, and CreateEntries divides by it.
    maxRows = std::max(1, maxRows);
    Listen<SystemNotificationsReceivedMessage>(&SystemLogWindow::CreateEntries);
    TurnTo(currentPage);
}

void SystemLogWindow::CreateEntries() {
    const Service<ILogManager> log;
    entries.UpdateData(log->GetEntries());
    // Rounds up: 21 messages in rows of 10 give (21 + 9) / 10 = 3 pages. No messages still give
    // one page.
    maxPage = std::max(1, (log->TotalMessages() + maxRows - 1) / maxRows);
    // Offset 20 in rows of 10 is page 2, counted from zero, and the label reads "3/3". An offset
    // past the end falls back to the last page.
    currentPage = std::clamp(log->Offset() / maxRows, 0, maxPage - 1);
    pagerLabel->SetText(std::to_string(currentPage + 1) + "/" + std::to_string(maxPage));
    nextButton->SetUsable(currentPage + 1 < maxPage);
    prevButton->SetUsable(currentPage > 0);
    scrollView->SetOffset({});
}

void SystemLogWindow::TurnTo(int page) {
    // Pages outside the known range are not asked for.
    if (page >= 0 && page < maxPage) Service<ILogManager>()->RetrieveNotifications(maxRows, maxRows * page);
}

}  // namespace Verantis::Pavilo
