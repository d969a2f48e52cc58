/*
 * Sends attribution events as signed forms to an address from the configuration. Send collects the
 * fields, signs and posts them, and a task then waits for the answer and tells the callback. This
 * needs a session from Start; Stop drops it together with the tasks that still wait.
 */
#include "services/attribution/TrialAttribution.h"

#include <map>

#include "core/IConfig.h"
#include "core/ServiceManager.h"
#include "engine/app/Application.h"
#include "engine/data/Hash.h"
#include "engine/data/Text.h"

namespace Verantis::Pavilo {

static const Offer<InstallAttribution, TrialAttribution> offerTrialAttribution;

namespace {

// Both are taken by value, so the request and the callback live on in the coroutine until the
// answer has come.
Task Tell(std::shared_ptr<HttpRequest> request, std::function<void(const std::string&)> done) {
    co_await Answered(request);
    const bool taken = !request->Failed() && request->Text() == "OK";
    done(taken ? "" : request->Failed() ? request->Error() : request->Text());
}

}  // namespace

void TrialAttribution::Stop() {
    session.reset();
    Application::Current().Tasks.StopAll(this);
}

// The secret stays here: it only signs what is sent.
void TrialAttribution::Send(const AttributionEvent& event, std::function<void(const std::string&)> done) {
    const std::string address = Service<IConfig>()->GetValue("attribution/address");
    // Here the callback runs before Send returns, so callers must have everything ready that it
    // uses.
    if (!session || address.empty()) return done("There is no service for attribution.");
    std::map<std::string, std::string> fields{{"app", session->AppToken},
                                              {"event", event.Token},
                                              {"environment", session->Sandbox ? "sandbox" : "production"}};
    // The event's parameters come second and replace those of the session with the same name. A
    // "value" goes out as "parameter_value".
    for (const auto& parameters : {session->Parameters, event.Parameters}) {
        for (const auto& [name, value] : parameters) fields["parameter_" + name] = value;
    }
    if (!event.TransactionId.empty()) {
        fields["transaction"] = event.TransactionId;
        fields["revenue"] = NumberText(event.Revenue, 2) + " " + event.Currency;
    }
    // The map sorts the fields by name, so the signed text doesn't depend on the order in which
    // they were set. The signature is added afterwards and doesn't cover itself.
    const std::string text = BuildQuery({fields.begin(), fields.end()});
    fields["signature"] = Hex(Sha256(session->AppSecret + text));
    const auto request = Application::Current().GetHttp().SendForm(address, {fields.begin(), fields.end()});
    Application::Current().Tasks.Start(this, Tell(request, std::move(done)), "TrialAttribution");
}

}  // namespace Verantis::Pavilo
