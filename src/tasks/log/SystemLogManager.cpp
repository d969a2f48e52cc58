/*
 * Fetches the player's notifications from the back end one page at a time and keeps the page that
 * came last. RetrieveNotifications only sends the question; the answer replaces entries, total and
 * offset together, and a message then tells listeners to read them through the getters.
 */
#include "tasks/log/SystemLogManager.h"

#include "backend/LastQuestion.h"
#include "core/Initializer.h"
#include "core/ServiceLocator.h"
#include "core/ServiceManager.h"
#include "tasks/log/SystemLogMessages.h"
#include "tasks/log/SystemLogRecords.h"
#include "tasks/log/SystemLogService.h"

namespace Verantis::Pavilo {

namespace {

class LogManager : public InitializableService, public ILogManager {
public:
    LogManager(IMessageBus* bus, SystemLogService* service) : InitializableService(bus), service(service) {}

    InitPriority Priority() const override { return InitPriority::Done; }
    // The reference leads into page, so the next answer changes what the caller sees through it.
    const std::vector<VOSystemNotification>& GetEntries() const override { return page.Data; }
    int TotalMessages() const override { return page.Total; }
    int Offset() const override { return page.Offset; }
    void RetrieveNotifications(int count, int offset) override {
        const auto receive = lastQuestion.Only([this](const GetSystemNotificationsResponse& answer) {
            // Stored before publishing, as listeners read the getters while they handle the
            // message.
            page = answer;
            bus->Publish(SystemNotificationsReceivedMessage(this));
        });
        service->getSystemNotifications.Call(this, receive, {}, count, offset, nullptr);
    }

protected:
    void InitializeSelf() override {}
    void DeInitializeSelf() override { page = {}; }

private:
    SystemLogService* service;
    LastQuestion lastQuestion;
    GetSystemNotificationsResponse page;
};

}  // namespace

static const Offer<ILogManager, LogManager> offerLogManager;

}  // namespace Verantis::Pavilo
