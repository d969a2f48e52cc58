/*
 * Carries out the two purchases that finish friends' jobs. Each request first shows a confirmation
 * popup from OnValidatePriceSuccess, which sends nothing; PerformPurchase then makes the remote
 * call through FriendsPaymentService.
 */
#include "social/friends/FriendPayments.h"

#include "core/ILocalization.h"
#include "core/ServiceLocator.h"
#include "core/ServiceManager.h"
#include "ui/popups/NotificationIcons.h"

namespace Verantis::Pavilo {

static const Offer<FriendsPaymentService> offerFriendsPaymentService;

void CompleteFriendJobsResponse::Fields(JsonFields& json) {
    // Called by name so that the common payment fields are handled too; without it only data would
    // be.
    PaymentResponse::Fields(json);
    json("data", Data);
}
void CompleteAllFriendJobsResponse::Fields(JsonFields& json) {
    PaymentResponse::Fields(json);
    json("data", Data);
}

FriendsPaymentService::FriendsPaymentService(IRemoteServices* remoting) : BaseService(remoting, "Payment") {}
FriendsPaymentService::~FriendsPaymentService() = default;

void CompleteFriendJobsRequest::OnValidatePriceSuccess() {
    ShowConfirmationPopup({
        .Title = Loca::Get("purchase_complete_friend_jobs_title"),
        .Content = Loca::Get("purchase_complete_friend_jobs_content"),
        .Icon = NotificationIcons::FullStar,
    });
}

void CompleteFriendJobsRequest::PerformPurchase() {
    // The id is the call's one argument, and its type must match the signature declared for
    // completeFriendJobs.
    Send(Service<FriendsPaymentService>()->completeFriendJobs, FriendUserId);
}

void CompleteAllFriendJobsRequest::OnValidatePriceSuccess() {
    ShowConfirmationPopup({
        .Title = Loca::Get("purchase_complete_all_friend_jobs_title"),
        .Content = Loca::Get("purchase_complete_all_friend_jobs_content", {{"count", friendCount}}),
        .Icon = NotificationIcons::HalfStar,
    });
}

void CompleteAllFriendJobsRequest::PerformPurchase() { Send(Service<FriendsPaymentService>()->completeAllFriendJobs); }

}  // namespace Verantis::Pavilo
