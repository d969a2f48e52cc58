/*
 * Adds a console command that sends a name and a text through track, and writes the back end's
 * answer to the log.
 */
#include "ui/tools/DevLog.h"

#include "core/Logger.h"
#include "core/ServiceManager.h"
#include "engine/data/Text.h"
#include "ui/tools/TestConsole.h"

namespace Verantis::Core {

static const Offer<DevLog> offerDevLog;

DevLog::DevLog(IRemoteServices* remoting) : BaseService(remoting, "Time") {
    OnlyLogFailuresOf(track);
    track.OnComplete.Connect(this, [](const Json& answer) { Logger::Log("[DevLog]" + answer.Text()); });
    // The last instance made takes over the command, as its entry is replaced.
    TestConsole::Commands()["note"] = [self = Ref<DevLog>(this)](const TestConsole::Words& words) {
        self->LogEvent(words.at(1), Join({words.begin() + 2, words.end()}, " "));
    };
}
DevLog::~DevLog() = default;

}  // namespace Verantis::Core
