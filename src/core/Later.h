#pragma once

#include <algorithm>
#include <functional>

#include "core/Initializer.h"

namespace Verantis::Core {

// What a manager does later, once. A new date replaces the one before, and the manager's reset ends it.
//
//     Later asking{this, [this] { service->getOffers(); }};  // A member.
//     asking.In(30);
class Later {
public:
    Later(InitializableService* manager, std::function<void()> action) : manager(manager), action(std::move(action)) {}

    void In(double seconds);      // Of real time; 0: in the next frame.
    void Within(double seconds);  // Unless it comes earlier anyway.
    bool IsComing() const { return coming.Running(); }
    void Cancel() { coming.Stop(); }

private:
    InitializableService* manager;
    std::function<void()> action;
    double due = 0;
    TaskHandle coming;
};

// Between tries that go on failing. It doubles each time.
class GrowingPause {
public:
    GrowingPause(double shortest, double longest) : shortest(shortest), longest(longest) {}
    double Next() { return last = std::clamp(2 * last, shortest, longest); }  // In seconds.
    void Reset() { last = 0; }

private:
    double shortest, longest;
    double last = 0;
};

}  // namespace Verantis::Core
