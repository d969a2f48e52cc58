#pragma once

#include <optional>
#include <string>
#include <vector>

#include "core/MessageBus.h"
#include "core/ServiceLocator.h"
#include "engine/layout/Bindings.h"
#include "engine/layout/Layouts.h"
#include "engine/widgets/View.h"

namespace Verantis::Core {

// The base of every view of the game: windows, popups, tiles of lists, the menu. What happens to it, and what to
// override for it (call the base first):
//
//     made           RegisterServices, OnAwake        its controls are bound already
//     shown          Init, and LateInit a moment later
//     hidden         DeInit; then its subscriptions end
//
// Views open popups and windows by messages only.
class ViewModelBehavior : public Engine::View {
public:
    void OnCreated() final;
    void OnEnabled() final;
    void OnDisabled() final;

protected:
    virtual void RegisterServices();  // Subclasses get their own: cards = ServiceLocator::Get<ICardManager>();
    virtual void OnAwake() {}
    virtual void Init() {}
    virtual void LateInit() {}
    virtual void DeInit() { StopTimer(); }

    // Calls OnTimerTick again and again, for the first time after that many seconds of game time.
    void StartTimer(float seconds);
    void StopTimer();
    virtual void OnTimerTick() {}

    // The subscription lasts until the view is hidden:
    //     AddSubscribtionForCleanup(bus->Subscribe<LevelUp>(this, [this](const LevelUp&) { Refresh(); }));
    void AddSubscribtionForCleanup(MessageSubscriptionToken token) { tokens.push_back(std::move(token)); }

    // A text to be confirmed. Without a title it is bad news.
    void ShowPopup(const std::string& text, const std::optional<std::string>& title, const std::string& icon);

    IMessageBus* bus = nullptr;

private:
    Engine::Task TimerEvent();

    std::vector<MessageSubscriptionToken> tokens;
    float timerInterval = 0;
};

// The view of that class among the children of an object. At its first use it is made, inactive, from the layout of its
// class's name. Null when nobody has written it yet: then the log says so.
Engine::View* FindOrMakeView(Engine::SceneObject& parent, Engine::TypeId type);
Engine::View* FindView(const Engine::SceneObject& parent, Engine::TypeId type);

}  // namespace Verantis::Core
