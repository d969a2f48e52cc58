#pragma once

#include <vector>

#include "social/friends/FriendRecords.h"
#include "ui/ViewModelBehavior.h"
#include "ui/parts/TickList.h"

namespace Verantis::Pavilo {

struct BuddiesChangedMessage;

// A friend who may get the letter.
class MassMailFriendViewModel : public ViewModelBehavior {
public:
    Ref<Toggle> Tick;

    void SetData(const Buddy& buddy);
    void Bind(Bindings& bind) override;

private:
    Ref<Label> name;
};

// Chooses the friends who all get one letter. It lies over the writer.
class FriendsMassMail : public ViewModelBehavior {
public:
    Event<const std::vector<Buddy>&> Confirmed;

    void Bind(Bindings& bind) override;

protected:
    void Init() override;

private:
    void Fill(const BuddiesChangedMessage& message);
    void ShowProgress();
    void OnSelectionChanged(SceneObject& control);
    void OnConfirmClicked();
    void CloseClicked() { Host().SetActive(false); }

    size_t maxMultiRecipients = 0;
    TickList<ListProvider<MassMailFriendViewModel, Buddy>> friends;
    Ref<SceneObject> nobody;
    Ref<Label> selectionProgress;
};

}  // namespace Verantis::Pavilo
