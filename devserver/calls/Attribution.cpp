#include "devserver/Calls.h"
#include "engine/data/Hash.h"
#include "engine/device/Http.h"

// Who has installed the game, and how far they get: what the platform's service for this would learn.
namespace DevServer {

namespace {

// config_dev.xml and config_fake.xml have it, too.
constexpr const char* AttributionSecret = "trialnoinstalls";

std::string Receive(World& world, const Calls::Form& form) {
    Calls::Form event = form;
    event.erase("signature");
    const std::string text = Engine::BuildQuery({event.begin(), event.end()});
    if (!form.contains("signature") || Engine::Hex(Engine::Sha256(AttributionSecret + text)) != form.at("signature")) {
        return "The event is not signed.";
    }
    List(world.GetShared("attribution").Change(), "events").push_back(boost::json::value_from(event));
    return "OK";
}

std::string Tell(World& world, const Calls::Form& /*form*/) {
    std::string lines;
    for (const Json& event : List(world.GetShared("attribution").Change(), "events")) {
        lines += boost::json::serialize(event) + "\n";
    }
    return lines;
}

}  // namespace

static const Answers knownAttribution([](Calls& calls) {
    calls.AddForm("/attribution/event", Receive);
    calls.AddForm("/attribution/events", Tell);
});

}  // namespace DevServer
