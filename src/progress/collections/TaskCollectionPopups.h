#pragma once

#include "progress/collections/TaskCollectionsManager.h"
#include "ui/popups/BackendNotification.h"

namespace Verantis::Pavilo {

class CardViewModel;

// How many of the animals are done: "3 of 5 done".
void ShowGathered(ProgressBarWithText& bar, const std::vector<TaskCollectionEntryPointer>& entries);

class TaskCollectionRewardInfoNotificationData : public INotificationData {
public:
    TaskCollectionPointer Collection;
};

// Tells what waits for whoever completes a collection.
class TaskCollectionRewardInfoNotification : public AbstractNotification<TaskCollectionRewardInfoNotificationData> {
public:
    void Bind(Bindings& bind) override;
    std::shared_ptr<INotificationData> ExampleData() const override;

protected:
    void ProcessData(TaskCollectionRewardInfoNotificationData& data) override;

private:
    Ref<Label> description;
    Ref<CardViewModel> reward;
    Ref<ProgressBarWithText> progress;
};

// A collection is complete: here is its card.
class TaskCollectionRewardNotification : public BackendNotification<TaskCollectionRewardNotificationData> {
public:
    void Bind(Bindings& bind) override;
    std::shared_ptr<INotificationData> ExampleData() const override;
    void Close() override;

protected:
    void ProcessData(TaskCollectionRewardNotificationData& data) override;
    void SetFetched() override;

private:
    Ref<Label> description;
    Ref<CardViewModel> reward;
};

}  // namespace Verantis::Pavilo
