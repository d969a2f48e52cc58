#include "ui/popups/StandardPopup.h"

namespace Verantis::Core {

class StandardNotification;

ShowPopupMessage Popup(Object* sender, StandardPopup popup) {
    auto data = std::make_shared<StandardNotificationData>();
    data->Title = std::move(popup.Title);
    data->SubTitle = std::move(popup.SubTitle);
    data->Content = std::move(popup.Content);
    data->Icon = std::move(popup.Icon);
    data->Picture = std::move(popup.Picture);
    data->IconOverlay = std::move(popup.IconOverlay);
    data->FixedImageHeight = popup.FixedImageHeight;
    data->FixedImageAspect = popup.FixedImageAspect;
    data->IconOffset = popup.IconOffset;
    data->Price = popup.Price;
    data->ExchangePrice = popup.ExchangePrice;
    data->AdditionalData = std::move(popup.AdditionalData);
    data->Closes = popup.Closes;
    data->OnClose = std::move(popup.OnClose);
    data->NeedsOnClose = popup.NeedsOnClose;
    data->Priority = popup.Priority;
    data->ShowInForeignPark = popup.ShowInForeignPark;
    return Popup<StandardNotification>(sender, std::move(data), std::move(popup.Buttons));
}

}  // namespace Verantis::Core
