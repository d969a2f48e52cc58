#include "park/placement/MissingPath.h"

#include <algorithm>

#include "cards/CardImage.h"
#include "cards/ICardManager.h"
#include "cards/ShopWindowAction.h"
#include "cards/UseCard.h"
#include "park/view/InputManager.h"
#include "ui/popups/BannerNotification.h"
#include "ui/popups/StandardPopup.h"

namespace Verantis::Pavilo {

class ShopWindow;

namespace {

constexpr const char* Cheapest = "ground_path_sand";

CardPointer OwnedPath() {
    const std::vector<CardPointer> cards = Service<ICardManager>()->GetUserCards();
    const auto found = std::ranges::find_if(cards, [](const CardPointer& card) {
        return card->Count() > 0 && card->Name.starts_with("ground_path") && !card->Name.ends_with("none");
    });
    return found == cards.end() ? nullptr : *found;
}

// Its first piece comes up at the nearest path.
void LayPath(INotification&) {
    Engine::Object* input = &*Service<InputManager>();
    if (const CardPointer path = OwnedPath()) return UseCard(input, path, false);
    const auto action = std::make_shared<ShopWindowAction>(Service<ICardManager>()->GetCardByName(Cheapest));
    Service<IMessageBus>()->Publish(OpenWindow<ShopWindow>(input, action));
}

}  // namespace

void OfferPath(Engine::Object* sender, bool hasRoom) {
    const CardPointer path = Service<ICardManager>()->GetCardByName(Cheapest);
    const auto data = std::make_shared<INotificationData>(
        PopupData{.Title = Loca::Get("placement_no_path"),
                  .Content = Loca::Get(hasRoom ? "placement_no_path_text" : "placement_no_room_for_path"),
                  .Picture = [path](Image& image) { CardImage::Show(image, path); },
                  .ClosesAfter = 8});
    const NotificationButtons buttons =
        hasRoom ? NotificationButtons{{TextButton("placement_lay_path", LayPath)}} : NoButtons;
    Service<IMessageBus>()->Publish(Popup<BannerNotification>(sender, data, buttons));
}

}  // namespace Verantis::Pavilo
