#pragma once

#include <string>
#include <vector>

#include "engine/data/JsonRecord.h"

namespace Verantis::Pavilo {

// A letter that the player has begun. It stays on the device until it is sent or thrown away, however the game ends.
struct LetterDraft {
    std::string Recipient;        // As its writer names them.
    std::vector<int> Recipients;  // By their user ids, when it is for several.
    std::string Subject;
    std::string Content;

    bool IsBegun() const;  // Otherwise nothing is lost with it.

    // Each writer has a place of its own.
    void Keep(const std::string& place) const;
    static LetterDraft At(const std::string& place);
    // Several lie there, the latest on top.
    void PutOnTop(const std::string& place) const;
    static LetterDraft TakeFrom(const std::string& place);

    void Fields(Engine::JsonFields& json) {
        json("recipient", Recipient)("recipients", Recipients)("subject", Subject)("content", Content);
    }
};

inline constexpr const char* AnswerMark = "Re: ";  // Before the subject of the letter that is answered.

}  // namespace Verantis::Pavilo
