/*
 * Gathers flags and real-time stamps from bus messages, from callers and from a look at the
 * focused field in each frame, and derives from them what the player is doing. Nothing is timed by
 * a callback: a state ends when the clock passes its stamp, so Now and Writes can be asked at any
 * moment.
 */
#include "ui/popups/PlayerActivity.h"

#include <algorithm>
#include <utility>

#include "engine/app/Application.h"
#include "engine/widgets/Input.h"
#include "engine/widgets/TextInput.h"
#include "tasks/tutorial/ITutorialManager.h"
#include "ui/hud/LoadingScreenMessages.h"
#include "ui/hud/PictureModeMessages.h"
#include "ui/windows/Navigator.h"

namespace Verantis::Core {

void PlayerActivity::Follow(IMessageBus& bus) {
    bus.Subscribe<ShowLoadingScreenMessage>(this, [this](const auto&) { isLoading = true; });
    bus.Subscribe<HideLoadingScreenMessage>(this, [this](const auto&) { isLoading = false; });
    bus.Subscribe<PictureModeMessage>(this, [this](const auto& mode) { takesPicture = mode.IsOn; });
}

// Loading and picture mode stay as they are, since their own messages switch them.
void PlayerActivity::Forget() {
    isChoosing = false;
    watchesUntil = LongAgo;
}

PlayerActivity::Kind PlayerActivity::Now() const {
    constexpr double LongestChoice = 10;  // Seconds. Who leaves the menu open has chosen, or gone.
    // The first match wins, so the order is the rule: with something in hand and a window open the
    // answer is Places, not IsInWindow.
    if (isLoading || takesPicture || RealTime() < watchesUntil) return Kind::Watches;
    if (handsAreFull) return Kind::Places;
    if (Navigator::IsWindowOpen()) return Kind::IsInWindow;
    // After a last touch at 100 this holds until 110. The flag stays set, so another touch makes
    // it Chooses again.
    if (isChoosing && RealTime() < LastTouch() + LongestChoice) return Kind::Chooses;
    return Pavilo::InTutorial() ? Kind::Learns : Kind::Rests;
}

double PlayerActivity::LastTouch() { return Need(Input::Current()).LastUse(); }

// Everybody has their own rhythm.
void PlayerActivity::NoteSign() {
    constexpr double SlowestRow = 2;  // Seconds between two signs.
    constexpr double Unsteadiness = 1.3;
    const double sinceLast = RealTime() - std::exchange(lastSign, RealTime());
    // The exchange has already moved lastSign to now. Signs at 10 and 11.5 give a row that ends at
    // 11.5 + 1.3 * 1.5 = 13.45; a gap above two seconds leaves the old end.
    if (sinceLast <= SlowestRow) endOfRow = lastSign + Unsteadiness * sinceLast;
}

// A shorter wait never cuts off a longer one.
void PlayerActivity::LetWatch(double seconds) { watchesUntil = std::max(watchesUntil, RealTime() + seconds); }

// Also with a keyboard on the screen. Whoever has just tapped a field is about to write.
void PlayerActivity::OnFrame() {
    const auto* field = dynamic_cast<const TextInput*>(Need(Input::Current()).Focus());
    // Noted even when nothing has focus, so coming back to the same field counts as a new start.
    // The pointer is only compared, as the field may be gone.
    const bool isSame = std::exchange(fieldWithCursor, field) == field;
    if (!field || (isSame && field->Value() == written)) return;
    written = field->Value();
    writtenAt = RealTime();
}

bool PlayerActivity::Writes() const {
    constexpr double BetweenWords = 10;  // Seconds.
    return RealTime() < writtenAt + BetweenWords;
}

}  // namespace Verantis::Core
