/*
 * Runs the window of task collections: a strip of collections that turns by pages, the filters of
 * the selected one, and its entries with their tasks. Control runs downwards: ShowCategories
 * settles which collection is selected, ShowCollection fills its title, reward and filters,
 * SelectFilter keeps the filter, and RefreshEntries draws entries, progress and stamp. Only the
 * collection's number and a copy of the filter are kept; the collection itself is looked up anew
 * by Selected whenever it is needed. Messages about changed cards or entries come in at
 * RefreshEntries, so they leave collection and filter as the player has set them.
 */
#include "progress/collections/TaskCollectionsWindow.h"

#include <algorithm>

#include "cards/CardImage.h"
#include "cards/CardMessages.h"
#include "cards/CardViewModel.h"
#include "core/ILocalization.h"
#include "engine/layout/Views.h"
#include "engine/widgets/Button.h"
#include "engine/widgets/Image.h"
#include "engine/widgets/Label.h"
#include "progress/collections/TaskCollectionEntryNotification.h"
#include "progress/collections/TaskCollectionPopups.h"
#include "progress/collections/TaskCollectionsManager.h"
#include "progress/collections/TaskCollectionsMessages.h"
#include "progress/collections/TaskCollectionsService.h"
#include "ui/parts/ProgressBarWithText.h"
#include "ui/parts/RemoteImage.h"
#include "ui/parts/ToolTip.h"
#include "ui/popups/Announcements.h"

