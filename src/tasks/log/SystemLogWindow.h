/*
 * Declares the window for the notifications and the view model for one of them. Both pager
 * handlers go through TurnTo, which checks the range.
 */
#pragma once

#include "tasks/log/SystemLogRecords.h"
#include "ui/parts/ListProvider.h"
#include "ui/windows/BaseWindow.h"

namespace Verantis::Pavilo {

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
    void NextPage() { TurnTo(currentPage + 1); }
    void PrevPage() { TurnTo(currentPage - 1); }
    void TurnTo(int page);

    // Also the number of entries asked for at once.
    int maxRows = 10;
    int currentPage = 0;  // That is shown.
    // Starts at 1, not 0, or TurnTo would refuse the first request from Init.
    int maxPage = 1;
    ListProvider<LogEntryViewModel, VOSystemNotification> entries;
    Ref<Label> pagerLabel;
    Ref<Button> prevButton, nextButton;
    Ref<ScrollView> scrollView;
};

}  // namespace Verantis::Pavilo
