/*
 * Turns a card into an action: a special card runs its own code, fodder goes to the drag and drop
 * manager, and the rest become input modes, for the vivarium while its view exists, else for the
 * park. Kept modes count against the copies owned, and further use is refused once they reach that
 * number. The celebration popup ends in the same path.
 */
#include "cards/UseCard.h"

#include <algorithm>

#include "cards/CardImage.h"
#include "cards/CardMessages.h"
#include "core/ILocalization.h"
#include "core/ServiceLocator.h"
#include "park/placement/CardPlacementInputMode.h"
#include "park/placement/DragDropManager.h"
#include "ui/popups/StandardPopup.h"
#include "ui/windows/BaseWindow.h"
#include "ui/windows/Navigate.h"
#include "ui/windows/Navigator.h"
#include "vivarium/VivariumPlacement.h"

namespace Verantis::Pavilo {

bool IsUsedUp(const VOCard& card) {
    const auto underWay = std::ranges::count(Service<InputManager>()->Kept(), card.Id, &InputMode::CardId);
    // With 2 copies and 2 kept modes this is true, with 1 kept mode false. Without the first test
    // a count of 0 would be used up even with nothing under way, as 0 >= 0 holds.
    return underWay > 0 && underWay >= card.Count();
}

void UseCard(Object* sender, const CardPointer& card, bool dragged, const CardPointer& next) {
    if (IsUsedUp(*card)) return;
    if (const auto special = card->GetCardInfo<SpecialCard>()) {
        special->UseSpecialCard(sender);
    } else if (card->Type == CardType::Fodder) {
        const Service<DragDropManager> manager;
        dragged ? manager->DoDragDrop(card) : manager->DoClickClick(card);
    } else {
        // Read before the new mode starts, since the current mode may be another afterwards. Null
        // unless a placement is going on.
        const auto held = std::dynamic_pointer_cast<PlacementMode>(Service<InputManager>()->GetCurrentInputMode());
        const auto mode = IVivariumView::Instance ? MakeVivariumPlacement(card) : MakePlacementMode(card, dragged);
        if (mode) mode->Then(next);
        if (mode && !next && held && held->CardId() == card->Id)
            mode->ThenAsAfter(*held);  // Taken from the bar once more.
        if (mode) Service<InputManager>()->StartInputMode(mode);
        if (card->Type == CardType::Npc && !dragged) return;  // It is on its way, and in nobody's hand.
    }
    // Also reached when no mode could be made, so the message doesn't prove that a placement has
    // begun.
    Service<IMessageBus>()->Publish(CardSelectedMessage(sender, card));
}

void CelebrateCard(const CardPointer& card) {
    // Holds its own copy of the pointer: the button is pressed after this call, when the reference
    // may be gone.
    const auto use = [card](INotification&) {
        auto& sender = *Service<InputManager>();
        const BaseWindow* window = Need(Navigator::Instance()).CurrentBaseWindow();  // Not back to the one before it.
        if (window)
            Service<IMessageBus>()->Publish(Navigate(&sender, TypeId::OfObject(*window), NavigateAction::Close));
        UseCard(&sender, card, false);
    };
    Service<IMessageBus>()->Publish(
        Popup(&*Service<InputManager>(),
              {.Title = Loca::Get("card_bought_message", {{"amount", 1}, {"card", card->Translation()}}),
               .Content = card->Description(),
               .Picture = CardImage::Of(card),
               .ShowFireworks = true},
              {TextButton("shop_place", use), TextButton("alert_button_ok")}));
}

}  // namespace Verantis::Pavilo
