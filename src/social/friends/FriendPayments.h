/*
 * Declares two purchases that complete friends' jobs, one for a single friend and one for all.
 * Each request names in its template argument the response it expects, which adds a data block to
 * the common payment fields. The service holds the remote calls that the requests send.
 */
#pragma once

#include "backend/ILevel.h"
#include "store/PaymentRequest.h"

// The player pays, and the jobs in a friend's park are done. BuyOption names the prices.
namespace Verantis::Pavilo {

struct CompleteFriendJobsData {
    int XpPerJob = 0;
    // Null until it is filled, so test it before use.
    std::shared_ptr<ReceivedXp> GrantedXp;
    // The keys differ in style, xpPerJob beside granted_xp, and have to stay as the back end
    // spells them.
    void Fields(JsonFields& json) { json("xpPerJob", XpPerJob)("granted_xp", GrantedXp); }
};
struct CompleteFriendJobsResponse : PaymentResponse {
    CompleteFriendJobsData Data;
    void Fields(JsonFields& json);
};

struct CompleteAllFriendsData {
    int Stars = 0;
    std::shared_ptr<ReceivedXp> GrantedXp;
    void Fields(JsonFields& json) { json("stars", Stars)("granted_xp", GrantedXp); }
};
struct CompleteAllFriendJobsResponse : PaymentResponse {
    CompleteAllFriendsData Data;
    void Fields(JsonFields& json);
};

class FriendsPaymentService : public BaseService {
public:
    explicit FriendsPaymentService(IRemoteServices* remoting);
    ~FriendsPaymentService() override;

    // Members are built after the base class, so BaseService is ready when the call is given
    // *this.
    TsJsonCall<CompleteFriendJobsResponse(int userId)> completeFriendJobs{*this, "completeFriendJobs"};
    TsJsonCall<CompleteAllFriendJobsResponse()> completeAllFriendJobs{*this, "completeAllFriendJobs"};
};

// In the park of one friend.
class CompleteFriendJobsRequest : public BasePaymentRequest<CompleteFriendJobsResponse> {
public:
    CompleteFriendJobsRequest(int friendUserId, const VOPrice& price)
        : BasePaymentRequest({price}), FriendUserId(friendUserId) {}
    // Sent by PerformPurchase. Being const, it is still the same friend after the confirmation.
    const int FriendUserId;

protected:
    void OnValidatePriceSuccess() override;
    void PerformPurchase() override;
};

// In those of all friends, so many of which have any.
class CompleteAllFriendJobsRequest : public BasePaymentRequest<CompleteAllFriendJobsResponse> {
public:
    CompleteAllFriendJobsRequest(int friendCount, const VOPrice& price)
        : BasePaymentRequest({price}), friendCount(friendCount) {}

protected:
    void OnValidatePriceSuccess() override;
    void PerformPurchase() override;

private:
    // Used in the confirmation text alone; completeAllFriendJobs takes no arguments.
    const int friendCount;
};

}  // namespace Verantis::Pavilo
