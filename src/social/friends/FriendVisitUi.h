#pragma once

#include "social/friends/IFriendsManager.h"
#include "ui/ViewModelBehavior.h"

namespace Engine {
class Label;
}

namespace Verantis::Pavilo {

// What stands over a friend's park: whose it is, what there is to do, and the way home.
class FriendVisitUi : public ViewModelBehavior {
public:
    void Bind(Bindings& bind) override;
    void OnFrame(float gameSeconds) override;

protected:
    void Init() override;

private:
    void Follow(bool isOwnPark);
    void GoOn(double earliest);  // Seconds from now.
    Task GoOnAtRest(double earliest);
    void Leave();
    void FocusPin();
    void CompleteAllJobs();
    void OpenGiftShop();
    void OfferFriendship();
    void Invite();

    Ref<SceneObject> friendParkUi;
    Ref<Label> friendsZooLabel;
    Ref<Label> progress;
    Ref<SceneObject> focusButton, search;
    Ref<SceneObject> help;
    Ref<CurrencyLabel> priceOfHelp;
    Ref<SceneObject> giftshopButton, inviteButton;
    Ref<IFriendsUiSubject> subject;
    bool isHelpSold = false;
};

}  // namespace Verantis::Pavilo
