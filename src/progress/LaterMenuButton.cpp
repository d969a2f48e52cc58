/*
 * Keeps a part of the menu hidden until the player can use it, then lets it grow into view, with a
 * sign on it where calls is set. OnAwake hides it and subscribes; the end of the loading screen
 * decides what is seen at the start, and progress messages can reveal it during play. The sign is
 * remembered under the key from Setting, so it outlasts a session until NoteUse takes it away.
 */
#include "progress/LaterMenuButton.h"

#include "backend/IGameConstants.h"
#include "backend/IUserManager.h"
#include "backend/UserMessages.h"
#include "core/Initializer.h"
#include "engine/scene/Tween.h"
#include "engine/widgets/Button.h"
#include "park/model/IInstanceManager.h"
#include "ui/hud/LoadingScreenMessages.h"
#include "ui/parts/FirstTaps.h"
#include "ui/popups/Announcements.h"
#include "ui/windows/Navigate.h"

namespace Verantis::Pavilo {

static const Views<LaterMenuButton> knownLaterMenuButton;

static constexpr const char* New = "new";

void LaterMenuButton::Bind(Bindings& bind) {
    bind("NewSign", newSign);
    bind.Setting("level", level).Setting("constant", constant).Setting("calls", calls).Setting("window", window);
}

void LaterMenuButton::OnAwake() {
    for (Button* button : Host().GetAllBelow<Button>(true)) button->Clicked.Connect(this, [this] { NoteUse(); });
    bus->Subscribe<WindowOpenedMessage>(this, [this](const WindowOpenedMessage& opened) {
        if (opened.WindowType.Name() == window) NoteUse();  // Other things lead there, too.
    });
    Host().SetActive(false);
    // The animals are there by then.
    bus->Subscribe<HideLoadingScreenMessage>(this, [this](const auto&) {
        Host().SetActive(IsUseful());
        const Service<IUserManager> player;  // A screen without a game has none.
        newSign->SetShown(calls && player && WasAnnounced(Setting().c_str(), New));
        isPlaying = true;
    });
    // Back to the state of OnAwake, so that progress messages change nothing until a loading
    // screen has ended again.
    bus->Subscribe<DeInitializeApplicationMessage>(this, [this](const auto&) {
        newSign->SetShown(false);
        Host().SetActive(false);
        isPlaying = false;
    });
    bus->Subscribe<XpChanged>(this, &LaterMenuButton::OnProgress);
    bus->Subscribe<LevelUp>(this, &LaterMenuButton::OnProgress);
}

void LaterMenuButton::NoteUse() {
    if (newSign->Shown()) SetIsNew(false);
}

// Whoever hasn't tapped it yet finds the sign the next day, too.
void LaterMenuButton::SetIsNew(bool value) {
    newSign->SetShown(value);
    RememberAnnounced(Setting().c_str(), value ? New : "");
}

// With level 3 and no constant this is "menu_button_3"; with the constant guild_min_level it is
// "menu_button_guild_min_level".
std::string LaterMenuButton::Setting() const {
    return "menu_button_" + (constant.empty() ? std::to_string(level) : constant);
}

// What the client hears of while it starts is no progress.
void LaterMenuButton::OnProgress() {
    // A part that is already there doesn't grow a second time or get its sign back at every
    // further level.
    if (Host().Active() || !isPlaying || !IsUseful()) return;
    Host().SetActive(true);
    if (calls) SetIsNew(true);
    TweenFrom(Host(), TweenProperty::Scale, {0.3F, 0.3F, 1}, {.Duration = 0.6F, .Shape = Ease::BackOut});
    IgnoreFirstTaps(Host());
}

// A constant that the back end has takes precedence over level. The animals are counted only when
// the level isn't reached: 30 are enough, 29 are not.
bool LaterMenuButton::IsUseful() const {
    constexpr size_t LargeZoo = 30;  // Animals.
    const Service<IInstanceManager> parks;
    if (!parks) return true;  // A screen without one.
    const bool isReached =
        Const::Has(constant) ? Const::HasReachedLevel(constant) : Service<IUserLevelProvider>()->Level().Level >= level;
    if (isReached) return true;
    return parks->Own().EntityManager->GetEntitiesOfType(GameEntityType::Animals).size() >= LargeZoo;
}

}  // namespace Verantis::Pavilo
