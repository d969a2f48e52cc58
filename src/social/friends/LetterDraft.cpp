/*
 * Stores begun letters as JSON in the device settings, keyed by player and place, and stacks older
 * ones in places whose names end in _below.
 */
#include "social/friends/LetterDraft.h"

#include "backend/IUserManager.h"
#include "core/ServiceLocator.h"
#include "engine/app/Application.h"
#include "engine/data/Settings.h"

namespace Verantis::Pavilo {

namespace {

std::string KeyOf(const std::string& place) { return Service<IUserManager>()->KeyOfPlayer("letter_" + place); }

}  // namespace

// A subject such as "Re: Hello" without content does not count as begun.
bool LetterDraft::IsBegun() const { return !Content.empty() || (!Subject.empty() && !Subject.starts_with(AnswerMark)); }

void LetterDraft::Keep(const std::string& place) const {
    Settings& settings = Application::Current().GetSettings();
    if (IsBegun()) {
        settings.SetSecret(KeyOf(place), ToJson(*this).Compact());
    } else {
        settings.Remove(KeyOf(place));
    }
    settings.SaveSoon();
}

LetterDraft LetterDraft::At(const std::string& place) try {
    const std::string text = Application::Current().GetSettings().Secret(KeyOf(place));
    return text.empty() ? LetterDraft() : ReadJson<LetterDraft>(text);
} catch (const JsonError&) {
    return {};
}

static std::string Below(const std::string& place) { return place + "_below"; }

void LetterDraft::PutOnTop(const std::string& place) const {
    if (!IsBegun()) return;
    // With A on top and B below, putting C there moves B down first, then A, and then C takes the
    // place. The first place without a begun letter ends the chain.
    At(place).PutOnTop(Below(place));
    Keep(place);
}

LetterDraft LetterDraft::TakeFrom(const std::string& place) {
    const LetterDraft top = At(place);
    // Each lower letter moves up one place. Keep clears the last one, as it removes a draft that
    // is not begun.
    if (top.IsBegun()) TakeFrom(Below(place)).Keep(place);
    return top;
}

}  // namespace Verantis::Pavilo