namespace Verantis::Pavilo {

static const Views<TaskCollectionsWindow, TaskCollectionsCategoryComponent, TaskCollectionFilterComponent,
                   TaskCollectionEntryViewModel, TaskCollectionTaskIconViewModel>
    knownTaskCollectionsWindow;

// Each collection has three pictures: "", "_active" and "_stamp".
static std::string PictureOf(TaskCollectionId id, const std::string& ending) {
    // The number goes into the path, so collection 2 with "_active" gives
    // "images/taskcollection/task_collection_2_active.png". Collections without a name in the enum
    // work just as well.
    return "images/taskcollection/task_collection_" + std::to_string(static_cast<int>(id)) + ending + ".png";
}

// The enum may hold numbers that it has no name for, so any collection of the back end can be
// selected and compared.
static TaskCollectionId IdOf(const VOTaskCollection& collection) {
    return TaskCollectionId{collection.TaskCollectionId};
}

// --- The parts of the window

void TaskCollectionsCategoryComponent::Bind(Bindings& bind) {
    bind("Toggle", toggle)("Off", inactivePicture)("On", activePicture);
}

void TaskCollectionsCategoryComponent::SetData(const VOTaskCollection& collection, bool selected) {
    toggle->SetValue(selected);
    ToolTip::FindOrCreateToolTip(toggle->Host()).Text = collection.Title();
    // Both pictures are asked for whichever way the toggle stands, so neither is missing when it
    // turns.
    RemoteImage::Show(*inactivePicture, PictureOf(IdOf(collection), ""));
    RemoteImage::Show(*activePicture, PictureOf(IdOf(collection), "_active"));
}

void TaskCollectionFilterComponent::Bind(Bindings& bind) { bind("Icon", icon)("Title", title); }

void TaskCollectionFilterComponent::SetData(const TaskCollectionFilter& filter) {
    icon->SetSpriteName(filter.SpriteName);
    title->SetText(filter.Title);
}

void TaskCollectionTaskIconViewModel::Bind(Bindings& bind) { bind("Icon", icon)("Checkmark", checkmark); }

void TaskCollectionTaskIconViewModel::SetData(const TaskCollectionTaskPointer& task) {
    icon->SetSpriteName(TaskUtils::GetTaskCollectionTaskIcon(task->Type()));
    checkmark->SetShown(task->Fulfilled);
    ToolTip::FindOrCreateToolTip(Host()).Text = TaskUtils::GetTaskCollectionTaskDescription(*task);
}

void TaskCollectionEntryViewModel::Bind(Bindings& bind) {
    bind("Container", container)("NotInStock", notInStock)("Name", name)("Picture", picture)("Stamp", stamp);
    bind("Tasks", tasks);
}

void TaskCollectionEntryViewModel::Setup(const VOTaskCollectionEntry& entry, TaskCollectionId collection) {
    const CardPointer card = entry.Card();
    // Without a card the method ends after hiding the container, and the other parts keep their
    // former values behind it. With a card each part is set either way, so a tile can be filled
    // again with another entry.
    container->SetActive(card != nullptr);
    if (!card) return;
    name->SetText(card->Translation());
    CardImage::Show(*picture, card);
    notInStock->SetActive(!entry.BasicRequirementsSatisfied());
    stamp->SetShown(entry.TasksFulfilled());
    // The picture belongs to the collection, not to the entry, and is asked for only when there is
    // something to stamp.
    if (entry.TasksFulfilled()) RemoteImage::Show(*stamp, PictureOf(collection, "_stamp"));
    tasks.UpdateData(entry.Tasks);
}

// --- The window

void TaskCollectionsWindow::Bind(Bindings& bind) {
    bind("Categories", categories)("Entries", entries)("Filters", filters)("FilterList", filterList);
    bind("PrevButton", previousButton)("NextButton", nextButton)("CurrentFilterIcon", filterIcon);
    bind("CollectionTitle", collectionTitle)("Reward", reward)("Progress", progress)("FinishedStamp", finishedStamp);
    bind("WayToReward", wayToReward);
    bind("EmptyState", emptyState);
    bind("OnPrevClicked", &TaskCollectionsWindow::OnPrevClicked);
    bind("OnNextClicked", &TaskCollectionsWindow::OnNextClicked);
    bind("OnCategorySelected", &TaskCollectionsWindow::OnCategorySelected);
    bind("ToggleFilterList", &TaskCollectionsWindow::ToggleFilterList);
    bind("OnFilterSelected", &TaskCollectionsWindow::OnFilterSelected);
    bind("OnEntrySelected", &TaskCollectionsWindow::OnEntrySelected);
    bind("ShowRewardInfo", &TaskCollectionsWindow::ShowRewardInfo);
}

void TaskCollectionsWindow::OnAwake() {
    // Both delegates read selectedCollection when the list calls them, not when they are set here.
    // It has to be right before UpdateData is called on either list.
    categories.UpdateDelegate = [this](auto& tab, const TaskCollectionPointer& collection, int) {
        tab.SetData(*collection, IdOf(*collection) == selectedCollection);
    };
    entries.UpdateDelegate = [this](auto& tile, const TaskCollectionEntryPointer& entry, int) {
        tile.Setup(*entry, selectedCollection);
    };
    // The buttons follow what the strip reports; OnPrevClicked and OnNextClicked merely turn the
    // page.
    categories.OnSubsetChanged.Connect(this, &TaskCollectionsWindow::CheckTabScrollButtons);
}

// What the player sees at once may be old.
void TaskCollectionsWindow::Init() {
    RememberAnnounced(CollectionsKnown, "yes");
    Listen<RefreshTaskCollectionEntriesMessage>(&TaskCollectionsWindow::RefreshEntries);
    Listen<UserCardChangedMessage>(&TaskCollectionsWindow::RefreshEntries);
    const Service<TaskCollectionsService> service;
    // The answer may bring other collections as well as other entries. ShowCategories goes first,
    // since it picks a collection if the selected one is gone; RefreshEntries is needed for the
    // case that the choice has stayed.
    Listen(service->getTaskCollections.OnComplete, [this] {
        ShowCategories();
        RefreshEntries();
    });
    const TaskCollectionPointer wanted = WindowAction ? WindowAction->Collection : nullptr;
    // Without a wish this is 0. If no collection has the number, ShowCategories goes over to the
    // first one.
    selectedCollection = wanted ? IdOf(*wanted) : TaskCollectionId{};
    ShowCategories();
    // The strip has to be filled before it can jump; the wanted tab may lie on a later page.
    categories.JumpToItem([this](const auto& each) { return IdOf(*each) == selectedCollection; });
    // ShowCategories does this itself only if it had to choose. A collection that the action asked
    // for is shown from here.
    ShowCollection();
    // Asked for last, when the listener is in place and the known data is already shown.
    service->getTaskCollections();
}

// Who comes back finds what they have chosen.
std::shared_ptr<BaseWindowAction> TaskCollectionsWindow::CurrentAction() const {
    // Selected may give null, which Init takes like no wish at all. The filter isn't carried
    // along: the window begins with the first one again.
    const auto action = std::make_shared<TaskCollectionsWindowAction>(Selected());
    if (WindowAction) action->Back = WindowAction->Back;
    return action;
}

TaskCollectionPointer TaskCollectionsWindow::Selected() const {
    const auto& all = Service<ITaskCollectionsManager>()->Collections();
    // Found by number instead of by a kept pointer, so that after an answer the window works with
    // what the manager holds then.
    const auto found = std::ranges::find(all, selectedCollection, [](const auto& each) { return IdOf(*each); });
    return found == all.end() ? nullptr : *found;
}

// --- The collections

void TaskCollectionsWindow::ShowCategories() {
    const auto& all = Service<ITaskCollectionsManager>()->Collections();
    // True if the selected number belongs to no collection: at an opening without a wish, or when
    // the back end no longer sends it. With an empty list nothing is chosen.
    const bool isNew = !Selected() && !all.empty();
    // Has to come before UpdateData, because the tabs compare themselves with it.
    if (isNew) selectedCollection = IdOf(*all.front());
    // The first collection is on page 0; otherwise the player stays on the page they have turned
    // to.
    categories.UpdateData(all, isNew ? 0 : categories.CurrentPageIndex());
    if (isNew) ShowCollection();
}

void TaskCollectionsWindow::CheckTabScrollButtons() {
    // With one page both buttons vanish. With three, both stay visible, and on the first page only
    // the previous one can't be used.
    const bool turns = categories.PageCount() > 1;
    previousButton->SetShown(turns);
    nextButton->SetShown(turns);
    previousButton->SetUsable(categories.HasPreviousPage());
    nextButton->SetUsable(categories.HasNextPage());
}

void TaskCollectionsWindow::OnCategorySelected(SceneObject& control) {
    const TaskCollectionPointer* collection = categories.ItemOf(control);
    if (!collection) return;
    selectedCollection = IdOf(**collection);
    ShowCollection();
}

void TaskCollectionsWindow::ShowCollection() {
    filterList->SetActive(false);
    const TaskCollectionPointer collection = Selected();
    if (!collection) return;
    collectionTitle->SetText(collection->Title());
    reward->SetCard(collection->RewardCard());
    filters.UpdateData(TaskCollectionFilter::AllFor(*collection));
    // There has to be at least one filter for each collection, because front() on an empty list is
    // undefined. The filter of the former collection is given up here.
    SelectFilter(filters.Items().front());
}

void TaskCollectionsWindow::ShowRewardInfo() {
    const TaskCollectionPointer collection = Selected();
    if (!collection || collection->TasksFinished()) return;
    auto data = std::make_shared<TaskCollectionRewardInfoNotificationData>();
    data->Title = Loca::Get("task_collection_reward_title", {{"set", collection->Title()}});
    data->Collection = collection;
    data->ShowInForeignPark = true;
    bus->Publish(Popup<TaskCollectionRewardInfoNotification>(this, data, NoButtons));
}

// --- The animals of one

void TaskCollectionsWindow::ToggleFilterList() { filterList->SetActive(!filterList->Active()); }

void TaskCollectionsWindow::OnFilterSelected(SceneObject& control) {
    if (const TaskCollectionFilter* filter = filters.ItemOf(control)) SelectFilter(*filter);
}

void TaskCollectionsWindow::SelectFilter(const TaskCollectionFilter& filter) {
    filterList->SetActive(false);
    selectedFilter = filter;
    filterIcon->SetSpriteName(filter.SpriteName);
    // Without this, RefreshEntries would ask for the page that was open under the former filter.
    entries.UpdateData({});
    RefreshEntries();
}

void TaskCollectionsWindow::RefreshEntries() {
    const TaskCollectionPointer collection = Selected();
    if (!collection) return;
    const std::vector<TaskCollectionEntryPointer> listed = selectedFilter.FilterEntries(collection->Entries);
    // The open page is passed on, so a message that arrives meanwhile doesn't throw the player
    // back to the beginning.
    entries.UpdateData(listed, entries.CurrentPageIndex());
    emptyState->SetShown(listed.empty());
    // The progress is given only the filtered entries, whereas the stamp and the way to the reward
    // go by the whole collection. The two can therefore differ while a filter is chosen.
    ShowGathered(*progress, listed);
    finishedStamp->SetShown(collection->TasksFinished());
    wayToReward->SetShown(!collection->TasksFinished());
    if (collection->TasksFinished()) RemoteImage::Show(*finishedStamp, PictureOf(selectedCollection, "_stamp"));
}

void TaskCollectionsWindow::OnEntrySelected(SceneObject& control) {
    const TaskCollectionEntryPointer* entry = entries.ItemOf(control);
    // Entries that are done or have no tasks open nothing. The check for empty tasks also guards
    // front() below.
    if (!entry || (*entry)->Tasks.empty() || (*entry)->TasksFulfilled()) return;
    const CardPointer& card = (*entry)->Tasks.front()->Card;
    auto data = std::make_shared<TaskCollectionEntryNotificationData>();
    data->Title = card ? card->Translation() : "";
    data->Tasks = (*entry)->Tasks;
    data->ShowInForeignPark = true;
    bus->Publish(Popup<TaskCollectionEntryNotification>(this, data, NoButtons));
}

}  // namespace Verantis::Pavilo
