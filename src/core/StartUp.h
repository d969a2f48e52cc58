#pragma once

#include <map>
#include <string>

#include "engine/base/Object.h"
#include "engine/base/Task.h"
#include "engine/data/Json.h"

namespace Verantis::Core {

class Bootstrap;
class ServiceManager;

// The way from nothing to a player who is logged in. There is one step at a time, each begun by the answer to the one
// before; an answer that belongs to another step, or to a start that was given up, is ignored.
class StartUp : public Engine::Object {
public:
    enum class Step {
        Idle,             // Not begun, or given up because the game was ended.
        CacheDate,        // Which of the stored data are still valid.
        Texts,            // In the player's language; then the back end judges the client's version.
        AppSettings,
        ContentLocation,
        DownloadSize,
        DownloadQuestion, // The player is asked before a large download.
        Manifest,
        Preloads,
        Login,
        Running,
    };

    StartUp(Bootstrap& bootstrap, ServiceManager& services);

    void Begin();
    void GiveUp() { step = Step::Idle; }
    void Update();  // Once per frame: sees whether the preloads are complete.
    Step CurrentStep() const { return step; }

private:
    void ListenToAnswers();
    void LoadTexts();
    void VersionValidated(bool valid);
    void ReadAppSettings(const std::map<std::string, int>& settings);
    void ReadContentLocation(const std::string& url, const std::string& cacheKey);
    void ReadDownloadSize(const std::string& kilobytes);
    void AskForDownload(long long kilobytes);
    void LoadManifest();
    Engine::Task FetchManifest(std::string url, int start);
    void UseManifest(const std::string& text, const std::string& url, bool fromCache);
    void Fail(const std::string& problem);
    void LogIn();
    void CreateManagers();

    Bootstrap& bootstrap;
    ServiceManager& services;
    Step step = Step::Idle;
    int start = 0;  // Counts the starts: what an earlier one has begun ends by itself.
    bool cacheDateKnown = false;
    std::string contentUrl;
};

}  // namespace Verantis::Core
