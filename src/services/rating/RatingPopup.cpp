/*
 * Lets the player pick a number of stars and hands it to the rating manager. Choose and
 * ProcessData both go through SetRating, which keeps the number, the stars and the button in step.
 */
#include "services/rating/RatingPopup.h"

#include "engine/data/Text.h"
#include "engine/widgets/Button.h"
#include "engine/widgets/Image.h"

namespace Verantis::Pavilo {

static const Views<RatingPopup> knownRatingPopup;

void RatingPopup::Bind(Bindings& bind) {
    bind("Star", starSprites)("Toggle", toggle)("Button", button);
    bind("Choose", &RatingPopup::Choose)("OnOkay", &RatingPopup::OnOkay)("OnClose", &RatingPopup::OnClose);
}

void RatingPopup::ProcessData(RatingNotificationData& /*data*/) {
    toggle->SetValue(false);
    SetRating(0);
}

// Text that is no whole number counts as 0, which disables the button.
void RatingPopup::Choose(const std::string& stars) { SetRating(static_cast<int>(ParseWhole(stars).value_or(0))); }

void RatingPopup::SetRating(int rating) {
    ratingValue = rating;
    for (int star = 0; star < std::ssize(starSprites); ++star) {
        // Stars count from 0, so a rating of 3 lights 0, 1 and 2.
        starSprites[star]->SetSpriteName(star < rating ? "Tamb_Star" : "Tamb_Star_inactive");
    }
    button->SetUsable(rating > 0);
}

void RatingPopup::OnOkay() {
    ratingManager->Rate(ratingValue);
    // Closing this way also honours the toggle, whatever the rating was.
    OnClose();
}

void RatingPopup::OnClose() {
    if (toggle->Value()) ratingManager->DontShowAgain();
    Close();
}

}  // namespace Verantis::Pavilo
