#pragma once

#include <memory>

#include "park/life/PathNetwork.h"
#include "park/model/IEntityManager.h"
#include "park/model/ParkManager.h"
#include "park/model/PathManager.h"

namespace Verantis::Pavilo {

// A loaded park and everything that lives with it.
struct Instance {
    std::unique_ptr<IEntityManager> EntityManager;
    std::unique_ptr<PathManager> Paths;
    std::unique_ptr<Pavilo::PathNetwork> PathNetwork;
    std::unique_ptr<ParkManager> Park;
    bool IsOwn = false;
};

// While it lives, objects are made for the player's own park, whichever is shown: answers may come during a visit.
class MakesForOwnPark {
public:
    MakesForOwnPark() { ++Count; }
    ~MakesForOwnPark() { --Count; }
    MakesForOwnPark(const MakesForOwnPark&) = delete;
    static inline int Count = 0;
};

// The client shows one park at a time: the player's own, or that of a friend who is being visited.
class IInstanceManager {
public:
    virtual ~IInstanceManager() = default;
    virtual Instance& Own() = 0;
    virtual Instance* Friend() = 0;  // Null without a visit.
    virtual Instance& Current() = 0;
    virtual bool Switching() const = 0;  // From one park to the other. A friend's is built meanwhile.

    bool IsOwn() { return Current().IsOwn; }
    // That the entity stands in; null outside of all parks.
    Instance* GetInstanceByGameEntity(const GameEntity& entity) {
        for (Instance* instance : {&Own(), Friend()}) {
            if (instance && instance->EntityManager.get() == &entity.EntityManager()) return instance;
        }
        return nullptr;
    }

    // Whether objects that are made now are made for the player's own park: that of a friend is built while the own one
    // is still shown.
    bool BuildsOwnPark() { return MakesForOwnPark::Count > 0 || Current().IsOwn != Switching(); }
};

}  // namespace Verantis::Pavilo
