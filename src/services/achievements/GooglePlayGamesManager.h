/*
 * Declares the service between the back end's achievements and the device's game service. Consent
 * decides whether it may sign in, the sign-in decides whether anything is reported, and the task
 * factory supplies the counting. The services it works with are handed to the constructor and
 * aren't deleted here.
 */
#pragma once

#include "core/Initializer.h"
#include "engine/device/GameServices.h"
#include "progress/achievements/AchievementService.h"
#include "services/IGooglePlayGamesManager.h"
#include "services/consent/SDKConsentManagementModule.h"

namespace Verantis::Pavilo {

// Mirrors some of the player's goals in the device's game service. The back end says which; they are counted here.
class GooglePlayGamesManager : public InitializableService, public IGooglePlayGamesManager {
public:
    GooglePlayGamesManager(IMessageBus* bus, ITaskFactory* tasks, AchievementService* service, GameServices* games,
                           Tessaly::SDKConsentManagementModule* consent)
        : InitializableService(bus), tasks(tasks), service(service), games(games), consent(consent) {}

    InitPriority Priority() const override { return InitPriority::Done; }
    bool Auth() const override { return auth; }
    void ForceAuthenticate() override;
    void LogOut() override;
    void ShowAchievementUI() override { games->ShowAchievements(); }
    void UnLockAchievement(const std::string& identifier, double progress) override;
    void IncrementAchievement(const std::string& identifier, int steps) override;

protected:
    void InitializeSelf() override;
    void DeInitializeSelf() override;

private:
    bool IsAllowed() const { return consent->HasUserAllowedToTrack(Tessaly::SDKIdentifier::GooglePlayGamesSDK); }
    void Init();
    // tellFailure is true only for an attempt that the player has asked for; others fail silently.
    Task Authenticate(bool tellFailure);
    void SetAuth(bool value);
    void LogoutConfirm();

    void ReceiveAchievements(const std::vector<VOGooglePlayAchievement>& answer);
    void Count(VOGooglePlayAchievement& achievement);
    void OnAchievementDone(const std::string& identifier, GameTask& task);

    ITaskFactory* tasks;
    AchievementService* service;
    GameServices* games;
    Tessaly::SDKConsentManagementModule* consent;
    // Changed by SetAuth, which tells the listeners, and reset silently by DeInitializeSelf.
    bool auth = false;
    // Kept so that a new attempt or withdrawn consent can stop the running one.
    TaskHandle signingIn;
    // Empty while nobody is signed in.
    std::vector<VOGooglePlayAchievement> googlePlayAchievements;
};

}  // namespace Verantis::Pavilo
