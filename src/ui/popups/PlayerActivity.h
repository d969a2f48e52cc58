#pragma once

#include <string>

#include "core/MessageBus.h"

namespace Verantis::Core {

// What the player does just now. It decides which popups may speak.
class PlayerActivity : public Object {
public:
    enum class Kind { Watches, Places, IsInWindow, Chooses, Learns, Rests };

    void Follow(IMessageBus& bus);
    void Forget();  // A restart.
    void OnFrame();
    Kind Now() const;
    bool Writes() const;                                    // Also while they think of the next word.
    static double LastTouch();                              // On the real-time clock.
    double EndOfRow() const { return endOfRow; }            // Of signs that they tap: until then the next one may come.
    void NoteSign();                                        // They have tapped one.
    void LetWatch(double seconds);                          // What happens on the screen.
    void SetIsChoosing(bool value) { isChoosing = value; }  // In the menu of something in the park.
    void SetHandsAreFull(bool value) { handsAreFull = value; }
    bool HandsAreFull() const { return handsAreFull; }

private:
    static constexpr double LongAgo = -1000;

    bool handsAreFull = false;
    bool isChoosing = false;
    bool isLoading = true;  // The game, or a friend's park.
    bool takesPicture = false;
    double watchesUntil = LongAgo;
    double lastSign = LongAgo;
    double endOfRow = LongAgo;
    const void* fieldWithCursor = nullptr;
    std::string written;         // There.
    double writtenAt = LongAgo;  // The last letter.
};

}  // namespace Verantis::Core
