#pragma once

#include <string>

#include "core/Namespace.h"
#include "engine/base/Object.h"
#include "engine/base/Task.h"
#include "engine/data/Json.h"

namespace Tessaly {
class SDKConsentManagementModule;
}

namespace Verantis::Core {

class Bootstrap;
class IMessageBus;
class UserService;
class UtilService;

// The way from nothing to a player who is logged in. There is one step at a time, each begun by the answer to the one
// before. An answer that belongs to another step, or to a start that was given up, is ignored.
class StartUp : public Object {
public:
    enum class Step {
        Idle,       // Not begun, or given up.
        CacheDate,  // Which of the stored data are still valid?
        Texts,      // In the player's language; then the back end judges the client's version.
        AppSettings,
        Consent,  // The player says what may track them, once.
        ContentLocation,
        DownloadSize,
        DownloadQuestion,  // The player is asked before a large download.
        Manifest,
        Preloads,
        Login,
        Running,
    };

    explicit StartUp(Bootstrap& bootstrap);

    void Begin();
    void GiveUp() { step = Step::Idle; }
    void AllowDownload() { downloadAllowed = true; }  // The next start asks no question.
    void Update();                                    // Once per frame: sees whether the preloads are complete.
    Step CurrentStep() const { return step; }

private:
    void ListenToAnswers();
    void ReadCacheDate(const std::string& date);
    void LoadTexts();
    void JudgeVersion(bool valid);
    void AskForConsent();
    void FindContent();
    void ReadContentLocation(const Json& location);
    void ReadDownloadSize(const std::string& kilobytes);
    void AskForDownload(long long bytes);
    std::string ManifestUrl() const { return contentUrl + "manifest.xml"; }
    bool UseCachedManifest();
    void LoadManifest();
    Task DownloadManifest();
    bool UseManifest(const std::string& text);
    void LogIn();
    void CreateManagers();
    void Fail(const std::string& problem);

    Bootstrap& bootstrap;
    IMessageBus& bus;
    UserService& user;
    UtilService& util;
    Tessaly::SDKConsentManagementModule& consent;
    Step step = Step::Idle;
    int attempt = 0;  // What an earlier one has left running notices by it.
    std::string contentUrl;
    bool downloadAllowed = false;
    std::string allowedContent;  // This version needs no second question.
};

}  // namespace Verantis::Core
