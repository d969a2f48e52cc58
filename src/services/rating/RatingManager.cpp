/*
 * Decides when to ask the player for a rating and what follows from the answer. A level-up leads
 * through OnLevelUp to Show, which publishes the popup with a delay; the popup then calls Rate or
 * DontShowAgain. The latter stores a mark in the settings that Show checks before asking again.
 */
#include "services/rating/RatingManager.h"

#include "backend/IGameConstants.h"
#include "core/IConfig.h"
#include "core/ILocalization.h"
#include "core/ServiceManager.h"
#include "engine/app/Application.h"
#include "engine/data/Settings.h"
#include "engine/data/Text.h"
#include "engine/device/Links.h"
#include "services/rating/RatingPopup.h"
#include "ui/popups/Announcements.h"
#include "ui/popups/BannerNotification.h"

namespace Verantis::Pavilo {

static const Offer<RatingManager> offerRatingManager;

namespace {

constexpr const char* HideKey = "TambMobile_Rating_hide";
constexpr const char* MinimumLevel = "rating_min_level";
constexpr double SecondsToThePopup = 5;  // The new level is celebrated first.

}  // namespace

void RatingManager::OnLevelUp(const LevelUp& message) {
    const int level = message.NewLevel.Level;
    // Without the constant the question never comes by itself. With a minimum of 5, level 6 asks,
    // while 4 is too low and 7 is odd.
    if (Const::Has(MinimumLevel) && level >= Const::GetNumber(MinimumLevel) && level % 2 == 0) Show();
}

void RatingManager::Show() {
    if (Application::Current().GetSettings().Whole(HideKey) == 1 || !MayAnnounce()) return;
    ShowPopupMessage popup = Popup<RatingPopup>(this, std::make_shared<RatingNotificationData>());
    popup.SetDelay(SecondsToThePopup);
    bus->Publish(popup);
}

void RatingManager::Rate(int rating) {
    bus->Publish(PraiseBanner(
        this,
        {.Title = Loca::Get("rating_thanks_title"), .Content = Loca::Get("rating_thanks_text"), .Icon = "Tamb_Star"}));
    // One to three stars lead to the feedback page and leave the mark unset, so the question can
    // return. Four or five set it and open the store.
    if (rating < 4) return OpenLink(std::string(Trim(Loca::Get("feedback_url"))));
    DontShowAgain();
    OpenLink(Service<IConfig>()->GetValue("store/page"));
}

void RatingManager::DontShowAgain() {
    Settings& settings = Application::Current().GetSettings();
    settings.SetWhole(HideKey, 1);
    settings.TrySave();
}

}  // namespace Verantis::Pavilo
