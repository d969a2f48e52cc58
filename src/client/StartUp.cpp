/*
 * Takes the client from a cold start to a logged-in player as a chain of asynchronous steps. Begin
 * starts the chain; then each service answer, bus message or popup callback checks the current
 * step, does its work and moves on. Only the preloads are polled, through Update. The step filters
 * out answers that come out of turn, and the attempt number does the same for popups and downloads
 * left over from an earlier start. A fault in the content or in making the managers is published
 * as a message that ends the game.
 */
#include "client/StartUp.h"

#include <algorithm>
#include <limits>

#include "backend/IUserManager.h"
#include "backend/UserMessages.h"
#include "backend/UserService.h"
#include "backend/UtilService.h"
#include "client/Bootstrap.h"
#include "client/StartData.h"
#include "core/DBCache.h"
#include "core/ILocalization.h"
#include "core/Initializer.h"
#include "core/Logger.h"
#include "core/ServiceLocator.h"
#include "core/ServiceManager.h"
#include "core/TerminateGameMessage.h"
#include "core/content/ManifestLoader.h"
#include "core/content/ResourceManager.h"
#include "engine/app/Application.h"
#include "engine/base/Log.h"
#include "engine/data/Text.h"
#include "engine/device/Http.h"
#include "services/consent/SDKAndroidDefaultPopup.h"
#include "ui/hud/LoadingScreenMessages.h"
#include "ui/popups/StartUpPopups.h"

