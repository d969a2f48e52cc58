#pragma once

#include <memory>
#include <string>

#include "backend/Price.h"

namespace Verantis::Pavilo {

class IPaymentRequest;

// Prices with a name of their own, as the back end sets them.
namespace BuyOption {
inline constexpr const char* Exchange = "exchange";
inline constexpr const char* FinishBuildingFee = "finish_building_fee";
inline constexpr const char* RechargeEnclosureObjectFee = "recharge_enclosure_object_fee";
inline constexpr const char* CompleteFriendJobs = "complete_friend_jobs";
inline constexpr const char* CompleteAllFriendJobs = "complete_all_friend_jobs";
inline constexpr const char* CreateGuild = "create_guild";
inline constexpr const char* CreateGuildPremium = "create_guild_premium";
inline constexpr const char* ResetBreedingTask = "reset_breeding_task";
inline constexpr const char* ChangeBreedingTaskRewardEasy = "change_breeding_task_reward_easy";
inline constexpr const char* ChangeBreedingTaskRewardMedium = "change_breeding_task_reward_medium";
inline constexpr const char* ChangeBreedingTaskRewardHard = "change_breeding_task_reward_hard";
}  // namespace BuyOption

// Everything that the player buys in the game for coins and diamonds goes through it:
//
//     payments->ExecuteRequest(std::make_shared<BuyCardRequest>(card, 3));
class IPaymentManager {
public:
    virtual ~IPaymentManager() = default;
    virtual bool HasBuyOption(const std::string& identifier) const = 0;
    virtual const VOPrice& GetBuyOption(const std::string& identifier) const = 0;  // Throws for an unknown one.
    virtual void ExecuteRequest(const std::shared_ptr<IPaymentRequest>& request) = 0;
};

// For what nobody needs twice: once the player has agreed, it isn't sold again before the back end has answered.
class SinglePurchase {
public:
    bool IsUnderWay() const;
    void Execute(const std::shared_ptr<IPaymentRequest>& next);

private:
    std::shared_ptr<IPaymentRequest> request;
};

}  // namespace Verantis::Pavilo
