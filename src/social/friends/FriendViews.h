#pragma once

#include "social/friends/FriendRecords.h"
#include "ui/ViewModelBehavior.h"

namespace Verantis::Pavilo {

// A place in the list of friends.
class FriendViewModel : public ViewModelBehavior {
public:
    void SetData(const FriendPointer& value);  // Null: it is free.
    void SetSelected(bool value);
    void Bind(Bindings& bind) override;

private:
    Ref<SceneObject> empty, taken, deleted, removeButton, selectedFrame;
    std::vector<Ref<SceneObject>> accepted;  // What only friends have: a level and a star.
    Ref<Image> avatar, star;
    Ref<Label> name, level, invitedDate;
};

// Who a friend is, and what the player wants to remember about them.
class FriendDetails : public ViewModelBehavior {
public:
    const FriendPointer& Friend() const { return shown; }
    // Null: nobody. What the player is typing survives news of the same friend.
    void SetFriend(const FriendPointer& value);
    void Bind(Bindings& bind) override;

protected:
    void Init() override;

private:
    void Refresh();
    void OnNoteChanged();
    void OnSaveNote();

    FriendPointer shown;
    std::string savedNote;  // Last. Whatever else stands there is being typed.
    bool noteIsOnItsWay = false;
    Ref<Image> avatar;
    Ref<Label> title, level, size, rarity1Count, rarity2Count, rarity3Count, rarity4Count, rarityBabyCount;
    Ref<TextInput> note;
    Ref<Button> saveNoteButton, visitButton, giftButton;
};

// Shows while guilds have invited the player, and leads to their invitations.
class OpenInvitationsViewModel : public ViewModelBehavior {
public:
    void Bind(Bindings& bind) override;

protected:
    void Init() override;

private:
    void Show(size_t invitations);
    void OnClick();
    Ref<SceneObject> icon;
};

}  // namespace Verantis::Pavilo