namespace Verantis::Core {

namespace {
constexpr int64_t BytesPerKilobyte = 1024;
// The largest count that can become bytes without overflowing int64_t: 9223372036854775807 / 1024
// = 9007199254740991.
constexpr int64_t MostKilobytes = std::numeric_limits<int64_t>::max() / BytesPerKilobyte;
}  // namespace

StartUp::StartUp(Bootstrap& bootstrap)
    : bootstrap(bootstrap),
      bus(Need(bootstrap.Services().GetService<IMessageBus>())),
      user(Need(bootstrap.Services().GetService<UserService>())),
      util(Need(bootstrap.Services().GetService<UtilService>())),
      consent(Need(bootstrap.Services().GetService<Tessaly::SDKConsentManagementModule>())) {
    // Done once for the life of the object, not in Begin, so that a further start doesn't add the
    // same handlers again.
    ListenToAnswers();
}

void StartUp::ListenToAnswers() {
    util.getLastRecacheDate.OnComplete.Connect(this, &StartUp::ReadCacheDate);
    bus.Subscribe<GameVersionValidatedMessage>(this,
                                               [this](const auto& message) { JudgeVersion(message.VersionValid); });
    user.getAppSettings.OnComplete.Connect(this, [this](const auto& settings) {
        // Tested before the settings are stored, so an answer out of turn can't overwrite them.
        if (step != Step::AppSettings) return;
        bootstrap.AppSettings = settings;
        AskForConsent();
    });
    user.getContentLocation.OnComplete.Connect(this, &StartUp::ReadContentLocation);
    util.getDownloadableAssetSize.OnComplete.Connect(this, &StartUp::ReadDownloadSize);
    user.getStartData.OnComplete.Connect(this, [this](const Json& answers) {
        // The step is tested once for the whole answer. CreateManagers turns it to Running in the
        // middle of the distribution, so a test for each part would drop those after the level
        // information.
        if (step == Step::Login) DistributeStartData(answers);
    });
    // Comes from within the distribution: the managers are made while the rest of it waits for them.
    bus.Subscribe<UserMessage>(this, &StartUp::CreateManagers);
}

void StartUp::Begin() {
    // Callbacks that captured the old number now return early, even if this start has reached the
    // same step as theirs.
    ++attempt;
    step = Step::CacheDate;
    DBCache::Instance().BeginStart();
    util.getLastRecacheDate();
}

void StartUp::ReadCacheDate(const std::string& date) {
    if (step != Step::CacheDate) return;
    // A date that is no whole number becomes key 0 and doesn't stop the start.
    DBCache::Instance().CacheVersionKey = static_cast<int>(ParseWhole(date).value_or(0));
    LoadTexts();
}

// The text loader has the version checked when it is done.
void StartUp::LoadTexts() {
    // Here and in the later steps the step changes before the call: if the answer came during the
    // call, its handler would still see the old step and drop it.
    step = Step::Texts;
    Service<ILocalization>()->LoadLoca(bootstrap.Chosen.Language);
}

void StartUp::JudgeVersion(bool valid) {
    if (step != Step::Texts) return;
    // Only a release build is stopped by a rejected version. Idle matches no handler, so nothing
    // goes on until Begin is called again.
    if (!valid && !Application::Current().Device.DebugBuild) {
        step = Step::Idle;
        return ShowInvalidGameVersion(bus, this);
    }
    if (!valid) Logger::Log("Wrong Game Version: " + Bootstrap::GameVersion(), LogLevel::Warning);
    step = Step::AppSettings;
    user.getAppSettings();
}

// Whatever might track the player is made after the login, and asks whether it may.
void StartUp::AskForConsent() {
    if (bootstrap.Chosen.NobodyIsThere || !consent.AndroidPopupNeedsToBeDisplayed()) return FindContent();
    step = Step::Consent;
    bus.Publish(ShowLoadingProgressMessage(this, false));
    // The step alone is not enough for the test: a second start may be waiting at the same
    // question, and the answer to the first popup must not count for it.
    bus.Publish(Pavilo::AskForConsent(this, {}, [this, asked = attempt] {
        if (step != Step::Consent || asked != attempt) return;
        bus.Publish(ShowLoadingProgressMessage(this, true));
        FindContent();
    }));
}

void StartUp::FindContent() {
    step = Step::ContentLocation;
    user.getContentLocation(Bootstrap::GameVersion());
}

void StartUp::ReadContentLocation(const Json& location) {
    if (step != Step::ContentLocation) return;
    contentUrl = location["url"].Text();
    if (contentUrl.empty()) return Fail("the back end names no content server");
    // Joins both values, so a new address or a new cache key alone already makes a different
    // version.
    const std::string version = contentUrl + " | " + location["cachekey"].Text();
    DBCache::Instance().AssetBundleCacheVersionKey = version;
    // The exchange stands first so that the permission is used up in any case; behind the
    // comparison it could be skipped and would last into a later start.
    const bool allowed = std::exchange(downloadAllowed, false) || version == allowedContent;
    if (UseCachedManifest()) return;
    if (allowed) return LoadManifest();
    step = Step::DownloadSize;
    util.getDownloadableAssetSize(Bootstrap::GameVersion());
}

void StartUp::ReadDownloadSize(const std::string& text) {
    if (step != Step::DownloadSize) return;
    const auto kilobytes = ParseWhole(text);
    if (!kilobytes) return Fail("the size of the content is no number: " + text);
    // With less than one kilobyte to load, or nobody there to answer, the question is left out.
    if (*kilobytes < 1 || bootstrap.Chosen.NobodyIsThere) return LoadManifest();
    // Limited before the multiplication, which could overflow otherwise. 2048 kilobytes become
    // 2097152 bytes.
    AskForDownload(std::min(*kilobytes, MostKilobytes) * BytesPerKilobyte);
}

void StartUp::AskForDownload(long long bytes) {
    step = Step::DownloadQuestion;
    bus.Publish(ShowLoadingProgressMessage(this, false));
    ShowDownloadQuestion(bus, this, bytes, [this, asked = attempt] {
        if (step != Step::DownloadQuestion || asked != attempt) return;
        bus.Publish(ShowLoadingProgressMessage(this, true));
        LoadManifest();
    });
}

// Needs the contentUrl that ReadContentLocation has just set. A manifest that is missing or
// unreadable is removed from the cache, and the caller goes on to the download.
bool StartUp::UseCachedManifest() {
    DBCache& cache = DBCache::Instance();
    if (!cache.CheckAssetBundleVersion()) return false;
    const auto manifest = cache.FetchFile(DBCache::Table::Assets, DBCache::Content::Text, ManifestUrl());
    if (manifest && UseManifest(*manifest)) return true;
    cache.RemoveFile(DBCache::Table::Assets, ManifestUrl());
    return false;
}

void StartUp::LoadManifest() {
    step = Step::Manifest;
    // Noted when the download begins, not when it ends, so a restart after a broken download
    // doesn't ask again about the same version.
    allowedContent = DBCache::Instance().AssetBundleCacheVersionKey;
    bootstrap.StartCoroutine(DownloadManifest());
}

Task StartUp::DownloadManifest() {
    // Both are copied before the wait, since a new start may have changed attempt and contentUrl
    // by the time the answer comes.
    const int mine = attempt;
    const std::string url = ManifestUrl();
    const auto request = Application::Current().GetHttp().Send({.Url = url});
    co_await Answered(request);
    if (mine != attempt || step != Step::Manifest) co_return;
    if (request->Failed()) co_return Fail(request->Error());
    if (!UseManifest(request->Text())) co_return Fail("the manifest of the content can't be read");
    // Stored only after it has been read successfully, so a broken answer doesn't get into the
    // cache.
    DBCache::Instance().InsertFile(DBCache::Table::Assets, DBCache::Content::Text, request->Text(), url);
}

bool StartUp::UseManifest(const std::string& text) {
    try {
        // A cached manifest may have failed halfway before the downloaded one is read; its
        // preloads must not mix with the new ones.
        Service<IResourceManager>()->ForgetPreloads();
        Service<IManifestLoader>()->LoadManifest(text);
    } catch (const std::exception& error) {
        Logger::Log(std::string("[Manifest]") + error.what(), LogLevel::Warning);
        return false;
    }
    step = Step::Preloads;
    return true;
}

void StartUp::Update() {
    // LogIn leaves this step, so the login is sent once and not in each frame.
    if (step == Step::Preloads && Service<IResourceManager>()->IsPreloadDone()) LogIn();
}

void StartUp::LogIn() {
    step = Step::Login;
    Service<IUserManager>()->Login(bootstrap.Chosen.DeviceId, bootstrap.Chosen.Language);
}

void StartUp::CreateManagers() {
    if (step != Step::Login) return;
    // Set before the work, so another UserMessage that arrives while the managers are being made
    // doesn't make them twice.
    step = Step::Running;
    try {
        bootstrap.CreateManagers();
        Service<IInitializer>()->InitializeAll();
    } catch (...) {
        LogException("StartUp.CreateManagers");
        bus.Publish(TerminateGameMessage(this, TerminateError::UncaughtException, {DescribeException()}));
    }
}

// Leaves the step alone; Termination calls GiveUp when it accepts the message.
void StartUp::Fail(const std::string& problem) {
    bus.Publish(TerminateGameMessage(this, TerminateError::CriticalCommunicationFault, {problem}));
}

}  // namespace Verantis::Core
