#pragma once

#include <memory>
#include <vector>

#include "core/MessageBus.h"
#include "social/friends/IFriendsManager.h"

namespace Verantis::Pavilo {

class FriendTaskPin;
class IInstanceManager;
struct FriendTask;
struct Instance;

// One visit to a friend's park, from the tap that leads there until the player leaves: the jobs, and their pins.
class FriendParkVisit : public Object, public IFriendsUiSubject {
public:
    FriendParkVisit(FriendPointer visited, IMessageBus* bus, IInstanceManager* instances);
    ~FriendParkVisit() override;

    Event<> OnFailed;  // The player stays at home, and has been told.
    void Execute();
    void UpdateJobs(int jobsDone);  // To the count of the back end.

    const FriendPointer& Friend() const override { return visited; }
    int TotalJobs() const override { return static_cast<int>(tasks.size()); }
    int JobsDone() const override;
    void GoBack() override;
    void FocusPin() override;
    void GoOn() override;

private:
    void Begin();
    std::vector<FriendTask> ChooseJobs(const Instance& park) const;
    void Add(const FriendTask& job, bool done);
    void ShowPins();
    FriendTaskPin* Find(bool done) const;

    const FriendPointer visited;
    IMessageBus* bus;
    IInstanceManager* instances;
    std::vector<std::shared_ptr<FriendTaskPin>> tasks;
    bool leaving = false;
};

}  // namespace Verantis::Pavilo
