#pragma once

#include "social/friends/IgnoreRecords.h"
#include "ui/ViewModelBehavior.h"
#include "ui/parts/RemotePager.h"

namespace Verantis::Pavilo {

class IgnoreManager;

class IgnoredUserViewModel : public ViewModelBehavior {
public:
    void SetData(const VOFriend& user);
    void Bind(Bindings& bind) override;

private:
    Ref<Label> name, created;
};

// The players whom one doesn't want to hear of: the second tab of the friends window.
class FriendIgnoreListView : public ViewModelBehavior {
public:
    void Bind(Bindings& bind) override;

protected:
    void OnAwake() override;
    void Init() override;

private:
    void Ask(int newOffset);
    void Reload() { Ask(offset); }
    void Show(const GetIgnoredUsersResult& page);
    void OnNameChanged();
    void OnBlockUser();
    void OnRemoveClicked(SceneObject& control);

    static constexpr int EntriesPerPage = 8;
    Service<IgnoreManager> manager;
    int offset = 0;  // Of the page on the screen.
    RemotePager pager{EntriesPerPage};
    ListProvider<IgnoredUserViewModel, VOFriend> users;
    Ref<SceneObject> nobody;
    Ref<TextInput> blockInput;
    Ref<Button> blockButton;
};

}  // namespace Verantis::Pavilo
