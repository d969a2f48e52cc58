#include "services/ads/VideoAdPopups.h"

#include "engine/app/Application.h"
#include "engine/data/Settings.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/ProgressBar.h"
#include "services/IAdsManager.h"

namespace Verantis::Pavilo {

static const Views<VideoAdsPopup, TessalyVideoAdHandler, VideoAdsConfirmPopup> known;

void VideoAdsPopup::Bind(Bindings& bind) {
    bind("DescriptionText", descriptionText)("DescriptionLower", descriptionLower)("Reward", reward);
    bind("ProgressBar", progressBar)("ProgressBarLabel", progressBarLabel)("Picture", picture);
}

void VideoAdsPopup::ProcessData(VideoAdsNotificationData& data) {
    descriptionText->SetText(data.Content);
    descriptionLower->SetText(data.SubTitle);
    descriptionLower->SetShown(!data.SubTitle.empty());
    const int parts = data.Card ? data.Card->Parts.value_or(0) : 0;
    reward->SetShown(parts > 0);
    if (parts < 1) return;
    picture->SetCard(data.Card);
    progressBarLabel->SetText(std::to_string(data.Card->Count()) + "/" + std::to_string(parts));
    progressBar->SetValue(static_cast<float>(data.Card->Count()) / static_cast<float>(parts));
}

void TessalyVideoAdHandler::Bind(Bindings& bind) {
    bind("OnClickedActivate", &TessalyVideoAdHandler::OnClickedActivate);
}

void TessalyVideoAdHandler::OnClickedActivate() {
    Engine::Settings& settings = Application::Current().GetSettings();
    settings.SetText(VideoAdsActivatedKey, "true");
    settings.TrySave();
    CloseInstant();
    Service<IAdsManager>()->OnShowVideoAdPopup();
}

void VideoAdsConfirmPopup::Bind(Bindings& bind) { bind("Question", question)("OnYes", &VideoAdsConfirmPopup::OnYes); }

void VideoAdsConfirmPopup::ProcessData(INotificationData& /*data*/) {
    const CardPointer card = Service<IAdsManager>()->GetRewardCard();
    question->SetShown(card != nullptr);
    if (card)
        question->SetText(Loca::Get("videoads_confirm_question", {{"amount", "1"}, {"card", card->Translation()}}));
}

void VideoAdsConfirmPopup::OnYes() {
    CloseInstant();
    Service<IAdsManager>()->ShowConfirm();
}

}  // namespace Verantis::Pavilo
