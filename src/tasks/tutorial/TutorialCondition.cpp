/*
 * Watches for what ends a tutorial step and counts it up to a target. Create looks the type up in
 * a table of member functions: one listens for messages, the other, where there is one, asks
 * whether the goal is met already. Messages either add to the progress or make Check ask that
 * question, and both ways end in SetProgress. Activate doesn't ask by itself, so for goals met
 * beforehand Check has to be called as well.
 */
#include "tasks/tutorial/TutorialCondition.h"

#include <algorithm>

#include "backend/Statistics.h"
#include "cards/CardMessages.h"
#include "cards/CardService.h"
#include "cards/ICardManager.h"
#include "core/Logger.h"
#include "core/ServiceLocator.h"
#include "engine/base/Contains.h"
#include "engine/data/Text.h"
#include "park/life/VisitorManager.h"
#include "park/model/EntityMessages.h"
#include "park/model/IInstanceManager.h"
#include "park/model/ParkObjectDataProvider.h"
#include "park/model/PinModule.h"
#include "park/view/pins/PinLayer.h"
#include "tasks/tutorial/TutorialMessages.h"
#include "ui/parts/TutorialButton.h"
#include "ui/popups/Popups.h"
#include "ui/windows/Navigate.h"
#include "ui/windows/Navigator.h"

