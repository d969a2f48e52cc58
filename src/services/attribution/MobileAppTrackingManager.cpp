/*
 * Runs the attribution service while the player allows it, reports the installation until that has
 * worked once, and sends single events. InitializeSelf reads the tokens first, because an empty
 * app token switches it all off, then listens for pauses and changes of consent, and calls
 * FollowConsent for the state at the start. FollowConsent ends a running Track before it stops the
 * service or begins a new one, and Track starts the service before it sends anything.
 */
#include "services/attribution/MobileAppTrackingManager.h"

#include "core/GamePausedMessage.h"
#include "core/IConfig.h"
#include "core/ModuleManager.h"
#include "core/ServiceManager.h"
#include "engine/app/Application.h"
#include "engine/data/Settings.h"

namespace Verantis::Pavilo {

static const Offer<IMobileAppTrackingManager, MobileAppTrackingManager> offerMobileAppTrackingManager;

namespace {

constexpr const char* InstallTracked = "tallyInstallTracked";
constexpr int MostRepeats = 4;
constexpr double SecondsToRepeat = 60;

}  // namespace

void MobileAppTrackingManager::ReadTokens() {
    const auto read = [](const std::string& name) { return Service<IConfig>()->GetValue("attribution/" + name); };
    appToken = read("app");
    appSecret = read("secret");
    installToken = read("install");
    tokens = {{Events::LevelUp, read("levelup")},
              {Events::Payment, read("payment")},
              {Events::TutorialDone, read("tutorial")}};
}

void MobileAppTrackingManager::InitializeSelf() {
    ReadTokens();
    Listen<GamePausedMessage>([this] { service->Pause(); });
    Listen<GameResumedMessage>([this] { service->Resume(); });
    Listen(consent->SDKConsentChangedAction, [this](Tessaly::SDKIdentifier software) {
        if (software == Tessaly::SDKIdentifier::Tally) FollowConsent();
    });
    FollowConsent();
}

void MobileAppTrackingManager::FollowConsent() {
    // Ended first, so that two loops never report the installation side by side when consent is
    // announced twice.
    tracking.Stop();
    if (!IsOn()) return service->Stop();
    tracking = Start(Track());
}

TextPairs MobileAppTrackingManager::Player() const {
    return {{"userID", std::to_string(users->User()->Id)}, {"gameID", std::to_string(Tessaly::ThisGame)}};
}

Task MobileAppTrackingManager::Track() {
    service->Start({appToken, appSecret, Application::Current().Device.DebugBuild, Player()});
    Settings& settings = Application::Current().GetSettings();
    while (!settings.Has(InstallTracked)) {
        // Shared with the callback, so an answer that comes after this task has been stopped still
        // has a place to go. No value means no answer yet, an empty text success, and any other
        // text is the problem.
        const auto problem = std::make_shared<std::optional<std::string>>();
        service->Send({installToken, Player()}, [problem](const std::string& text) { *problem = text; });
        co_await Until([problem] { return problem->has_value(); });
        if ((*problem)->empty()) {
            // This mark ends the loop and keeps later starts from reporting the installation
            // again.
            settings.SetWhole(InstallTracked, 1);
            settings.TrySave();
        } else if (++resendCount > MostRepeats) {
            co_return;
        } else {
            co_await RealSeconds(SecondsToRepeat);
        }
    }
}

void MobileAppTrackingManager::TrackEvent(Events event, const TrackedDetails& details) {
    if (!IsOn()) return;
    AttributionEvent sent{tokens[event], Player()};
    if (event == Events::LevelUp) sent.Parameters.emplace_back("value", std::to_string(details.NewLevel));
    if (event == Events::Payment) {
        // Prices come in millionths: 4990000 becomes 4.99.
        sent.Revenue = static_cast<double>(details.Paid.PriceMicros) / 1e6;
        sent.Currency = details.Paid.Currency;
        sent.TransactionId = details.Paid.Id;
    }
    // A failure is only logged; unlike the installation, the event isn't sent again.
    service->Send(sent, [this, event](const std::string& problem) {
        if (!problem.empty()) errors->LogError(LogType::Warning, "Tune Event Error: " + EnumName(event), problem);
    });
}

}  // namespace Verantis::Pavilo
