#pragma once

#include <memory>
#include <string>

#include "cards/CardFilter.h"
#include "core/Listener.h"
#include "engine/data/Xml.h"

namespace Verantis::Pavilo {

// What ends a step of a tutorial: something that the player does so often, or that is so in their zoo.
class TutorialCondition : public Object, public Listener {
public:
    // Null, with a line in the log, for a kind that nobody knows.
    static std::unique_ptr<TutorialCondition> Create(IMessageBus* bus, const Xml& definition);

    const int Id;
    Event<> OnProgress;  // Also the last.
    int Progress() const { return progress; }
    void SetProgress(int value);
    bool Fulfilled() const { return progress >= target; }

    void Activate();
    void DeActivate() { StopListening(); }
    void Check();  // Some can be fulfilled already: nobody needs to close a window that isn't open.

private:
    struct Kind {
        std::string_view Name;
        void (TutorialCondition::*ListenFor)();
        bool (TutorialCondition::*IsSo)() const = nullptr;
    };
    static const Kind Kinds[];
    TutorialCondition(IMessageBus* bus, const Kind& kind, const Xml& definition);

    void ForWindowOpened();
    void ForWindowClosed();
    void ForPopupClosed();
    void ForCardSelected();
    void ForBuilt();
    void ForCardBought();
    void ForVisitors();
    void ForTutorialButton();
    void ForPin();
    bool WindowIsOpen() const;
    bool WindowIsClosed() const { return !WindowIsOpen(); }
    bool NoPinIsLeft() const;
    bool AllPlaced() const;
    bool StandsInPark() const;
    bool HasVisitors() const;

    bool CardMatches(const VOCard& card) const;
    void CountCard(const VOCard& card, int amount = 1);
    void CountIf(bool fits) { SetProgress(progress + (fits ? 1 : 0)); }

    const Kind& kind;
    std::string wanted;     // The name of a window, a button or a pin.
    std::string wantedSub;  // Of a button; empty: any.
    CardFilter cards;
    int target = 1;
    int progress = 0;
};

}  // namespace Verantis::Pavilo
