/*
 * Fetches the player's notifications page by page and shows them in a window. The window asks the
 * manager for a page, and the manager passes the request to the service. When the answer comes,
 * the manager stores it and publishes a message, on which the window rebuilds its list, label and
 * buttons from the manager's getters. The page number shown thus follows the answer, not the
 * click.
 */
#include "tasks/SystemLog.h"

#include <algorithm>

#include "core/ILocalization.h"
#include "core/ServiceManager.h"
#include "engine/widgets/Button.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/ScrollView.h"

namespace Verantis::Pavilo {

namespace {

class LogManager : public InitializableService, public ILogManager {
public:
    LogManager(IMessageBus* bus, SystemLogService* service) : InitializableService(bus), service(service) {}

    InitPriority Priority() const override { return InitPriority::Done; }
    // The reference leads into the stored page, whose entries the next answer replaces.
    const std::vector<VOSystemNotification>& GetEntries() const override { return page.Data; }
    int TotalMessages() const override { return page.Total; }
    int Offset() const override { return page.Offset; }
    void RetrieveNotifications(int count, int offset) override {
        service->getSystemNotifications(count, offset, nullptr);
    }

protected:
    void InitializeSelf() override {
        Listen(service->getSystemNotifications.OnComplete, [this](const GetSystemNotificationsResponse& answer) {
            // Stored before the message goes out, because its listeners read the page through the
            // getters.
            page = answer;
            bus->Publish(SystemNotificationsReceivedMessage(this));
        });
    }
    void DeInitializeSelf() override { page = {}; }

private:
    SystemLogService* service;
    GetSystemNotificationsResponse page;
};

const Offer<SystemLogService> offerService;
const Offer<ILogManager, LogManager> offerManager;
const Views<SystemLogWindow, LogEntryViewModel> known;

}  // namespace

// The window keeps the page that it has.
SystemLogService::SystemLogService(IRemoteServices* remoting) : BaseService(remoting, "user") {
    OnlyLogFailuresOf(getSystemNotifications);
}
SystemLogService::~SystemLogService() = default;

// --- An entry

void LogEntryViewModel::Bind(Bindings& bind) { bind("Date", date)("Message", message); }

void LogEntryViewModel::SetData(const VOSystemNotification& entry) {
    date->SetText(entry.Created.UniversalToLocal().Format("dd.MM.yyyy HH:mm"));
    message->SetText(Loca::Get("system_notification_" + entry.Type + "_content",
                               TextTokens(entry.Params.begin(), entry.Params.end())));
}

// --- The window

void SystemLogWindow::Bind(Bindings& bind) {
    bind("EntryList", entries)("PagerLabel", pagerLabel)("PrevButton", prevButton)("NextButton", nextButton);
    bind("ScrollView", scrollView)("NextPage", &SystemLogWindow::NextPage)("PrevPage", &SystemLogWindow::PrevPage);
    bind.Setting("maxRows", maxRows);
}

void SystemLogWindow::Init() {
    // The setting from Bind is used as a divisor later, so it must be at least 1 before the first
    // request.
    maxRows = std::max(1, maxRows);
    Listen<SystemNotificationsReceivedMessage>(&SystemLogWindow::CreateEntries);
    TurnTo(currentPage);
}

void SystemLogWindow::CreateEntries() {
    const Service<ILogManager> log;
    entries.UpdateData(log->GetEntries());
    // Rounds up: 21 messages at 10 rows give 30 / 10 = 3 pages. An empty log gives 0, raised to 1,
    // so the label reads "1/1".
    maxPage = std::max(1, (log->TotalMessages() + maxRows - 1) / maxRows);
    // An offset past the end stays in range: 30 / 10 = 3 becomes 2 when there are 3 pages.
    currentPage = std::clamp(log->Offset() / maxRows, 0, maxPage - 1);
    pagerLabel->SetText(std::to_string(currentPage + 1) + "/" + std::to_string(maxPage));
    nextButton->SetUsable(currentPage + 1 < maxPage);
    prevButton->SetUsable(currentPage > 0);
    scrollView->SetOffset({});
}

void SystemLogWindow::TurnTo(int page) {
    // Leaves currentPage alone; CreateEntries sets it once the page has come.
    if (page >= 0 && page < maxPage) Service<ILogManager>()->RetrieveNotifications(maxRows, maxRows * page);
}

}  // namespace Verantis::Pavilo
