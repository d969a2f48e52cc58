#include "services/crosspromotion/CrossPromotion2Module.h"

#include <algorithm>

#include "core/OsAndStoreHelper.h"
#include "core/ServiceManager.h"
#include "engine/app/Application.h"
#include "engine/base/Log.h"
#include "engine/data/DateTime.h"
#include "engine/data/Hash.h"
#include "engine/data/Settings.h"
#include "engine/data/Text.h"
#include "engine/device/Links.h"
#include "services/languages/LanguageHelper.h"

namespace Tessaly {

using namespace Engine;
using Verantis::Core::OsAndStoreHelper;

static const Verantis::Core::Offer<ICrossPromotion2Module, CrossPromotion2Module> offerCrossPromotion2Module;

namespace {

constexpr int MaxAppSeenCount = 5;  // An app is new until the page has listed it so often.
constexpr const char* SeenAppsKey = "CrosspromoNewApps";
constexpr const char* InstallationsKey = "CrosspromoInstalls";

TaskHandle StartFor(const Object* owner, Task task, const char* name) {
    return Application::Current().Tasks.Start(owner, std::move(task), name);
}

// Nothing between the house and the device may answer for it.
std::string NoCache() { return "&no-cache=" + std::to_string(DateTime::Local().Ticks()); }

}  // namespace

CrossPromotion2Module::CrossPromotion2Module(Verantis::Core::IMessageBus* bus, WebView* view, InstalledApps* device)
    : view(view), device(device) {
    ModuleManager::RegisterModule<ICrossPromotion2Module>(this);
    LoadKeystoreData();
    if (view) {
        view->Received.Connect(this, &CrossPromotion2Module::OnWebViewMessage);
        view->Failed.Connect(this, &CrossPromotion2Module::OnError);
    }
    WatchInstallations(*bus);
}

CrossPromotion2Module::~CrossPromotion2Module() { ModuleManager::UnregisterModule<ICrossPromotion2Module>(); }

void CrossPromotion2Module::Configure(const Verantis::Core::IConfig& config) {
    host = config.GetValue("crosspromotion/host");
    secret = config.GetValue("crosspromotion/secret");
    endpoint.clear();
}

void CrossPromotion2Module::SaveKeystoreData() const {
    Settings& settings = Application::Current().GetSettings();
    settings.SetText(SeenAppsKey, WriteJson(seenApps));
    settings.SetText(InstallationsKey, WriteJson(installations));
    settings.TrySave();
}

void CrossPromotion2Module::LoadKeystoreData() {
    const Settings& settings = Application::Current().GetSettings();
    seenApps = settings.Record<Apps>(SeenAppsKey);
    installations = settings.Record<CrossPromotionInstallations>(InstallationsKey);
}

void CrossPromotion2Module::OnError(const std::string& message) {
    LogWarning("[CrossPromotion] " + message);
    isError = true;
    EventError(message);
}

void CrossPromotion2Module::SetGameData(int64_t userId, int gameId, int currencySystem) {
    SetGameData(std::to_string(userId), gameId, currencySystem);
}

void CrossPromotion2Module::SetGameData(const std::string& userId, int gameId, int currencySystem) {
    if (!view) return OnError("No WebView available");
    const std::string language = Application::Current().Device.SystemLanguage;
    gameData = {userId,
                gameId,
                currencySystem,
                LowerCase(TessalyLanguageHelper::GetLanguageCode(language)),
                OsAndStoreHelper::OS(),
                OsAndStoreHelper::AppStore().Name};
    StartFor(this, GetCrosspromoData(), "GetCrosspromoData");
}

// --- The list of apps

std::shared_ptr<HttpRequest> CrossPromotion2Module::Ask(const std::string& address) {
    return Application::Current().GetHttp().Send(
        {.Url = address, .Headers = {{"User-Agent", "Stage tessaly-crosspromo"}}});
}

Task CrossPromotion2Module::LookUpEndpoint() {
    const auto request = Ask(host + "/api/crosspromo/endpoint");
    co_await Answered(request);
    if (request->Failed()) co_return OnError(request->Error());
    if (request->Text().empty()) co_return OnError("API Endpoint is empty!");
    try {
        const std::string found = ReadJson<APIEndpoint>(request->Text()).Endpoint;
        // It learns who plays: only over a safe line, or from the host that was configured.
        if (found.starts_with("https://") || found.starts_with(host + "/")) endpoint = found;
    } catch (const JsonError& error) {
        OnError(error.what());
    }
}

Task CrossPromotion2Module::GetCrosspromoData() {
    if (endpoint.empty() || Application::Current().Device.DebugBuild) co_await LookUpEndpoint();
    if (endpoint.empty()) co_return OnError("No API Endpoint available!");
    if (!gameData) co_return OnError("No game data defined!");
    const auto request = Ask(endpoint + gameData->ToURLParameter() + NoCache());
    co_await Answered(request);
    if (request->Failed() || request->Text().empty()) co_return OnError(request->Error());
    ReceiveApps(request->Text());
}

void CrossPromotion2Module::ReceiveApps(const std::string& answer) {
    isActive = false;
    try {
        const auto apps = ReadJson<std::vector<App>>(answer);
        const int ownId = gameData->GameId;
        const auto isAvailable = [&](const App& app) { return app.IsActive && !app.IsInstalled && app.Id != ownId; };
        if (std::ranges::any_of(apps, isAvailable)) EventInstallationAvailable();
        SetSeenApps(apps);
        CheckForNewInstallations();
        const auto own = std::ranges::find(apps, ownId, &App::Id);
        isActive = own != apps.end() && own->IsActive;
        if (!isActive) Log("Crosspromotion is not active for this game!");
        EventIsCrosspromotionActive(isActive);
    } catch (const std::exception& error) {
        LogWarning("Unable to read json string " + answer + " with exception " + error.what() + ".");
    }
}

App* CrossPromotion2Module::FindSeenApp(const std::string& identifier) {
    const auto found = std::ranges::find(seenApps.Data, identifier, &App::Identifier);
    return found == seenApps.Data.end() ? nullptr : &*found;
}

bool CrossPromotion2Module::IsNewApp(const std::string& identifier) {
    const App* seen = FindSeenApp(identifier);
    return !seen || seen->SeenCount < MaxAppSeenCount;
}

void CrossPromotion2Module::SetAppSeenCount(const std::string& identifier) {
    if (App* seen = FindSeenApp(identifier)) seen->SeenCount = std::min(seen->SeenCount + 1, MaxAppSeenCount);
}

void CrossPromotion2Module::SetSeenApps(const std::vector<App>& all) {
    bool isNew = false;
    for (const App& app : all) {
        isNew |= IsNewApp(app.Identifier);
        if (!FindSeenApp(app.Identifier)) seenApps.Data.push_back(app);
    }
    SaveKeystoreData();
    if (isNew) EventNewAppAvailable();
}

// --- The page

void CrossPromotion2Module::Open() {
    if (!opening.Running()) opening = StartFor(this, OpenWhenAvailable(), "OpenWhenAvailable");
}

Task CrossPromotion2Module::OpenWhenAvailable() {
    co_await GetCrosspromoData();
    OpenWebView();
}

void CrossPromotion2Module::OpenWebView() {
    if (!gameData) return;
    if (!view) return OnError("No WebView available");
    if (isOpened && view->CoversTheGame()) return;
    isOpened = true;
    const std::string address = host + "/crosspromo/?crossPromoData=" + EscapeUrl(gameData->ToJsonString()) + NoCache();
    Log("load " + address);
    view->Load(address);
    EventOpen();
    CheckForNewInstallations();
}

void CrossPromotion2Module::Close() {
    Log("Close Webview");
    if (view) view->Hide();
    if (!isError) {
        CheckForNewInstallations();
        StartFor(this, GetCrosspromoData(), "GetCrosspromoData");
    }
    isError = false;
    isOpened = false;
    EventClose();
}

void CrossPromotion2Module::OnWebViewMessage(const std::string& rawMessage) {
    Log("OnMessageFromJS rawMessage:" + rawMessage);
    if (rawMessage.empty() || rawMessage == "undefined") return;
    try {
        const auto message = ReadJson<WebViewMessage>(rawMessage);
        if (const auto action = ParseEnum<CrossPromotionAction>(message.Action)) Do(*action, message);
    } catch (const JsonError& error) {
        LogWarning(std::string("The page speaks in riddles: ") + error.what());
    }
}

void CrossPromotion2Module::Do(CrossPromotionAction action, const WebViewMessage& message) {
    switch (action) {
        case CrossPromotionAction::Close:
            return Close();
        case CrossPromotionAction::GetInstalledApps:
            return GetApps(message.PromotedPackages);
        case CrossPromotionAction::InstallApp:
            return InstallApp(message.TargetGameId, message.PackageName, UnescapeUrl(message.Url));
        case CrossPromotionAction::InstallRegistered:
            return;
        case CrossPromotionAction::LaunchApp:
            return LaunchApp(message.PackageName, UnescapeUrl(message.Url));
        case CrossPromotionAction::Log:
            return Engine::Log("CrossPromotionAction.Log : " + message.Log);
        case CrossPromotionAction::NavigateToURL:
            return OpenLink(UnescapeUrl(message.Url));
        case CrossPromotionAction::PageChanged:
            if (const auto page = ParseEnum<CrossPromotionPage>(message.Page)) EventPageChanged(*page);
    }
}

void CrossPromotion2Module::GetApps(const std::string& data) {
    Apps apps{ReadJson<std::vector<App>>(UnescapeUrl(FromBase64(data).value_or("")))};
    for (App& app : apps.Data) {
        app.IsInstalled = app.IsInstalled == 1 || IsOnDevice(app.Identifier) ? 1 : 0;
        app.IsNew = IsNewApp(app.Identifier);
        SetAppSeenCount(app.Identifier);
    }
    SaveKeystoreData();
    view->Call("setInstalledAppsBase64", Base64(EscapeAddress(WriteJson(apps))));
}

void CrossPromotion2Module::LaunchApp(const std::string& packageName, const std::string& url) {
    IsOnDevice(packageName) ? device->Launch(packageName) : OpenLink(url);
}

}  // namespace Tessaly
