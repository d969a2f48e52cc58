/*
 * Builds the popup for a window whose building is missing. CardOfBuilding finds the card to name
 * and picture, and IsUnderConstruction decides whether a way to the shop is offered. The buttons
 * and OnClose share one callback that closes the window.
 */
#include "cards/MissingBuilding.h"

#include <algorithm>

#include "cards/CardImage.h"
#include "cards/CardUtils.h"
#include "cards/NearestCard.h"
#include "cards/ShopWindowAction.h"
#include "core/ILocalization.h"
#include "core/ServiceLocator.h"
#include "park/definitions/IFactoryManager.h"
#include "park/model/IInstanceManager.h"
#include "park/model/ParkManager.h"
#include "park/objects/KindFactories.h"
#include "ui/popups/NotificationButton.h"
#include "ui/popups/StandardPopup.h"
#include "ui/windows/BaseWindow.h"

namespace Verantis::Pavilo {

class ShopWindow;

CardPointer CardOfBuilding(BuildingType type) {
    return NearestCard<BuildingFactory>([type](const auto& building) { return building.Type == type; });
}

static void ShowInShop(Object& sender, const CardPointer& card) {
    const auto action = std::make_shared<ShopWindowAction>(card);
    Service<IMessageBus>()->Publish(OpenWindow<ShopWindow>(&sender, action));
}

static bool IsUnderConstruction(BuildingType type) {
    const auto& kinds = Service<IFactoryManager>()->GetFactory<BuildingFactory>()->Templates;
    return std::ranges::any_of(Service<IInstanceManager>()->Own().Park->GetAllBuildingsUnderConstruction(),
                               [&](const VOBuilding* building) {
                                   // A building carries just the id of its template, so the type
                                   // is looked up there; ids without a template are passed over.
                                   const auto kind = kinds.GetTemplate(building->BuildingId);
                                   return kind && kind->Type == type;
                               });
}

void AskForBuilding(BaseWindow& window, BuildingType type, const char* text, std::function<void()> close) {
    const CardPointer card = CardOfBuilding(type);
    // The callback runs after this function has returned, so it owns close and holds the window by
    // Ref. If the window is gone or inactive by then, close is not called.
    const auto back = [window = Ref(&window), close = std::move(close)](INotification&) {
        if (window && window->Host().Active()) close();
    };
    const auto toShop = [card, back](INotification& popup) {
        // The window closes before the shop is asked for.
        back(popup);
        ShowInShop(dynamic_cast<Object&>(popup), card);
    };
    std::vector buttons = {TextButton("alert_button_back", back)};
    const bool isBegun = IsUnderConstruction(type);
    if (isBegun) {
        text = "popup_unlock_feature_construction";
    } else {
        // Inserted at the front, so the shop button precedes the back button.
        buttons.insert(buttons.begin(), TextButton("alert_button_shop_goto_special_buildings", toShop));
    }
    std::string content = Loca::Get(text, {{"requirement", card ? card->Translation() : std::string()}});
    // The level is added just for a card that the player has none of and that is sold from a
    // higher level on. A null card leaves the name in the text empty.
    if (!isBegun && card && card->Count() == 0 && CardUtils::IsForLater(*card)) {
        content += " " + Loca::Get("popup_unlock_feature_level", {{"level", card->Price.MinLevel}});
    }
    Service<IMessageBus>()->Publish(Popup(&window,
                                          {.Title = Loca::Get("popup_unlock_feature_title"),
                                           .Content = content,
                                           .Picture = CardImage::Of(card),
                                           .OnClose = back,
                                           .NeedsOnClose = true},
                                          std::move(buttons)));
}

}  // namespace Verantis::Pavilo
