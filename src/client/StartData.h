#pragma once

#include "core/Namespace.h"
#include "engine/data/Json.h"

namespace Verantis::Core {

// After the login one answer brings what the managers would ask for one by one. Each part primes the call that usually
// fetches it, in this order: the level information brings the managers to life, and they hear what comes after it.
struct StartDataPart {
    const char* Member;
    const char* Source;  // The call that it answers.
    const char* Method;
};

inline constexpr StartDataPart StartDataParts[] = {
    {"Achievements_getAchievements", "Achievements", "getAchievements"},
    {"User_getAccountSettings", "user", "getAccountSettings"},
    {"User_getAnimalActions", "user", "getAnimalActions"},
    {"User_getBalance", "user", "getBalance"},
    {"Booster_getBoosterCount", "Booster", "getBoosterCount"},
    {"Payment_getBuyOptions", "Payment", "getBuyOptions"},
    {"Trade_getCardParts", "trade", "getCardParts"},
    {"Park_getCompleteParkOfUser", "park", "getCompleteParkOfUser"},
    {"Bargain_getCurrentBargain", "bargain", "getCurrentBargain"},
    {"Employees_getEmployees", "employees", "getEmployees"},
    {"Employees_getEmployeeSlots", "employees", "getEmployeeSlots"},
    {"Park_getForeignParkState", "park", "getForeignParkState"},
    {"User_getLevelInfo", "user", "getLevelInfo"},  // Here the managers come to life.
    {"Shop_getLibraryCards", "Shop", "getLibraryCards"},
    {"User_getNotifications", "user", "getNotifications"},
    {"Park_getParkSimulation", "park", "getParkSimulation"},
    {"User_getPaymentOnceConfig", "user", "getPaymentOnceConfig"},
    {"SeasonalEvents_getSeasonalEvents", "seasonalEvents", "getSeasonalEvents"},
    {"User_getStatistics", "user", "getStatistics"},
    {"Tasks_getStoryTasksInfo", "tasks", "getStoryTasksInfo"},
    {"Tasks_getTasks", "Tasks", "getTasks"},
    {"User_getTutorialProgress", "User", "getTutorialProgress"},
    {"Shop_getUnlockCardPrice", "Shop", "getUnlockCardPrice"},
    {"Friends_getUnreadMessageCount", "friends", "getUnreadMessageCount"},
    {"Achievements_getUserAchievementsAndProgress", "Achievements", "getUserAchievementsAndProgress"},
    {"Tasks_UserTasksAndProgress", "Tasks", "getUserTasksAndProgress"},
};

// Each part is on its own: what one leads to keeps nobody from the others.
void DistributeStartData(const Json& startData);

}  // namespace Verantis::Core
