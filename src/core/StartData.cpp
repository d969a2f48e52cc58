/*
 * Hands the members of one JSON object with start data to the service calls they belong to.
 * DistributeStartData goes through the table Parts in its order, and each entry's function finds
 * its service and primes one call with the value.
 */
#include "core/StartData.h"

#include <array>

#include "backend/UserService.h"
#include "core/ServiceLocator.h"
#include "park/model/ParkService.h"

namespace Verantis::Core {

using Engine::Json;
using Pavilo::ParkService;

namespace {

struct Part {
    const char* key;
    void (*prime)(IServiceLocator& services, const Json& value);
};

// The call is a template argument, so each instance is a plain function that fits the pointer in
// Part. A service that the locator doesn't have is passed over, and its data with it.
template <auto Call, class Service>
void Prime(IServiceLocator& services, const Json& value) {
    if (auto* service = services.GetService<Service>()) (service->*Call).Prime(value);
}

// The key is the name in the data and may differ from the method's: "Park_getForeignParkState"
// primes getParkState.
constexpr std::array Parts{
    Part{"User_getAccountSettings", Prime<&UserService::getAccountSettings, UserService>},
    Part{"User_getAnimalActions", Prime<&UserService::getAnimalActions, UserService>},
    Part{"User_getBalance", Prime<&UserService::getBalance, UserService>},
    Part{"Park_getCompleteParkOfUser", Prime<&ParkService::getCompleteParkOfUser, ParkService>},
    Part{"Park_getForeignParkState", Prime<&ParkService::getParkState, ParkService>},
    Part{"User_getLevelInfo", Prime<&UserService::getLevelInfo, UserService>},
    Part{"User_getNotifications", Prime<&UserService::getNotifications, UserService>},
    Part{"Park_getParkSimulation", Prime<&ParkService::getParkSimulation, ParkService>},
    Part{"User_getPaymentOnceConfig", Prime<&UserService::getPaymentOnceConfig, UserService>},
    Part{"User_getStatistics", Prime<&UserService::getStatistics, UserService>},
};

}  // namespace

void DistributeStartData(IServiceLocator& services, const Json& startData) {
    for (const Part& part : Parts) part.prime(services, startData[part.key]);
}

}  // namespace Verantis::Core
