#pragma once

#include "social/friends/FriendRecords.h"
#include "ui/ViewModelBehavior.h"
#include "ui/parts/SwipeList.h"

namespace Verantis::Pavilo {

// One star of the row: empty, full or a part of it. A new one flies in.
class FriendStarViewModel : public ViewModelBehavior {
public:
    void SetStarValue(float value);
    void Bind(Bindings& bind) override;

private:
    void Celebrate();

    Ref<Image> sprite;
    bool shown = false;  // Before: what the player has had all along is no news.
};

// The stars that the player has earned by helping friends.
class FriendStars : public ViewModelBehavior {
public:
    int MaxStars = 9;
    void Refresh(float value);
    void Bind(Bindings& bind) override;

protected:
    void OnAwake() override;

private:
    Ref<Container> starGroup;
    Template starPrefab;
    std::vector<Ref<FriendStarViewModel>> stars;
};

// A day in a friend's park.
class FriendStarLogEntryViewModel : public ViewModelBehavior {
public:
    void SetData(const VOFriendStarLogEntry& entry);
    void Bind(Bindings& bind) override;

private:
    Ref<Label> date;
    Ref<Image> star;
};

// When a friend was helped, and when by the player: the last weeks, day by day.
class FriendStarLog : public ViewModelBehavior {
public:
    int MaximumStarLogEntries = 42;
    void SetFriend(const FriendPointer& value);
    void Bind(Bindings& bind) override;

protected:
    void Init() override;

private:
    void Show(std::vector<VOFriendStarLogEntry> log);

    Ref<Image> avatar;
    Ref<Label> friendName, friendLevel;
    SwipeListContentProvider<FriendStarLogEntryViewModel, VOFriendStarLogEntry> entries;
};

}  // namespace Verantis::Pavilo
