/*
 * Passes questions and changes about ignored players to the service and turns the answers into
 * events or popups. The two changes are answered through listeners set up in InitializeSelf, which
 * must run first or nobody here hears the result, whereas a page gets its own receiver with each
 * call.
 */
#include "social/friends/IgnoreManager.h"

#include "core/ServiceManager.h"
#include "engine/draw/Text.h"
#include "social/friends/IgnoreService.h"
#include "ui/popups/Popups.h"
#include "ui/popups/StandardPopup.h"

namespace Verantis::Pavilo {

static const Offer<IgnoreManager> offerIgnoreManager;

void IgnoreManager::InitializeSelf() {
    Listen(service->ignoreByName.OnComplete, [this](const IgnoreUserByNameResult& answer) {
        if (answer.Success) return OnIgnoreUserComplete();
        bus->Publish(ShowErrorMessage(this, WithoutMarkup(answer.Reason)));
    });
    Listen(service->removeIgnore.OnComplete, [this](bool removed) {
        // A plain false carries no reason, so it gets the same popup as a failed call.
        if (removed) return OnRemoveIgnoredUserComplete();
        TellFailure();
    });
    Listen(service->ignoreByName.OnError, &IgnoreManager::TellFailure);
    Listen(service->removeIgnore.OnError, &IgnoreManager::TellFailure);
}

void IgnoreManager::TellFailure() { bus->Publish(ShowFailure(this)); }

void IgnoreManager::GetIgnores(int count, int offset) {
    const auto receive = lastQuestion.Only([this](const GetIgnoredUsersResult& page) { OnGetIgnoresComplete(page); });
    service->getIgnoredUsers.Call(this, receive, {}, count, offset);
}
void IgnoreManager::CreateIgnoreByUsername(const std::string& name) { service->ignoreByName(name); }
void IgnoreManager::RemoveIgnore(int userId) { service->removeIgnore(userId); }

}  // namespace Verantis::Pavilo
