#include <algorithm>

#include "core/GamePausedMessage.h"
#include "engine/app/Application.h"
#include "engine/base/Contains.h"
#include "engine/base/Log.h"
#include "engine/data/Hash.h"
#include "engine/device/Links.h"
#include "services/crosspromotion/CrossPromotion2Module.h"

// What the player went to install from the page is reported to the service once it is on the device.
namespace Tessaly {

using namespace Engine;
using Verantis::Core::GameResumedMessage;

namespace {

constexpr double SecondsBetweenChecks = 10;
constexpr int MaxTriesToRegister = 3;

}  // namespace

void CrossPromotion2Module::WatchInstallations(Verantis::Core::IMessageBus& bus) {
    bus.Subscribe<GameResumedMessage>(this, [this](const auto&) { CheckForNewInstallations(); });
    Application::Current().Tasks.Start(this, CheckFromTimeToTime(), "CheckFromTimeToTime");
}

Task CrossPromotion2Module::CheckFromTimeToTime() {
    for (;;) {
        co_await RealSeconds(SecondsBetweenChecks);
        CheckForNewInstallations();
    }
}

bool CrossPromotion2Module::IsOnDevice(const std::string& packageName) const {
    return device && device->IsInstalled(packageName);
}

std::string CrossPromotion2Module::HashOf(int targetGameId) const {
    return Hex(Sha1(gameData->UserId + std::to_string(gameData->GameId) + std::to_string(targetGameId) + secret));
}

void CrossPromotion2Module::InstallApp(int targetGameId, const std::string& packageName, const std::string& url) {
    if (!gameData) return;
    const std::string hash = HashOf(targetGameId);
    if (!Contains(installations.Data, hash, &CrossPromotionInstallation::Hash)) {
        installations.Data.push_back({.GameId = gameData->GameId,
                                      .Lang = gameData->Lang,
                                      .PackageName = packageName,
                                      .TargetGameId = targetGameId,
                                      .UserId = gameData->UserId,
                                      .Hash = hash});
    }
    SaveKeystoreData();
    OpenLink(url);
}

// Those of the player and game at hand only; the others wait for theirs.
void CrossPromotion2Module::CheckForNewInstallations() {
    if (!gameData || endpoint.empty() || registration.Running()) return;
    CrossPromotionInstallations batch;
    for (const CrossPromotionInstallation& each : installations.Data) {
        if (IsOnDevice(each.PackageName) && each.Hash == HashOf(each.TargetGameId)) batch.Data.push_back(each);
    }
    if (batch.Data.empty()) return;
    registration = Application::Current().Tasks.Start(this, Register(std::move(batch)), "Register");
}

Task CrossPromotion2Module::Register(CrossPromotionInstallations batch) {
    const auto request = Ask(endpoint + "?mode=registerinstallbatch&batch=" + EscapeUrl(WriteJson(batch)));
    co_await Answered(request);
    if (request->Failed()) co_return OnError(request->Error());
    Log(request->Text());
    if (request->Text().empty()) co_return;
    try {
        InstallationRegistered(ReadJson<std::vector<CrossPromotionInstallation>>(request->Text()));
    } catch (const JsonError& error) {
        OnError(error.what());
    }
}

void CrossPromotion2Module::InstallationRegistered(const std::vector<CrossPromotionInstallation>& answers) {
    for (const CrossPromotionInstallation& answer : answers) {
        const auto pending = std::ranges::find(installations.Data, answer.Hash, &CrossPromotionInstallation::Hash);
        if (pending == installations.Data.end()) continue;
        if (!answer.Status && answer.TriesToRegister <= MaxTriesToRegister) {
            ++pending->TriesToRegister;
            continue;
        }
        const int target = pending->TargetGameId;
        installations.Data.erase(pending);
        if (!answer.Status) continue;  // Given up.
        if (isOpened) view->Call("onInstallRegistered", std::to_string(target));
        EventInstallationRegistered(target);
    }
    SaveKeystoreData();
}

}  // namespace Tessaly
