#include "devserver/calls/Statistics.h"

namespace DevServer {

void Count(Request& request, std::string_view statistic, double amount) {
    JsonObject& statistics = Object(request.State(), "statistics");
    statistics[statistic] = Number(statistics, statistic) + amount;
}

static const Answers known([](Calls& calls) {
    calls.Add("user", "getStatistics", [](Request& request) { return Object(request.State(), "statistics"); });
    calls.Add("user", "getStatistic", [](Request& request, const std::string&, const std::string& name) {
        const double value = Number(Object(request.State(), "statistics"), name);
        return JsonObject{{"taskType", ""}, {"field", name}, {"value", value}};
    });
    calls.Add("user", "getAnimalActions", [](Request& request) { return List(request.State(), "animal_actions"); });
});

}  // namespace DevServer
