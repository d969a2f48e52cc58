/*
 * Offers films to the player, shows them and passes on what they bring. Each offer first goes
 * through ExplainWhyNot, which checks level and consent; ShowConfirm then starts ShowVideoAd,
 * which loads the film, waits until it is ready and shows it. A completed film is registered with
 * the back end, whose answer ends in ReceiveRewards. How many are left follows from
 * videosWatchedTimes, the moments of earlier views, and the server's clock.
 */
#include "services/ads/AdManager.h"

#include <algorithm>

#include "backend/IGameConstants.h"
#include "backend/ILevel.h"
#include "cards/CardUtils.h"
#include "cards/parts/ICardPartManager.h"
#include "core/IConfig.h"
#include "core/ServiceManager.h"
#include "engine/app/Application.h"
#include "engine/data/Hash.h"
#include "engine/data/Settings.h"
#include "engine/data/Text.h"
#include "engine/draw/Text.h"
#include "progress/RewardMessages.h"
#include "services/ads/VideoAdPopups.h"
#include "services/consent/SDKAndroidDefaultPopup.h"
#include "ui/popups/NotificationIcons.h"
#include "ui/popups/StandardPopup.h"

namespace Verantis::Pavilo {

static const Offer<IAdsManager, AdManager> offerAdManager;

namespace {

constexpr double LoadingSeconds = 20;  // A service that says nothing for so long has failed.
// For a film that has been loaded but isn't ready yet.
constexpr double ReadySeconds = 3.5;

}  // namespace

void AdManager::InitializeSelf() {
    Listen(service->getVideoHistory.OnComplete, [this](const std::vector<GetVideoHistoryResponse>& views) {
        // Replaced as a whole, so the view that RegisterVideoView has added by itself isn't
        // counted twice.
        videosWatchedTimes.clear();
        for (const GetVideoHistoryResponse& view : views) videosWatchedTimes.push_back(view.TimeStamp);
    });
    Listen(service->registerVideoView.OnComplete, &AdManager::ReceiveRewards);
    Listen(service->registerVideoView.OnError, [this] {
        service->getVideoHistory();  // It may have counted all the same.
        Service<ICardPartManager>()->RetrieveCardParts();
        ShowFailure("stage_ads_failed");
    });
    Listen(consent->SDKConsentChangedAction, [this](Tessaly::SDKIdentifier software) {
        if (software == Tessaly::SDKIdentifier::StageAds) SetupAds();
    });
    // Consent may have been given long ago; the listener above hears only of changes.
    SetupAds();
    service->getVideoHistory();
}

// Nobody listens any more to whether the player still allows it.
void AdManager::DeInitializeSelf() {
    films->Stop();
    videosWatchedTimes.clear();
    // 0 stands for no film yet.
    lastCard = 0;
}

void AdManager::SetupAds() {
    if (!IsAllowed()) {
        // Stops the waiting task before the service, so that it can't go on to show a film without
        // consent.
        film.Stop();
        return films->Stop();
    }
    films->Start({.GameId = Service<IConfig>()->GetValue("films/game"),
                  .Sandbox = Application::Current().Device.DebugBuild,
                  .Placement = "rewardedVideo",
                  .Wishes = {{"privacy.mode", "mixed"}, {"user.nonbehavioral", "true"}}});
}

// --- How many are left

std::vector<DateTime> AdManager::ViewsThatCount() const {
    // A copy: the views that no longer count stay in the member until the next history arrives.
    std::vector<DateTime> views = videosWatchedTimes;
    // The limit is taken once, so all views are measured against the same moment. A view from
    // 10:00 stops counting at exactly 10:00 on the next day.
    std::erase_if(views, [yesterday = users->ServerTime().AddSeconds(-SecondsOfDay)](DateTime view) {
        return view <= yesterday;
    });
    return views;
}

int AdManager::GetVideosLeft() const {
    const int daily = Const::GetWholeOr("videoads_daily", 0);
    // The day slides with the views and doesn't begin at midnight. With 5 a day and 2 that count,
    // 3 are left. If the limit is lower than the views already made, the result is 0.
    return std::max(0, daily - static_cast<int>(ViewsThatCount().size()));
}

TimeSpan AdManager::GetTimeSpanToClosestCooldown() const {
    const std::vector<DateTime> views = ViewsThatCount();
    // The oldest view is the first to stop counting. With views at 9:00 and 11:00, at 20:00 the
    // wait is 13 hours, until 9:00 tomorrow.
    return views.empty() ? TimeSpan{0} : std::ranges::min(views).AddSeconds(SecondsOfDay) - users->ServerTime();
}

// "film:812"
CardPointer AdManager::GetRewardCard() const {
    if (!Const::HasString("video_ad_reward")) return nullptr;
    const std::vector<std::string> parts = Split(Const::GetString("video_ad_reward"), ':');
    // Only the part after the colon matters: "film:812" gives 812. Without a colon or a readable
    // number there is no card.
    const auto id = parts.size() > 1 ? ParseWhole(parts[1]) : std::nullopt;
    return id ? Service<ICardPartManager>()->GetCard(static_cast<int>(*id)) : nullptr;
}

CardPointer AdManager::GetCardForProgress() const { return Service<ICardPartManager>()->GetCard(lastCard); }

// --- The offer

bool AdManager::ExplainWhyNot() {
    // True means that a popup has told the player the reason and the caller has to stop. The level
    // comes first, so nobody below it is asked for consent.
    const int level = VideoAdsLevelPopup::MinimumLevel();
    if (level > Service<IUserLevelProvider>()->Level().Level) {
        ShowHindrance("level", {{"value", level}}, TextButton("alert_button_ok"));
        return true;
    }
    if (IsAllowed()) return false;
    const auto ask = [this](auto&) { bus->Publish(AskForConsent(this, {Tessaly::SDKIdentifier::StageAds})); };
    ShowHindrance("allowtracking", {}, TextButton("sdk_btn_tosettings", ask));
    return true;
}

void AdManager::ShowHindrance(const std::string& text, const TextTokens& tokens,
                              std::shared_ptr<NotificationButton> button) {
    auto data = std::make_shared<INotificationData>();
    // The text is the middle of two keys: "level" leads to "popup_videoads_level_title" and
    // "popup_videoads_level_content".
    data->Title = Loca::Get("popup_videoads_" + text + "_title");
    data->Content = Loca::Get("popup_videoads_" + text + "_content", tokens);
    bus->Publish(Popup<VideoAdsLevelPopup>(this, std::move(data), {{std::move(button)}}));
}

void AdManager::OnShowVideoAdPopup() {
    if (ExplainWhyNot()) return;
    const auto redeem = TextButton("redeem_video_rewards", [this](auto&) { RedeemCardParts(GetRewardCard()); });
    // The button can be pressed despite the lock; RedeemCardParts then explains that parts are
    // missing.
    if (!CardUtils::HasAllParts(GetRewardCard())) redeem->SetIcon("icon_lock");
    if (const int left = GetVideosLeft(); left > 0) {
        return ShowOffer(Loca::Get("popup_videoads_show_video_title"), Loca::Get("popup_videoads_show_video_content"),
                         Loca::Get("popup_videoads_videos_left", {{"value", left}}),
                         {TextButton("watch_video_button", [this](auto&) { ShowConfirm(); }), redeem});
    }
    // Reached only when none are left, so this is the time until the next film.
    const TimeSpan wait = GetTimeSpanToClosestCooldown();
    const TextTokens time{{"hours", wait.Hours()}, {"minutes", wait.Minutes()}};
    ShowOffer(Loca::Get("popup_videoads_cooldown_title"), Loca::Get("popup_videoads_cooldown_content", time), "",
              {TextButton("alert_button_ok"), redeem});
}

void AdManager::OnShowNewVideoAdPopup() {
    if (ExplainWhyNot()) return;
    // The other popup then tells how long to wait.
    if (GetVideosLeft() < 1) return OnShowVideoAdPopup();
    auto data = std::make_shared<INotificationData>();
    bus->Publish(Popup<VideoAdsConfirmPopup>(this, std::move(data), NoButtons));
}

void AdManager::ShowOffer(const std::string& title, const std::string& text, const std::string& subTitle,
                          std::vector<std::shared_ptr<NotificationButton>> buttons) {
    auto data = std::make_shared<VideoAdsNotificationData>();
    data->Title = title;
    data->Content = text;
    data->SubTitle = subTitle;
    data->Card = GetRewardCard();
    bus->Publish(Popup<VideoAdsPopup>(this, std::move(data), std::move(buttons)));
}

void AdManager::RedeemCardParts(const CardPointer& part) {
    if (CardUtils::HasAllParts(part)) return Service<ICardPartManager>()->RedeemCard(part->Id);
    bus->Publish(ShowTextMessage(this, Loca::Get("video_ad_reward_need_more_info_content"),
                                 Loca::Get("video_ad_reward_need_more_info_title"), NotificationIcons::Diamond));
}

// --- A film

// The first time the player hears what awaits them, and says yes to that too.
void AdManager::ShowConfirm() {
    if (ExplainWhyNot()) return;
    if (GetVideosLeft() < 1) return OnShowVideoAdPopup();
    // A missing setting counts as "false", so the first film leads to the question instead of the
    // film.
    if (Application::Current().GetSettings().Text(VideoAdsActivatedKey, "false") == "false") {
        auto data = std::make_shared<INotificationData>();
        return bus->Publish(Popup<TessalyVideoAdHandler>(this, std::move(data), NoButtons));
    }
    film.Stop();  // Who can ask for a film sees none: the service has lost the last one.
    film = Start(ShowVideoAd());
}

// Whoever is called away meanwhile has waited no longer: the clock stands still.
Task AdManager::ShowVideoAd() {
    const Clock& clock = Application::Current().Time;
    // The callback may come after this task has ended, so both share the value. No value means no
    // answer yet, an empty text means loaded, and any other text is the reason of the failure.
    const auto problem = std::make_shared<std::optional<std::string>>();
    films->Load([problem](const std::string& text) { *problem = text; });
    const double loadingEnd = clock.GameTime() + LoadingSeconds;
    co_await Until([=, &clock] { return problem->has_value() || clock.GameTime() > loadingEnd; });
    // After a timeout there is no value, and the message shows no reason.
    if (!problem->has_value() || !(*problem)->empty()) co_return ShowFailure("stage_ads_failed", problem->value_or(""));

    // Counted from the end of loading, so a slow load takes nothing away from it.
    const double readyEnd = clock.GameTime() + ReadySeconds;
    co_await Until([=, this, &clock] { return films->Ready() || clock.GameTime() > readyEnd; });
    if (!films->Ready()) co_return ShowFailure("popup_videoads_error");

    const auto result = std::make_shared<std::optional<FilmResult>>();
    films->Show([result](FilmResult value) { *result = value; });
    // No time limit here: the film lasts as long as it lasts.
    co_await Until([result] { return result->has_value(); });
    if (*result == FilmResult::Failed) ShowFailure("stage_ads_failed");
    // Only a film seen to its end is registered and can bring rewards.
    if (*result == FilmResult::Completed) RegisterVideoView();
}

// The text is the beginning of two keys, for title and content. A reason comes from outside the
// game, so its markup is removed before it joins the content.
void AdManager::ShowFailure(const std::string& text, const std::string& reason) {
    bus->Publish(
        Popup(this, {.Title = Loca::Get(text + "_title"),
                     .Content = Loca::Get(text + "_content") + (reason.empty() ? "" : " | " + WithoutMarkup(reason)),
                     .Icon = NotificationIcons::Error}));
}

void AdManager::RegisterVideoView() {
    // Counted at once, so GetVideosLeft falls before the back end has answered. The history that
    // is fetched after success or error replaces this guess.
    videosWatchedTimes.push_back(users->ServerTime());
    // Taken once, because the request and its hash have to carry the same time.
    const int64_t now = users->ServerTime().UnixSeconds();
    // The hash is made of the same 0 and time that are sent, followed by the salt; for the time
    // 1000 the text begins with "01000". Whoever changes an argument has to change the text too.
    service->registerVideoView(0, now,
                               Hex(Md5("0" + std::to_string(now) + Service<IConfig>()->GetValue("signature/salt"))));
}

void AdManager::ReceiveRewards(const Json& answer) {
    service->getVideoHistory();
    const std::vector<VOReward> rewards = ReadRewards(answer["Rewards"]);
    // Without rewards the history is still refreshed, but no popup appears.
    if (rewards.empty()) return;
    bus->Publish(RewardsReceivedMessage(this, rewards));
    Service<ICardPartManager>()->RetrieveCardParts();
    // Only the first card among the rewards is remembered and shown; the message above carries
    // them all.
    const auto found = std::ranges::find_if(rewards, &VOReward::IsCard);
    const CardPointer card = found == rewards.end() ? nullptr : found->FindCard();
    if (!card) return;
    lastCard = card->Id;
    // With the last part the card is redeemed right away, instead of the popup about parts.
    if (CardUtils::HasAllParts(card)) return Service<ICardPartManager>()->RedeemCard(card->Id);
    // Three parts give "3x "; a single one gives no number.
    const std::string amount = found->Amount > 1 ? std::to_string(found->Amount) + "x " : "";
    std::string content =
        Loca::Get("popup_videoads_reward_content", {{"amount", amount}, {"card", card->Translation()}});
    // The line about the parts so far appears only for cards that state how many they need.
    if (card->Parts) {
        content += "\n" + Loca::Get("popup_videoads_parts_so_far", {{"count", card->Count()}, {"all", *card->Parts}});
    }
    bus->Publish(Popup(
        this, {.Title = Loca::Get("popup_videoads_reward_title"), .Content = content, .Picture = CardImage::Of(card)}));
}

}  // namespace Verantis::Pavilo
