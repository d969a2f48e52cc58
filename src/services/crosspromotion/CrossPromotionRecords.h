#pragma once

#include <string>
#include <vector>

#include "engine/data/EnumNames.h"
#include "engine/data/JsonRecord.h"

namespace Tessaly {

// Where the service of the house is to be found.
struct APIEndpoint {
    std::string Endpoint;
    void Fields(Engine::JsonFields& json) { json("endpoint", Endpoint); }
};

struct AppImage {
    std::string Link;
    void Fields(Engine::JsonFields& json) { json("link_img", Link); }
};

// One game of the house, as the service, the page and the settings know it.
struct App {
    int Id = 0;
    bool IsActive = false;  // It takes part.
    int Reward = 0;
    std::string Currency;
    bool IsPinned = false;
    std::string Stage, Header, Text;
    std::string Link;
    std::string Identifier;  // Of its package on the device.
    int IsInstalled = 0;
    bool IsNew = false;
    int SeenCount = 0;
    std::vector<AppImage> Images;

    void Fields(Engine::JsonFields& json) {
        json("id", Id)("crosspromotion_active", IsActive)("crosspromotion_reward", Reward);
        json("crosspromotion_currency", Currency)("crosspromotion_pinned", IsPinned);
        json("description_stage", Stage)("header", Header)("text", Text)("link_url", Link)("identifier", Identifier);
        json("is_installed", IsInstalled)("is_new", IsNew)("seenCount", SeenCount)("images", Images);
    }
};

struct Apps {
    std::vector<App> Data;
    void Fields(Engine::JsonFields& json) { json("Data", Data); }
};

enum class CrossPromotionAction {
    Close,
    GetInstalledApps,
    InstallApp,
    InstallRegistered,
    LaunchApp,
    Log,
    NavigateToURL,
    PageChanged
};
ENUM_NAMES(CrossPromotionAction, Close, GetInstalledApps, InstallApp, InstallRegistered, LaunchApp, Log, NavigateToURL,
           PageChanged)

// What the page says.
struct WebViewMessage {
    std::string Action;
    std::string Message;
    std::string Url;  // Escaped.
    std::string Log;
    int TargetGameId = 0;
    std::string Page;
    std::string PackageName;
    std::string PromotedPackages;  // A list of apps, escaped and then in Base64.

    void Fields(Engine::JsonFields& json) {
        json("action", Action)("message", Message)("url", Url)("log", Log)("targetGameId", TargetGameId);
        json("page", Page)("packageName", PackageName)("promotedPackages", PromotedPackages);
    }
};

// Who plays, and where.
struct CrosspromotionGameData {
    std::string UserId;
    int GameId = 0;
    int CurrencySystem = 0;
    std::string Lang, OS, Store;

    std::string ToJsonString() const;
    std::string ToURLParameter() const;
};

// An app that the player went to install from the page, until the service knows of it.
struct CrossPromotionInstallation {
    int GameId = 0;
    std::string Lang;
    std::string PackageName;
    int TargetGameId = 0;
    std::string UserId;
    std::string Hash;     // Of player, game and target; proves that a client of the house reports it.
    bool Status = false;  // The service has registered it.
    int TriesToRegister = 0;
    std::string StatusCode;

    void Fields(Engine::JsonFields& json) {
        json("GameId", GameId)("Lang", Lang)("PackageName", PackageName)("TargetGameId", TargetGameId);
        json("UserId", UserId)("Hash", Hash)("Status", Status)("TriesToRegister", TriesToRegister);
        json("StatusCode", StatusCode);
    }
};

struct CrossPromotionInstallations {
    std::vector<CrossPromotionInstallation> Data;
    void Fields(Engine::JsonFields& json) { json("Data", Data); }
};

}  // namespace Tessaly
