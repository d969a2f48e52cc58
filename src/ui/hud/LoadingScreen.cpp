/*
 * Covers the game while it loads, with tips and blinking eyes on the cover. Messages on the bus
 * drive the screen: showing resets the bar and chooses the line of text, hiding stores how long it
 * took. OnFrame adds up that time and moves the bar by the time stored before, so one loading sets
 * the pace for the next of its kind. The dots, the tips and the eyes run as endless tasks that
 * start in Init.
 */
#include "ui/hud/LoadingScreen.h"

#include <algorithm>
#include <cmath>

#include "backend/IUserManager.h"
#include "backend/StoredLogin.h"
#include "backend/UserMessages.h"
#include "core/ILocalization.h"
#include "core/Initializer.h"
#include "core/Logger.h"
#include "engine/app/Application.h"
#include "engine/data/Random.h"
#include "engine/data/Settings.h"
#include "engine/widgets/Image.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/ProgressBar.h"
#include "ui/hud/LoadingScreenMessages.h"

namespace Verantis::Core {

namespace {

constexpr int DotCount = 3;
constexpr double DotDelay = 0.4;
constexpr int TipCount = 18;
constexpr double SecondsPerTip = 7;
constexpr float UsualSeconds = 4;  // Until this device knows.
constexpr const char* StartTime = "start_seconds";

}  // namespace

static const Views<LoadingScreen, Speechbubble, EyeBlink> knownLoadingScreen;

// --- The screen

void LoadingScreen::Bind(Bindings& bind) {
    bind("Label", label)("Dots", dots)("Version", version)("UserId", userId)("ProgressBar", progressBar);
}

void LoadingScreen::OnAwake() {
    bus->Subscribe<ShowLoadingScreenMessage>(this, &LoadingScreen::OnShow);
    bus->Subscribe<HideLoadingScreenMessage>(this, &LoadingScreen::OnHide);
    bus->Subscribe<ShowLoadingProgressMessage>(
        this, [this](const auto& message) { showProgress = message.ShowLoadingProgress; });
    // Once the user is known the line can carry the name. Deinitializing takes that back, so the
    // next OnShow counts as a start again.
    bus->Subscribe<UserMessage>(this, [this](const auto&) { SetUserKnown(true); });
    bus->Subscribe<DeInitializeApplicationMessage>(this, [this](const auto&) { SetUserKnown(false); });
    version->SetText(Application::Current().Device.Version);
}

void LoadingScreen::Init() {
    Start(CycleDots());
    ShowLine();
}

void LoadingScreen::OnShow(const ShowLoadingScreenMessage& message) {
    progressBar->SetValue(0);
    shownFor = 0;
    // Fixed here for the whole loading: the user may become known meanwhile, and LastTime must
    // name the same setting in OnFrame and in OnHide.
    isStart = !userKnown;
    messageOverride = message.Message;
    userNameOverride = message.UserName;
    Host().SetActive(true);
    ShowLine();
}

void LoadingScreen::OnHide() {
    progressBar->SetValue(1);
    Settings& settings = Application::Current().GetSettings();
    settings.SetNumber(LastTime(), shownFor);
    settings.SaveSoon();
    Logger::Log("Hide LoadingScreen " + std::to_string(RealTime()));
    Host().SetActive(false);
}

void LoadingScreen::SetUserKnown(bool value) {
    userKnown = value;
    ShowLine();
}

void LoadingScreen::ShowLine() {
    if (userKnown || !userNameOverride.empty()) return ShowUserLine();
    userId->SetText("");
    if (const Service<ILocalization> texts; texts) {
        texts->GetStringLazyInit(
            this, [this](const std::string& text) { label->SetText(text); }, "loading_screen_loading_text");
    }
}

// A name that the back end has not confirmed is not shown.
void LoadingScreen::ShowUserLine() {
    const Service<IUserManager> users;
    const IUser* user = users ? users->User() : nullptr;
    // The name comes from the message first, then from the stored login, then from the user.
    // Without one the key that needs no name is taken; a key in the message replaces either.
    std::string name = userNameOverride;
    if (name.empty() && user && user->UsernameValidated) {
        const auto login = StoredLogin::Read();
        name = login ? login->Name : user->Username();
    }
    const std::string key = name.empty() ? "game_module_load_park" : "game_module_load_park_username";
    label->SetText(
        Loca::Get(messageOverride.empty() ? key : messageOverride, {{"user", WithoutMarkup(name)}, {"dots", ""}}));
    if (user) userId->SetText(Loca::Get("settings_user_id", {{"userID", std::to_string(user->Id)}}));
}

Task LoadingScreen::CycleDots() {
    // With three dots the count runs 0, 1, 2, 3 and then 0 again, so a round takes four delays,
    // 1.6 seconds.
    for (int count = 0;; count = (count + 1) % (DotCount + 1)) {
        dots->SetText(std::string(count, '.'));
        co_await Seconds(DotDelay);
    }
}

const char* LoadingScreen::LastTime() const { return isStart ? StartTime : "visit_seconds"; }

// The bar expects that it takes as long as the last time. When that was wrong it still comes nearer to its end, without
// reaching it.
void LoadingScreen::OnFrame(float gameSeconds) {
    if (!showProgress) return;
    shownFor += gameSeconds;
    const double expected = Application::Current().GetSettings().Number(LastTime(), UsualSeconds);
    // With 4 seconds expected the bar stands at tanh(1.5), about 0.91, after 4 seconds and at
    // about 0.995 after 8. The lower bound of 0.5 keeps a stored time of zero from becoming a
    // division by zero.
    progressBar->SetValue(static_cast<float>(std::tanh(1.5 * shownFor / std::max(expected, 0.5))));
}

// --- Tips

void Speechbubble::Bind(Bindings& bind) { bind("Text", text)("Bubble", bubble); }

// The first start begins with what a desktop doesn't show.
void Speechbubble::Init() {
    Application& game = Application::Current();
    allTips.clear();
    // OnHide writes this setting at the end of a start, so it is missing until one has been
    // completed.
    const bool isFirstStart = !game.GetSettings().Has(StartTime);
    if (isFirstStart && game.Device.Kind != DeviceKind::Phone) allTips = {"loading_screen_tipp_wheel"};
    Start(Rotate());
}

Task Speechbubble::Rotate() {
    bubble->SetActive(false);
    co_await Until([] { return Loca::Has("loading_screen_hint"); });
    bubble->SetActive(true);
    for (;;) {
        text->SetKey(TakeTip());
        co_await Seconds(SecondsPerTip);
    }
}

std::string Speechbubble::TakeTip() {
    // Refilled only when empty: if Init has put in a single tip, that one comes first and the 18
    // follow.
    if (allTips.empty()) {
        for (int tip = 1; tip <= TipCount; ++tip) allTips.push_back("loading_screen_tipp_" + std::to_string(tip));
    }
    const int chosen = GameRandom().Between(0, static_cast<int>(allTips.size()) - 1);
    std::string tip = allTips[chosen];
    allTips.erase(allTips.begin() + chosen);
    return tip;
}

// --- Eyes

void EyeBlink::Init() { Start(Blink()); }

Task EyeBlink::Blink() {
    auto& eyes = Need(Host().Get<Image>());
    for (;;) {
        eyes.SetAlpha(0);
        co_await Seconds(GameRandom().Between(1.0F, 5.0F));
        eyes.SetAlpha(1);
        co_await Seconds(GameRandom().Between(0.1F, 0.5F));
    }
}

}  // namespace Verantis::Core
