/*
 * Turns a request to end the game into an orderly stop: it gives up the start, waits a moment,
 * ends the game, explains itself in a popup and starts again when that closes. The state goes from
 * Running through Ending to PopupShown and back, and Update runs the countdown. Requests come over
 * the message bus, on phones also from this class itself when it hears an error in the log. The
 * popup's texts are worked out from the error stored last.
 */
#include "client/Termination.h"

#include <map>

#include "backend/ErrorLogger.h"
#include "client/Bootstrap.h"
#include "client/StartUp.h"
#include "core/ILocalization.h"
#include "core/Initializer.h"
#include "core/Logger.h"
#include "core/ServiceLocator.h"
#include "core/ServiceManager.h"
#include "engine/app/Application.h"
#include "engine/data/Settings.h"
#include "ui/popups/StartUpPopups.h"

namespace Verantis::Core {

namespace {

constexpr float SecondsToThePopup = 0.5F;

bool DebugBuild() { return Application::Current().Device.DebugBuild; }

}  // namespace

Termination::Termination(Bootstrap& bootstrap)
    : bootstrap(bootstrap), bus(Need(bootstrap.Services().GetService<IMessageBus>())) {
    bus.Subscribe<TerminateGameMessage>(this, &Termination::Request);
    Logged().Connect(this,
                     [this](auto logType, const auto& text, const auto& stack) { ReadLog(logType, text, stack); });
}

// A later request before the popup takes the place of the earlier one, but not of the back end's own reason: what fails
// after that is its consequence.
void Termination::Request(const TerminateGameMessage& message) {
    // Comes before the checks, so even a request that is then ignored has the settings saved.
    Application::Current().GetSettings().TrySave();
    const auto isReason = [](const WebError& given) { return given.fromServer || given.code != 0; };
    // After an error from the server, a plain failure with code 0 is ignored, while a second error
    // from the server still replaces the first.
    const bool isConsequence = state == State::Ending && isReason(error) && !isReason(message.Error);
    if (state == State::PopupShown || isConsequence) return;
    state = State::Ending;
    type = message.ErrorType;
    error = message.Error;
    // Starts afresh with each accepted request, so the popup comes half a second after the last of
    // them.
    countdown = SecondsToThePopup;
    // Answers still on their way now find the step Idle, so a half-finished start can't go on
    // behind the popup.
    bootstrap.Starting().GiveUp();
}

void Termination::Update(float gameSeconds) {
    if (state != State::Ending) return;
    countdown -= gameSeconds;
    if (countdown <= 0) ShowPopup();
}

void Termination::ShowPopup() {
    Logger::Log("Deinitialize");
    // Set before EndGame, so that a failure while the game is being taken down is turned away by
    // Request and opens no second popup.
    state = State::PopupShown;
    bootstrap.EndGame();
    ShowTerminationPopup(bus, this, Title(), Content(), error.code > WebError::LastOrdinaryCode, [this] {
        // Must come before StartAgain, or Request would ignore errors of the new start. The old
        // error can stay, as it is compared only while Ending.
        state = State::Running;
        bootstrap.StartAgain();
    });
}

std::string Termination::Title() const {
    if (error.code > WebError::LastOrdinaryCode) return "";
    if (ServerSays() || type == TerminateError::UncaughtException) return Loca::GetOr("general_error", "Error");
    return Loca::GetOr("communication_error", "Connection Error");
}

std::string Termination::Content() const {
    if (error.code > WebError::LastOrdinaryCode) return error.message;
    // The raw message is added only in debug builds, and not when the server speaks, since Reason
    // contains it already.
    const bool tellsMore =
        DebugBuild() && !ServerSays() && error.code < WebError::LastOrdinaryCode && !error.message.empty();
    return tellsMore ? Reason() + "\n\n" + error.message : Reason();
}

// Goes from the most specific to the most general. An account problem wins even if the server sent
// a message of its own.
std::string Termination::Reason() const {
    if (const char* problem = AccountProblem()) return Loca::Get(problem);
    if (ServerSays()) return Loca::GetOr("error_main_global_error_text", "Error") + ":\n" + error.message;
    if (type != TerminateError::UncaughtException) {
        return Loca::GetOr("error_communication_timeout",
                           "Connection timeout.\nPlease check your internet connection.");
    }
    if (!Loca::Has("error_main_global_error_text")) return "Restart failed.\n\nPlease try again.";
    return Loca::Get("popup_error_attempting_restart_failed") + "\n\n" + Loca::Get("error_main_global_error_text");
}

// The key of its text; null when the account is fine, or before there are texts.
const char* Termination::AccountProblem() const {
    static const std::map<int, const char*> texts{{-7, "account_error_banned_text"},
                                                  {-6, "account_error_identity_text"},
                                                  {-3, "name_or_passwort_error_text"},
                                                  {-2, "error_no_longer_logged_in"},
                                                  {-1, "error_duplicate_login"}};
    const auto known = texts.find(error.code);
    // With code -7 from the server but no text loaded this is null, so ServerSays holds and the
    // server's message is shown.
    return known != texts.end() && Loca::Has(known->second) ? known->second : nullptr;
}

// On phones an error in the log ends the game. What goes wrong in here must not come back to here.
void Termination::ReadLog(LogType logType, const std::string& text, const std::string& stack) {
    const bool isError = logType == LogType::Error || logType == LogType::Exception;
    // The exchange stands behind the level test, so ordinary entries don't touch the flag. An
    // error logged from within finds it set and returns, leaving it to the outer call to clear.
    if (!isError || std::exchange(readingLog, true)) return;
    try {
        if (const Service<ErrorLogger> logger; logger) logger->LogError(logType, text, text + " " + stack + "\n\n");
        if (Application::Current().Device.Kind == DeviceKind::Phone) {
            bus.Publish(TerminateGameMessage(this, TerminateError::UncaughtException, {text}));
        }
    } catch (...) {
        Logger::Log(DescribeException(), LogLevel::Warning);
    }
    readingLog = false;
}

}  // namespace Verantis::Core
