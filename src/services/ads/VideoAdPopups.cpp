/*
 * Fills the popups around films: the offer with the progress of a card, the note about the level,
 * the consent before the first film and the question whether to see one now. Each binds its
 * widgets by name and fills them when its data comes. A yes to either of the last two closes the
 * popup and goes on to ShowConfirm of the ads manager. The first also leaves a mark in the
 * settings, while the question takes its words from a file on the content server.
 */
#include "services/ads/VideoAdPopups.h"

#include <algorithm>

#include "backend/IGameConstants.h"
#include "core/Launch.h"
#include "core/Logger.h"
#include "core/content/DownloadQueue.h"
#include "engine/app/Application.h"
#include "engine/data/JsonRecord.h"
#include "engine/data/Settings.h"
#include "engine/data/Text.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/ProgressBar.h"
#include "services/IAdsManager.h"
#include "services/languages/LanguageHelper.h"

namespace Verantis::Pavilo {

static const Views<VideoAdsPopup, VideoAdsLevelPopup, TessalyVideoAdHandler, VideoAdsConfirmPopup> knownVideoAdPopups;

void VideoAdsPopup::Bind(Bindings& bind) {
    bind("DescriptionText", descriptionText)("DescriptionLower", descriptionLower)("Reward", reward);
    bind("ProgressBar", progressBar)("ProgressBarLabel", progressBarLabel)("Picture", picture);
}

void VideoAdsPopup::ProcessData(VideoAdsNotificationData& data) {
    descriptionText->SetText(data.Content);
    descriptionLower->SetText(data.SubTitle);
    descriptionLower->SetShown(!data.SubTitle.empty());
    // No card and a card without a number of parts both give 0, which hides the reward.
    const int parts = data.Card ? data.Card->Parts.value_or(0) : 0;
    reward->SetShown(parts > 0);
    // From here on the card can't be null and parts is at least 1, so it can be divided by: 3 of
    // 10 parts show "3/10" and fill the bar to 0.3.
    if (parts < 1) return;
    picture->SetCard(data.Card);
    progressBarLabel->SetText(std::to_string(data.Card->Count()) + "/" + std::to_string(parts));
    progressBar->SetValue(static_cast<float>(data.Card->Count()) / static_cast<float>(parts));
}

// Without the constant it is 0, which sets no limit.
int VideoAdsLevelPopup::MinimumLevel() { return Const::GetWholeOr("videoad_min_level", 0); }

void VideoAdsLevelPopup::Bind(Bindings& bind) {
    bind("DescriptionText", descriptionText)("Level", level)("LevelLabel", levelLabel);
}

void VideoAdsLevelPopup::ProcessData(INotificationData& data) {
    descriptionText->SetText(data.Content);
    // With no limit the level is hidden, so the "0" that its label gets isn't seen.
    level->SetShown(MinimumLevel() > 0);
    levelLabel->SetText(std::to_string(MinimumLevel()));
}

void TessalyVideoAdHandler::Bind(Bindings& bind) {
    bind("OnClickedActivate", &TessalyVideoAdHandler::OnClickedActivate);
}

// The player may have said yes while a second one was waiting.
void TessalyVideoAdHandler::OnShown() {
    // Closes without calling ShowConfirm, as the yes in the other popup has already done that.
    if (Application::Current().GetSettings().Text(VideoAdsActivatedKey) == "true") CloseInstant();
}

void TessalyVideoAdHandler::OnClickedActivate() {
    Settings& settings = Application::Current().GetSettings();
    // OnShown compares with exactly this text, so both must change together.
    settings.SetText(VideoAdsActivatedKey, "true");
    settings.TrySave();
    CloseInstant();
    Service<IAdsManager>()->ShowConfirm();  // Who says yes has asked for a film before.
}

// --- The question

namespace {

struct LanguageEntry {
    std::string Langcode, Question, Note, Part1, Part2, Yes, No;
    void Fields(JsonFields& json) {
        json("Langcode", Langcode)("Question", Question)("Note", Note)("Part1", Part1)("Part2", Part2);
        json("Yes", Yes)("No", No);
    }
};

// Some languages go by the country there, as on the pages of the house.
const LanguageEntry* FindEntry(const std::vector<LanguageEntry>& entries) {
    const std::string language = Loca::Language();
    // The order is the preference: the first code that has an entry wins, and English comes last
    // for languages with none of their own.
    for (const std::string& code : {Tessaly::LanguageHelper::GetLanguageCode(language),
                                    Tessaly::TessalyLanguageHelper::GetLanguageCode(language), std::string("EN")}) {
        const auto found = std::ranges::find(entries, code, &LanguageEntry::Langcode);
        // Points into the caller's list and is valid only as long as that is; ShowTexts keeps it
        // in entries until the labels are set.
        if (found != entries.end()) return &*found;
    }
    return nullptr;
}

}  // namespace

void VideoAdsConfirmPopup::Bind(Bindings& bind) {
    bind("UpperLabel", upperLabel)("MiddleLabel", middleLabel)("LowerLabel", lowerLabel);
    bind("YesButtonLabel", yesButtonLabel)("NoButtonLabel", noButtonLabel)("OnYes", &VideoAdsConfirmPopup::OnYes);
}

// Until the words have come the layout's own must do.
void VideoAdsConfirmPopup::ProcessData(INotificationData& /*data*/) {
    Service<TextLoader>()->Load(this, Launch::CdnUrl + "misc/videoads/Language.json",
                                [this](const std::string& languages) { ShowTexts(languages); });
}

// The try spans the whole function. Reading comes first, so words that can't be parsed leave every
// label as it was and only reach the log.
void VideoAdsConfirmPopup::ShowTexts(const std::string& languages) try {
    const auto entries = ReadJson<std::vector<LanguageEntry>>(languages);
    const LanguageEntry* texts = FindEntry(entries);
    const CardPointer card = Service<IAdsManager>()->GetRewardCard();
    // Without an entry or a card no label is touched, so the popup never mixes the layout's words
    // with those of the file.
    if (!texts || !card) return;
    // The amount is fixed at 1; the name of the card stands where a currency would.
    upperLabel->SetText(ReplaceTokens(texts->Question, {{"AMOUNT", "1"}, {"CURRENCY", card->Translation()}}));
    middleLabel->SetText(texts->Note);
    // Trimming takes away the line break that an empty part would leave at the start or the end.
    lowerLabel->SetText(std::string(Trim(texts->Part1 + "\n" + texts->Part2)));
    yesButtonLabel->SetText(texts->Yes);
    noButtonLabel->SetText(texts->No);
} catch (const JsonError& error) {
    Logger::Log(std::string("[Ads]The question for a film can't be read: ") + error.what(), LogLevel::Warning);
}

void VideoAdsConfirmPopup::OnYes() {
    // Unlike OnClickedActivate this stores nothing, so a yes here holds for this one film.
    CloseInstant();
    Service<IAdsManager>()->ShowConfirm();
}

}  // namespace Verantis::Pavilo
