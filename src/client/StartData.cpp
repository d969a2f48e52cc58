#include "client/StartData.h"

#include "backend/JsonCall.h"
#include "engine/base/Log.h"

namespace Verantis::Core {

namespace {

struct Part {
    const char* member;
    const char* source;  // The call that it answers.
    const char* method;
};

constexpr Part Parts[] = {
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

}  // namespace

void DistributeStartData(const Json& startData) {
    for (const Part& part : Parts) {
        Guard(part.member, [&] { JsonCall::Prime(part.source, part.method, startData[part.member]); });
    }
}

}  // namespace Verantis::Core
