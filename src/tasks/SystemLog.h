/*
 * Describes the way of the notification log from the back end's JSON to the window. The service
 * makes the call, its answer holds one page of entries, and the manager keeps the latest page. The
 * window turns pages through the manager and fills one view model per entry.
 */
#pragma once

#include <map>
#include <string>
#include <vector>

#include "backend/JsonCall.h"
#include "core/Initializer.h"
#include "engine/data/DateTime.h"
#include "ui/parts/ListProvider.h"
#include "ui/windows/BaseWindow.h"

namespace Verantis::Pavilo {

// What the back end remembers of the player's days.
struct VOSystemNotification {
    int Id = 0;
    DateTime Created;  // Universal time.
    std::optional<DateTime> Viewed;
    std::map<std::string, std::string> Params;  // For the text.
    std::string Type;                           // Names the text.
    void Fields(JsonFields& json) {
        // The quoted names are the keys in the JSON and have to match what the back end sends.
        json("id", Id)("created", Created)("viewed", Viewed)("params", Params)("type", Type);
    }
};

struct GetSystemNotificationsResponse {
    std::vector<VOSystemNotification> Data;  // One page.
    // Of the whole log, not of this page: the window works out its number of pages from it.
    int Total = 0;
    // In messages, not pages: at 10 rows, 20 is the start of the third page.
    int Offset = 0;
    void Fields(JsonFields& json) { json("data", Data)("total", Total)("offset", Offset); }
};

class SystemLogService : public BaseService {
public:
    explicit SystemLogService(IRemoteServices* remoting);
    ~SystemLogService() override;
    TsJsonCall<GetSystemNotificationsResponse(int count, int offset, Json filter)> getSystemNotifications{
        *this, "getSystemNotifications"};
};

// Carries no data; listeners fetch the page from ILogManager.
struct SystemNotificationsReceivedMessage : MessageBase {};

class ILogManager {
public:
    virtual ~ILogManager() = default;
    virtual const std::vector<VOSystemNotification>& GetEntries() const = 0;  // The page that came last.
    virtual int TotalMessages() const = 0;
    virtual int Offset() const = 0;                                 // Of that page.
    virtual void RetrieveNotifications(int count, int offset) = 0;  // SystemNotificationsReceivedMessage follows.
};

class LogEntryViewModel : public ViewModelBehavior {
public:
    void SetData(const VOSystemNotification& entry);
    void Bind(Bindings& bind) override;

private:
    Ref<Label> date, message;
};

// The player's diary, page by page.
class SystemLogWindow : public BaseWindow {
public:
    void Bind(Bindings& bind) override;

protected:
    void Init() override;

private:
    void CreateEntries();
    // Counts from the page shown, so two clicks before an answer ask for the same page.
    void NextPage() { TurnTo(currentPage + 1); }
    void PrevPage() { TurnTo(currentPage - 1); }
    void TurnTo(int page);

    // Also the number of entries per request. The layout's setting can replace it.
    int maxRows = 10;
    int currentPage = 0;  // That is shown.
    // Starts at 1 so that TurnTo lets the first request, for page 0, through.
    int maxPage = 1;
    ListProvider<LogEntryViewModel, VOSystemNotification> entries;
    Ref<Label> pagerLabel;
    Ref<Button> prevButton, nextButton;
    Ref<ScrollView> scrollView;
};

}  // namespace Verantis::Pavilo
