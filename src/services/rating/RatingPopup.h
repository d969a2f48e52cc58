/*
 * Declares the popup that asks for a rating and the data it is shown with. The data fills in its
 * own title, icon and priority when it is made, so whoever shows the popup has nothing to add.
 */
#pragma once

#include <vector>

#include "services/rating/RatingManager.h"
#include "ui/popups/AbstractNotification.h"

namespace Verantis::Pavilo {

struct RatingNotificationData : INotificationData {
    RatingNotificationData() {
        Title = Loca::Get("label_ratingtitle");
        Icon = "Tamb_Star";
        Priority = PopupPriority::PriorityEmailReminder;
        ShowInForeignPark = true;
    }
    bool ShowWhenWindowOpen() const override { return false; }
};

class RatingPopup : public AbstractNotification<RatingNotificationData> {
public:
    void Bind(Bindings& bind) override;

protected:
    void ProcessData(RatingNotificationData& data) override;

private:
    void Choose(const std::string& stars);
    // The only method that changes ratingValue; setting the field directly would leave stars and
    // button behind.
    void SetRating(int rating);
    void OnOkay();
    void OnClose();

    Service<RatingManager> ratingManager;
    std::vector<Ref<Image>> starSprites;
    Ref<Toggle> toggle;  // No more questions.
    Ref<Button> button;
    int ratingValue = 0;  // 0: none yet.
};

}  // namespace Verantis::Pavilo
