#pragma once

#include <memory>
#include <optional>

#include "core/IConfig.h"
#include "core/MessageBus.h"
#include "engine/base/Object.h"
#include "engine/base/Task.h"
#include "engine/device/Http.h"
#include "engine/device/InstalledApps.h"
#include "engine/device/WebView.h"
#include "services/crosspromotion/CrossPromotionRecords.h"
#include "services/crosspromotion/ICrossPromotion2Module.h"

namespace Tessaly {

// The page asks, and the module does it: which apps are on the device, install one, start one, open a link. What was
// installed from the page is reported as soon as it is on the device, now or after a later start, and rewarded by the
// house. The page and the service are those that the configuration names.
class CrossPromotion2Module : public Engine::Object,
                              public ICrossPromotion2Module,
                              public Verantis::Core::IConfigurable {
public:
    CrossPromotion2Module(Verantis::Core::IMessageBus* bus, Engine::WebView* view, Engine::InstalledApps* device);
    ~CrossPromotion2Module() override;

    void OnRegister() override {}
    void OnGameInitialized() override {}
    void Dispose() override {}
    void Configure(const Verantis::Core::IConfig& config) override;

    void Open() override;
    void Close() override;
    void SetGameData(int64_t userId, int gameId, int currencySystem) override;
    void SetGameData(const std::string& userId, int gameId, int currencySystem) override;
    std::string Version() const override { return "1.0.2"; }

    bool IsActive() const { return isActive; }  // This game takes part.
    Engine::Event<bool> EventIsCrosspromotionActive;

private:
    void OnError(const std::string& message);

    Engine::Task GetCrosspromoData();
    Engine::Task LookUpEndpoint();
    static std::shared_ptr<Engine::HttpRequest> Ask(const std::string& address);
    void ReceiveApps(const std::string& answer);
    void SetSeenApps(const std::vector<App>& all);
    App* FindSeenApp(const std::string& identifier);
    bool IsNewApp(const std::string& identifier);
    void SetAppSeenCount(const std::string& identifier);

    Engine::Task OpenWhenAvailable();
    void OpenWebView();
    void OnWebViewMessage(const std::string& rawMessage);
    void Do(CrossPromotionAction action, const WebViewMessage& message);
    void GetApps(const std::string& data);
    void LaunchApp(const std::string& packageName, const std::string& url);

    void SaveKeystoreData() const;
    void LoadKeystoreData();

    void WatchInstallations(Verantis::Core::IMessageBus& bus);
    Engine::Task CheckFromTimeToTime();
    bool IsOnDevice(const std::string& packageName) const;
    std::string HashOf(int targetGameId) const;
    void InstallApp(int targetGameId, const std::string& packageName, const std::string& url);
    void CheckForNewInstallations();
    Engine::Task Register(CrossPromotionInstallations batch);
    void InstallationRegistered(const std::vector<CrossPromotionInstallation>& answers);

    Engine::WebView* view;  // Null where the device has none.
    Engine::InstalledApps* device;
    std::string host;
    std::string secret;
    std::string endpoint;  // Of the service; empty until it was looked up.

    std::optional<CrosspromotionGameData> gameData;
    CrossPromotionInstallations installations;
    Apps seenApps;
    Engine::TaskHandle opening;
    Engine::TaskHandle registration;
    bool isOpened = false;
    bool isError = false;  // Since the page was last closed.
    bool isActive = false;
};

}  // namespace Tessaly
