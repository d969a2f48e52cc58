/*
 * Runs the screen around a visit to a friend's park. A ParkSwitchedMessage sets or clears subject,
 * the visit that everything else works on, and a null subject means that the player is not
 * visiting. Labels and buttons about the jobs are refreshed every frame from the subject's counts,
 * while the invite and gift buttons change on events. After the loading screen and after each
 * finished job a delayed task lets the visit go on by itself.
 */
#include "social/friends/FriendVisitUi.h"

#include "cards/ShopWindowAction.h"
#include "core/ILocalization.h"
#include "core/ParkSwitchedMessage.h"
#include "core/ServiceLocator.h"
#include "engine/app/Application.h"
#include "engine/draw/Text.h"
#include "engine/widgets/Input.h"
#include "engine/widgets/Label.h"
#include "social/friends/FriendPayments.h"
#include "social/friends/FriendsService.h"
#include "store/IPaymentManager.h"
#include "ui/hud/LoadingScreenMessages.h"
#include "ui/parts/CurrencyLabel.h"

namespace Verantis::Pavilo {

class GiftShopWindow;

static const Views<FriendVisitUi> knownFriendVisitUi;

void FriendVisitUi::Bind(Bindings& bind) {
    bind("FriendParkUi", friendParkUi)("FriendsZooLabel", friendsZooLabel)("Progress", progress);
    bind("FocusButton", focusButton)("Search", search)("GiftshopButton", giftshopButton);
    bind("InviteButton", inviteButton)("Invite", &FriendVisitUi::Invite);
    bind("Help", help)("PriceOfHelp", priceOfHelp);
    bind("Leave", &FriendVisitUi::Leave)("FocusPin", &FriendVisitUi::FocusPin);
    bind("CompleteAllJobs", &FriendVisitUi::CompleteAllJobs)("OpenGiftShop", &FriendVisitUi::OpenGiftShop);
}

void FriendVisitUi::Init() {
    Listen<ParkSwitchedMessage>([this](const ParkSwitchedMessage& message) { Follow(message.IsOwn); });
    constexpr double UntilCloudsHaveParted = 3;
    Listen<HideLoadingScreenMessage>([this] { GoOn(UntilCloudsHaveParted); });
    const Service<FriendsService> service;
    if (!service) return;  // A screen without a game.
    // Invite hides its button before it asks; an error from either request brings it back,
    // provided the park's owner still has no friendship.
    Listen(service->validateInvite.OnError, &FriendVisitUi::OfferFriendship);
    Listen(service->createInviteByUsername.OnError, &FriendVisitUi::OfferFriendship);
}

void FriendVisitUi::Follow(bool isOwnPark) {
    const Service<IFriendsManager> friends;
    subject = isOwnPark || !friends ? nullptr : friends->GetVisitingFriend();
    friendParkUi->SetActive(static_cast<bool>(subject));
    if (!subject) return;
    friendsZooLabel->SetText(Loca::Get("zoo_default_name", {{"username", WithoutMarkup(subject->Friend()->Name)}}));
    const Service<IPaymentManager> payments;
    // Remembered for the whole visit. It is also what keeps CompleteAllJobs from asking for a
    // price that does not exist.
    isHelpSold = payments->HasBuyOption(BuyOption::CompleteFriendJobs);
    if (isHelpSold) priceOfHelp->SetPrice(payments->GetBuyOption(BuyOption::CompleteFriendJobs));
    giftshopButton->SetActive(subject->Friend()->State == FriendState::Accepted);  // Others take no presents.
    OfferFriendship();
    subject->OnJobDone.Connect(this, [this](auto&) { GoOn(0); });
}

void FriendVisitUi::GoOn(double earliest) {
    // One wait at a time: a further job starts it afresh, so several quick ones do not make the
    // visit go on several times.
    StopTasks("go on");
    Start(GoOnAtRest(earliest), "go on");
}

// The view must not move away below the next tap.
Task FriendVisitUi::GoOnAtRest(double earliest) {
    constexpr double Rest = 1.2;
    co_await Seconds(earliest);
    // Counts from the last input, which may come during the wait: after a tap at 10.0 seconds it
    // goes on past 11.2, and another tap at 11.0 moves that to 12.2.
    co_await Until([] { return RealTime() > Need(Input::Current()).LastUse() + Rest; });
    // The player may have left while this was waiting, so subject is looked at again.
    if (subject) subject->GoOn();
}

void FriendVisitUi::OnFrame(float /*gameSeconds*/) {
    if (!subject) return;
    const int open = subject->TotalJobs() - subject->JobsDone();
    progress->SetText(open > 0 ? Loca::Get("friend_job_notification_tasks", {{"count", open}})
                               : Loca::Get("friend_visit_all_done"));
    focusButton->SetActive(subject->TotalJobs() > 0);
    search->SetActive(open > 0);
    // With 12 jobs and 3 done, 9 are open and help is offered. With 10 done it is not, though 2
    // are open, as JobsForStar has been reached.
    help->SetActive(isHelpSold && open > 1 && subject->JobsDone() < JobsForStar);  // Nobody needs it for a single one.
}

void FriendVisitUi::Leave() {
    // Cleared before GoBack, so that whatever this sets off, and the next frame, find no visit any
    // more.
    const Ref<IFriendsUiSubject> left = std::exchange(subject, nullptr);
    friendParkUi->SetActive(false);
    if (left) left->GoBack();
}

void FriendVisitUi::FocusPin() {
    if (subject) subject->FocusPin();
}

void FriendVisitUi::CompleteAllJobs() {
    const Service<IPaymentManager> payments;
    if (!subject || !isHelpSold) return;
    // The buy option is fetched again at the tap and not taken from the label.
    payments->ExecuteRequest(std::make_shared<CompleteFriendJobsRequest>(
        subject->Friend()->UserId, payments->GetBuyOption(BuyOption::CompleteFriendJobs)));
}

// To whoever is neither friend nor invited.
void FriendVisitUi::OfferFriendship() { inviteButton->SetActive(subject && subject->Friend()->Id == 0); }

void FriendVisitUi::Invite() {
    if (!subject) return;
    // Hidden before the request, not after it, or an error reported during the call would have its
    // button hidden again.
    inviteButton->SetActive(false);
    Service<IFriendsManager>()->ValidateInvite(subject->Friend()->Name);
}

void FriendVisitUi::OpenGiftShop() {
    if (!subject) return;
    const auto action = std::make_shared<ShopWindowAction>();
    action->Friend = {subject->Friend()->UserId, subject->Friend()->Name};
    bus->Publish(OpenWindow<GiftShopWindow>(this, action));
}

}  // namespace Verantis::Pavilo
