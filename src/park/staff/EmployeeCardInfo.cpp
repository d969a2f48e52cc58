#include "park/staff/EmployeeCardInfo.h"

#include "cards/ICardManager.h"
#include "core/MessageBus.h"
#include "core/ServiceLocator.h"
#include "ui/windows/Navigate.h"

namespace Verantis::Pavilo {

class EmployeeWindow;

void EmployeeCardInfo::UseSpecialCard(Object* sender) {
    Service<IMessageBus>()->Publish(OpenWindow<EmployeeWindow>(sender));
}

CardPointer EmployeeCardInfo::FindCardFor(const VOEmployee& employee) {
    for (const CardPointer& card : Service<ICardManager>()->GetUserCards()) {
        const auto info = card->GetCardInfo<EmployeeCardInfo>();
        if (info && info->EmployeeId == employee.Id && card->Count() > 0) return card;
    }
    return nullptr;
}

}  // namespace Verantis::Pavilo
