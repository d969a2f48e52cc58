/*
 * Ties cards to employees: using one opens the employee window for its EmployeeId, and FindCardFor
 * looks up a card for a given offer.
 */
#include "park/staff/EmployeeCardInfo.h"

#include "cards/ICardManager.h"
#include "core/MessageBus.h"
#include "core/ServiceLocator.h"
#include "park/staff/EmployeeWindowAction.h"

namespace Verantis::Pavilo {

class EmployeeWindow;

void EmployeeCardInfo::UseSpecialCard(Object* sender) {
    Service<IMessageBus>()->Publish(
        OpenWindow<EmployeeWindow>(sender, std::make_shared<EmployeeWindowAction>(EmployeeId)));
}

CardPointer EmployeeCardInfo::FindCardFor(const VOEmployee& employee) {
    for (const CardPointer& card : Service<ICardManager>()->GetUserCards()) {
        // A card counted down to 0 is passed over, even while it is still in the list.
        const auto info = card->GetCardInfo<EmployeeCardInfo>();
        if (info && info->EmployeeId == employee.Id && card->Count() > 0) return card;
    }
    return nullptr;
}

}  // namespace Verantis::Pavilo
