/*
 * Ties the device's films to the player's consent, a list of viewing times and the back end's
 * video service. Other code reaches it through IAdsManager; the popups before a film come back
 * that way to ShowConfirm and ask for the reward card. The services it works with are handed to
 * the constructor, while the viewing times and the last card are state of its own.
 */
#pragma once

#include <vector>

#include "backend/IUserManager.h"
#include "core/ILocalization.h"
#include "core/Initializer.h"
#include "engine/device/RewardedFilms.h"
#include "services/IAdsManager.h"
#include "services/ads/VideoAdsService.h"
#include "services/consent/SDKConsentManagementModule.h"
#include "ui/popups/NotificationButton.h"

namespace Verantis::Pavilo {

// Offers films, so many in 24 hours. Each one that was watched to its end is reported to the back end, which gives the
// player parts of a card for it.
class AdManager : public InitializableService, public IAdsManager {
public:
    // None of the pointers is owned or checked for null, so all of them must outlive the manager.
    AdManager(VideoAdsService* service, IMessageBus* bus, IUserManager* users, RewardedFilms* films,
              Tessaly::SDKConsentManagementModule* consent)
        : InitializableService(bus), service(service), users(users), films(films), consent(consent) {}

    InitPriority Priority() const override { return InitPriority::Done; }
    int GetVideosLeft() const override;
    // Consent is asked first, so without it the views aren't counted at all. Both are read anew at
    // each call, so a withdrawn consent takes effect with the next question.
    bool OffersVideos() const override { return IsAllowed() && GetVideosLeft() > 0; }
    void OnShowVideoAdPopup() override;
    void OnShowNewVideoAdPopup() override;
    // Two popups lead here once the player has said yes: the one before the first film and the
    // question about a film right now.
    void ShowConfirm() override;
    // Callers must be ready for null, as VideoAdsConfirmPopup::ShowTexts is.
    CardPointer GetRewardCard() const override;
    CardPointer GetCardForProgress() const override;
    void RedeemCardParts(const CardPointer& part) override;

protected:
    void InitializeSelf() override;
    void DeInitializeSelf() override;

private:
    bool IsAllowed() const { return consent->HasUserAllowedToTrack(Tessaly::SDKIdentifier::StageAds); }
    void SetupAds();
    // Gives a list by value, which stays as it is when videosWatchedTimes changes later.
    std::vector<DateTime> ViewsThatCount() const;
    TimeSpan GetTimeSpanToClosestCooldown() const;

    bool ExplainWhyNot();
    void ShowHindrance(const std::string& text, const TextTokens& tokens, std::shared_ptr<NotificationButton> button);
    void ShowOffer(const std::string& title, const std::string& text, const std::string& subTitle,
                   std::vector<std::shared_ptr<NotificationButton>> buttons);

    Task ShowVideoAd();
    void ShowFailure(const std::string& text, const std::string& reason = "");
    void RegisterVideoView();
    void ReceiveRewards(const Json& answer);

    VideoAdsService* service;
    IUserManager* users;
    RewardedFilms* films;
    Tessaly::SDKConsentManagementModule* consent;
    std::vector<DateTime> videosWatchedTimes;  // By the server's clock.
    int lastCard = 0;                          // That the last film has brought; 0: none.
    TaskHandle film;
};

}  // namespace Verantis::Pavilo
