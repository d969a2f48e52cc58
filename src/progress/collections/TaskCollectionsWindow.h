#pragma once

#include "progress/collections/TaskCollectionFilter.h"
#include "ui/parts/SwipeList.h"
#include "ui/windows/BaseWindow.h"

namespace Verantis::Pavilo {

class CardViewModel;

// Which collection the window shows. Two have names here; the back end hands out more.
enum class TaskCollectionId { Carnivores1 = 1, Carnivores2 = 2 };

// Opens the window at one of them.
class TaskCollectionsWindowAction : public BaseWindowAction {
public:
    explicit TaskCollectionsWindowAction(TaskCollectionPointer collection) : Collection(std::move(collection)) {}
    const TaskCollectionPointer Collection;
};

// A collection in the strip above them.
class TaskCollectionsCategoryComponent : public ViewModelBehavior {
public:
    void SetData(const VOTaskCollection& collection, bool selected);
    void Bind(Bindings& bind) override;

private:
    Ref<Toggle> toggle;
    Ref<Image> inactivePicture, activePicture;
};

class TaskCollectionFilterComponent : public ViewModelBehavior {
public:
    void SetData(const TaskCollectionFilter& filter);
    void Bind(Bindings& bind) override;

private:
    Ref<Image> icon;
    Ref<Label> title;
};

// What is to be done with an animal, and whether it is done.
class TaskCollectionTaskIconViewModel : public ViewModelBehavior {
public:
    void SetData(const TaskCollectionTaskPointer& task);
    void Bind(Bindings& bind) override;

private:
    Ref<Image> icon, checkmark;
};

// An animal of the collection.
class TaskCollectionEntryViewModel : public ViewModelBehavior {
public:
    void Setup(const VOTaskCollectionEntry& entry, TaskCollectionId collection);
    void Bind(Bindings& bind) override;

private:
    Ref<SceneObject> container, notInStock;
    Ref<Label> name;
    Ref<Image> picture, stamp;
    ListProvider<TaskCollectionTaskIconViewModel, TaskCollectionTaskPointer> tasks;
};

// All collections: their animals, and the card that waits for whoever has done everything.
class TaskCollectionsWindow : public ActionWindow<TaskCollectionsWindowAction> {
public:
    void Bind(Bindings& bind) override;

protected:
    std::shared_ptr<BaseWindowAction> CurrentAction() const override;
    void OnAwake() override;
    void Init() override;

private:
    TaskCollectionPointer Selected() const;  // As the back end has sent it last. Null: there are no collections.
    void ShowCategories();
    void OnPrevClicked() { categories.PreviousPage(); }
    void OnNextClicked() { categories.NextPage(); }
    void CheckTabScrollButtons();
    void OnCategorySelected(SceneObject& control);

    void ShowCollection();
    void ShowRewardInfo();

    void ToggleFilterList();
    void OnFilterSelected(SceneObject& control);
    void SelectFilter(const TaskCollectionFilter& filter);
    void RefreshEntries();
    void OnEntrySelected(SceneObject& control);

    TaskCollectionId selectedCollection{};
    TaskCollectionFilter selectedFilter;
    SwipeListContentProvider<TaskCollectionsCategoryComponent, TaskCollectionPointer> categories;
    SwipeListContentProvider<TaskCollectionEntryViewModel, TaskCollectionEntryPointer> entries;
    ListProvider<TaskCollectionFilterComponent, TaskCollectionFilter> filters;
    Ref<Button> previousButton, nextButton;
    Ref<SceneObject> filterList;
    Ref<Image> filterIcon, finishedStamp;
    Ref<Widget> wayToReward;
    Ref<Label> collectionTitle, emptyState;
    Ref<CardViewModel> reward;
    Ref<ProgressBarWithText> progress;
};

}  // namespace Verantis::Pavilo