namespace Verantis::Pavilo {

using Condition = TutorialCondition;

// Each entry is a type as the definitions write it, how to listen and, for some, how to ask. Those
// without the last can only count messages, and Check leaves them alone. Conditions keep a
// reference to their entry, which holds because the table is static.
const Condition::Kind Condition::Kinds[] = {
    {"windowOpened", &Condition::ForWindowOpened, &Condition::WindowIsOpen},
    {"windowClosed", &Condition::ForWindowClosed, &Condition::WindowIsClosed},
    {"popupClosed", &Condition::ForPopupClosed},
    {"selectCard", &Condition::ForCardSelected},
    {"buildCard", &Condition::ForBuilt},
    {"placeAll", &Condition::ForBuilt, &Condition::AllPlaced},
    {"cardInPark", &Condition::ForBuilt, &Condition::StandsInPark},
    {"buyCard", &Condition::ForCardBought},
    {"visitorsInPark", &Condition::ForVisitors, &Condition::HasVisitors},
    {"tutorialButtonClicked", &Condition::ForTutorialButton},
    {"pinClicked", &Condition::ForPin, &Condition::NoPinIsLeft},
};

std::unique_ptr<TutorialCondition> TutorialCondition::Create(IMessageBus* bus, const Xml& definition) {
    const std::string type = definition.Child("type") ? definition.Child("type").Text() : "";
    const Kind* kind = std::ranges::find(Kinds, type, &Kind::Name);
    if (kind != std::end(Kinds)) return std::unique_ptr<Condition>(new Condition(bus, *kind, definition));
    Logger::Log("[Tutorial]No condition class found for type '" + type + "'", LogLevel::Warning);
    return nullptr;
}

static int ReadId(const Xml& definition) {
    const Xml id = definition.Child("id");
    const auto number = id ? ParseWhole(id.Text()) : std::nullopt;
    // The next line reads number without a test, so it relies on Fail not returning.
    if (!number) definition.Fail("a condition needs an <id>, a number");
    return static_cast<int>(*number);
}

TutorialCondition::TutorialCondition(IMessageBus* bus, const Kind& kind, const Xml& definition)
    : Listener(bus), Id(ReadId(definition)), kind(kind) {
    for (const Xml& param : definition.Children("param")) {
        const std::string name = param.Attribute("name");
        const std::string value = param.Attribute("value");
        // In "Ui.Shop.ShopWindow" the last dot is at 7, so the name starts at 8. Without a dot
        // npos + 1 wraps to 0 and the whole value stays.
        if (name == "window") wanted = value.substr(value.rfind('.') + 1);  // It may come with its namespaces.
        if (name == "id") wanted = value;
        if (name == "subId") wantedSub = value;
        if (name == "type") wanted = value, cards.Type = ParseEnum<CardType>(value, IgnoreCase).value_or(CardType{});
        if (name == "category") cards.Category = param.Whole("value");
        // An amount of 0 or less becomes 1, since with a target of 0 the condition would be
        // fulfilled before anything happened. An amount with a gameConstant isn't read here and
        // leaves the target as it is.
        if (name == "amount" && !param.Has("gameConstant")) target = std::max(1, param.Whole("value", 1));
    }
}

// The listening ends before OnProgress goes out, so whoever hears of the last step finds the
// condition at rest. The same or a lower value is stored but raises no event, on which
// CountIf(false) relies.
void TutorialCondition::SetProgress(int value) {
    const int before = std::exchange(progress, value);
    if (Fulfilled()) DeActivate();
    if (value > before) OnProgress();
}

void TutorialCondition::Activate() {
    if (!Fulfilled()) (this->*kind.ListenFor)();
}

void TutorialCondition::Check() {
    // One true answer jumps to the target: with an amount of 3 and a progress of 1 it becomes 3,
    // and OnProgress is raised once.
    if (!Fulfilled() && kind.IsSo && (this->*kind.IsSo)()) SetProgress(target);
}

// --- Windows, popups and buttons

void TutorialCondition::ForWindowOpened() {
    Listen<WindowOpenedMessage>([this](const auto& message) { CountIf(message.WindowType.Name() == wanted); });
}

void TutorialCondition::ForWindowClosed() {
    Listen<WindowClosedMessage>([this](const auto& message) { CountIf(message.WindowType.Name() == wanted); });
}

bool TutorialCondition::WindowIsOpen() const {
    const Navigator* navigator = Navigator::Instance();
    return navigator &&
           std::ranges::any_of(navigator->OpenWindows(), [this](TypeId window) { return window.Name() == wanted; });
}

void TutorialCondition::ForPopupClosed() {
    Listen<PopupClosedMessage>([this] { CountIf(true); });
}

void TutorialCondition::ForTutorialButton() {
    Listen<TutorialButtonClickedMessage>([this](const TutorialButtonClickedMessage& message) {
        CountIf(message.Id == wanted && (wantedSub.empty() || message.SubId == wantedSub));
    });
}

void TutorialCondition::ForPin() {
    Listen<PinClickedMessage>([this](const PinClickedMessage& message) { CountIf(message.PinType == wanted); });
    // A pin can vanish without a tap, so a hidden one is a reason to ask again.
    Listen<HidePinMessage>(&TutorialCondition::Check);
}

// The player has tapped them before they were asked to, or somebody else has done the work.
bool TutorialCondition::NoPinIsLeft() const {
    const Instance& own = Service<IInstanceManager>()->Own();
    const auto hasOne = [this](const GameEntityPointer& entity) {
        const auto* pins = entity->GetModule<PinModule>();
        return pins && Contains(pins->VisiblePins(), wanted);
    };
    // none_of is true for an empty list, so without the first test a park that has no entities yet
    // would end the step at once.
    return own.Park->Stands() && std::ranges::none_of(own.EntityManager->GetEntities(), hasOne);
}

// --- Cards

// With a type and a category, the category alone decides: "trees" are decorations and landmarks alike.
bool TutorialCondition::CardMatches(const VOCard& card) const {
    // Category is a set of bits, and one in common is enough: wanted 6 takes a card with 2 or 4,
    // but not one with 1. With category 0 only the type is compared. With the type Unknown every
    // card fits, whatever the category says.
    if (cards.Type == CardType::Unknown) return true;
    return cards.Category == 0 ? card.Type == cards.Type : (card.Category & cards.Category) != 0;
}

void TutorialCondition::CountCard(const VOCard& card, int amount) {
    if (CardMatches(card)) SetProgress(progress + amount);
}

void TutorialCondition::ForCardSelected() {
    Listen<CardSelectedMessage>([this](const CardSelectedMessage& message) {
        if (message.Card) CountCard(*message.Card);
    });
}

void TutorialCondition::ForCardBought() {
    Listen<PaymentSuccessMessage<BuyCardResponse>>([this](const PaymentSuccessMessage<BuyCardResponse>& message) {
        const CardPointer& card = message.Response.Data;
        if (card) CountCard(*card, card->Count());
    });
}

void TutorialCondition::ForBuilt() {
    Listen<GameEntityBuiltMessage>([this](const GameEntityBuiltMessage& message) {
        // Kinds that can ask look at the whole state instead of counting, so the message only
        // means that the answer may have changed.
        if (kind.IsSo) return Check();
        if (message.Card) CountCard(*message.Card);
    });
    if (kind.IsSo) Listen<UserCardsReceivedMessage>(&TutorialCondition::Check);
}

// As long as nobody knows what the player has, they have something left.
bool TutorialCondition::AllPlaced() const {
    const Service<ICardManager> manager;
    if (!manager || !manager->HasCatalogue()) return false;
    return std::ranges::none_of(manager->GetUserCards(),
                                [this](const CardPointer& card) { return card->Count() > 0 && CardMatches(*card); });
}

bool TutorialCondition::StandsInPark() const {
    int found = 0;
    for (const GameEntityPointer& entity : Service<IInstanceManager>()->Own().EntityManager->GetEntities()) {
        const auto* object = entity->GetModule<ParkObjectDataProvider>();
        const CardPointer card = object ? object->Card() : nullptr;
        found += card && CardMatches(*card) ? 1 : 0;
    }
    // The amount has to be compared here, since Check takes a true answer as the whole target: 2
    // of 3 must still be false.
    return found >= target;
}

// --- Visitors

void TutorialCondition::ForVisitors() {
    Listen<VisitorEnteredMessage>(&TutorialCondition::Check);
    Listen<StatisticChangedMessage>(&TutorialCondition::Check);
}

bool TutorialCondition::HasVisitors() const {
    return Service<IStatistics>()->GetStatValue(StatisticTypes::VisitorsAtOnce) >= 1;
}

}  // namespace Verantis::Pavilo
