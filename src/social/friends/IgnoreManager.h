#pragma once

#include "backend/LastQuestion.h"
#include "core/Initializer.h"
#include "social/friends/IgnoreRecords.h"

namespace Verantis::Pavilo {

class IgnoreService;

// The list of those whom the player ignores is the back end's. This asks for pages of it and changes it.
class IgnoreManager : public InitializableService {
public:
    IgnoreManager(IMessageBus* bus, IgnoreService* service) : InitializableService(bus), service(service) {}

    InitPriority Priority() const override { return InitPriority::Done; }

    void GetIgnores(int count, int offset);
    void CreateIgnoreByUsername(const std::string& name);
    void RemoveIgnore(int userId);

    Event<const GetIgnoredUsersResult&> OnGetIgnoresComplete;
    Event<> OnIgnoreUserComplete;
    Event<> OnRemoveIgnoredUserComplete;

protected:
    void InitializeSelf() override;

private:
    void TellFailure();

    IgnoreService* service;
    LastQuestion lastQuestion;
};

}  // namespace Verantis::Pavilo
