// Tasks about what is built from cards: how they count, where they lead, and which card stands for them.
#include <algorithm>
#include <map>

#include "cards/CardUtils.h"
#include "cards/FindOutsideShop.h"
#include "cards/ICardManager.h"
#include "cards/NearestCard.h"
#include "cards/ShopWindowAction.h"
#include "cards/UseCard.h"
#include "core/ServiceLocator.h"
#include "core/ServiceManager.h"
#include "engine/base/Contains.h"
#include "engine/data/Text.h"
#include "park/model/EntityMessages.h"
#include "park/model/IInstanceManager.h"
#include "park/objects/AnimalDataProvider.h"
#include "park/objects/BuildingDataProvider.h"
#include "park/objects/DecorationDataProvider.h"
#include "park/objects/EnclosureDataProvider.h"
#include "park/objects/KindFactories.h"
#include "tasks/ParkCounts.h"
#include "tasks/TaskTriggers.h"
#include "ui/windows/Navigator.h"

namespace Verantis::Pavilo {

class ShopWindow;

namespace {

// Reads a parameter as a name of the enum, in upper or lower case. A name that doesn't exist
// throws with the whole task text, so a mistyped task isn't taken for one of another handler.
template <class Enum>
Enum Named(const TaskText& text, size_t number) {
    const std::optional<Enum> value = ParseEnum<Enum>(text.Parameter(number), IgnoreCase);
    if (!value) throw std::invalid_argument(text.Parameter(number) + " is unknown in the task " + text.Text);
    return *value;
}

// "build:animal:4:3" names types of enclosures or categories; "buildnew:animal:rare:3" a rarity.
bool NamesRarity(const TaskText& text) { return !ParseWhole(text.Parameter(2)); }

// Types are flags, and one in common is enough: WithYoung accepts a card for an animal as well as
// one for a baby. An entity without a card fits nothing.
bool IsOf(const VOCard* card, CardType types) { return card && Overlaps(card->Type, types); }

// --- What counts

using TaskTriggers::BuiltTest;

constexpr CardType WithYoung = CardType::Animal | CardType::Baby;

// Builds a test from three conditions, in this order: the card's type, the module, then the
// caller's own test, which may therefore rely on the module being there. Everything is captured by
// value because the result outlives the call.
template <class Module, class Test>
BuiltTest Is(CardType type, Test test) {
    return [=](const GameEntity& entity, const VOCard* card) {
        const auto* module = entity.GetModule<Module>();
        return IsOf(card, type) && module && test(*module);
    };
}

// Asks where an animal may live, whatever enclosure it is in. AnimalsIn asks where it does live,
// so its answer can change when something is moved.
BuiltTest AnimalsFor(int types) {
    return Is<AnimalDataProvider>(
        WithYoung, [=](const auto& animal) { return Shares(animal.Template().AllowedEnclosureTypes, types); });
}
BuiltTest AnimalsIn(int types) {
    return [=](const GameEntity& entity, const VOCard*) {
        const auto* animal = entity.GetModule<AnimalDataProvider>();
        return animal && ParkCounts::LivesIn(*animal, types);
    };
}
BuiltTest AnimalsOf(CardRarity rarity) {
    return [=](const GameEntity&, const VOCard* card) { return IsOf(card, WithYoung) && card->Rarity == rarity; };
}
// Grown animals only, unless the caller passes WithYoung. "buildtype" keeps the default;
// "animalsinenclosure" and "buildanimal" count young ones as well.
BuiltTest Species(const std::string& name, CardType ages = CardType::Animal) {
    return Is<AnimalDataProvider>(ages, [=](const auto& animal) { return animal.Species().GameObjectType == name; });
}
BuiltTest EnclosuresOf(int types) {
    return Is<EnclosureDataProvider>(
        CardType::Enclosure, [=](const auto& enclosure) { return Shares(enclosure.Template().EnclosureTypes, types); });
}
// The number is a set of bits. With 6, a card of category 4 counts (4 & 6 is 4) and one of
// category 1 doesn't (1 & 6 is 0).
BuiltTest DecorationsOf(int categories) {
    return [=](const GameEntity&, const VOCard* card) {
        return IsOf(card, CardType::Decoration) && (card->Category & categories) != 0;
    };
}
// SameKind is also what CardOfType uses for buildings, so the card that is offered and the
// building that counts follow the same rule.
BuiltTest BuildingsOf(BuildingType type) {
    return Is<BuildingDataProvider>(CardType::Building,
                                    [=](const auto& building) { return SameKind(building.Type(), type); });
}
BuiltTest DecorationsOf(DecorationType type) {
    return Is<DecorationDataProvider>(CardType::Decoration,
                                      [=](const auto& decoration) { return decoration.Template().Type == type; });
}
BuiltTest ObjectsOf(CardType type, const std::string& name) {
    return Is<ParkObjectDataProvider>(type, [=](const auto& object) { return object.GameObjectType() == name; });
}
// Compares the template's name, where ObjectsOf compares the object's own type name. BuildType
// falls back on it for the card types it has no case for.
BuiltTest OfKind(CardType type, const std::string& entityType) {
    return Is<ParkObjectDataProvider>(type, [=](const auto& object) { return object.TemplateName() == entityType; });
}

// --- Tasks

using TaskTriggers::Placing;

TaskPointer Steps(const TaskText& text, float startCount, float startProgress, TaskTriggerPointer trigger) {
    auto task = std::make_shared<GameTask>(text.Target, startCount, startProgress);
    task->AddTrigger(std::move(trigger));
    return task;
}

// How a task is counted. An empty Test means that the text describes no task of this handler, and
// CreateTask answers with null.
struct Counted {
    GameTask::Count Count = {};  // None: each new object is a step.
    BuiltTest Test = {};
    // Matters only without a Count; with one, CreateTask also listens to moves.
    Placing What = Placing::WithExperience;
};

// "build": so many of them.
Counted Build(const TaskText& text) {
    // "build:animal:4:3" gives Animal, the enclosure types 4 and, as the task's target, 3.
    // Decorations get no Count and so go step by step, while enclosures and animals are counted in
    // the park.
    const auto type = Named<CardType>(text, 1);
    const int wanted = text.NumberAt(2);
    if (type == CardType::Decoration) return {{}, DecorationsOf(wanted)};
    if (type == CardType::Enclosure) return {ParkCounts::Enclosures(wanted), EnclosuresOf(wanted)};
    if (type == CardType::Animal) return {ParkCounts::Animals(wanted), AnimalsFor(wanted)};
    return {};
}

// "buildnew": so many different ones.
Counted BuildNew(const TaskText& text) {
    const auto type = Named<CardType>(text, 1);
    // Has to come before NumberAt, because "rare" in "buildnew:animal:rare:3" isn't a number.
    if (type == CardType::Animal && NamesRarity(text)) {
        const auto rarity = Named<CardRarity>(text, 2);
        return {ParkCounts::AnimalKindsOf(rarity), AnimalsOf(rarity)};
    }
    const int wanted = text.NumberAt(2);
    if (type == CardType::Decoration) return {ParkCounts::DecorationKindsOf(wanted), DecorationsOf(wanted)};
    if (type == CardType::Enclosure) return {ParkCounts::EnclosureKinds(wanted), EnclosuresOf(wanted)};
    if (type == CardType::Animal) return {ParkCounts::AnimalKindsIn(wanted), AnimalsIn(wanted)};
    return {};
}

// "buildtype": so many of one type.
Counted BuildType(const TaskText& text) {
    const std::string& name = text.Parameter(2);
    switch (const auto type = Named<CardType>(text, 1)) {
        case CardType::Animal:
            return {{}, Species(name)};
        case CardType::Building:
            return {{}, BuildingsOf(Named<BuildingType>(text, 2))};
        case CardType::Decoration:
            return {{}, DecorationsOf(Named<DecorationType>(text, 2))};
        case CardType::Enclosure:
        case CardType::EnclosureObject:
            return {{}, ObjectsOf(type, name)};
        default:
            return {{}, OfKind(type, name)};
    }
}

Counted BuildNewType(const TaskText& text) {
    const auto type = Named<CardType>(text, 1);
    if (type == CardType::Decoration) {
        const auto kind = Named<DecorationType>(text, 2);
        return {ParkCounts::DecorationKinds(kind), DecorationsOf(kind)};
    }
    // Other card types give an empty Counted, and so no task.
    if (type != CardType::Building) return {};
    const auto kind = Named<BuildingType>(text, 2);
    return {ParkCounts::BuildingKinds(kind), BuildingsOf(kind)};
}

Counted WhatCounts(const TaskText& text) {
    if (text.Type() == "build") return Build(text);
    if (text.Type() == "buildnew") return BuildNew(text);
    if (text.Type() == "buildtype") return BuildType(text);
    if (text.Type() == "buildnewtype") return BuildNewType(text);
    if (text.Type() == "buildcard") {
        const auto isCard = [id = text.NumberAt(1)](const auto&, const VOCard* card) { return card && card->Id == id; };
        return {{}, isCard, Placing::New};
    }
    // Texts of any type get this far, since CreateTask doesn't ask IsMine, and some may have no
    // parameter at all.
    const std::string name = text.Parts.size() > 1 ? text.Parameter(1) : "";
    if (text.Type() == "animalsinenclosure") return {ParkCounts::AnimalsTogether(name), Species(name, WithYoung)};
    if (text.Type() == "buildanimal") return {ParkCounts::AnimalsEverBuilt(name), Species(name, WithYoung)};
    return {};
}

// --- The cards that would help

CardPointer CardOfType(CardType type, const std::string& name) {
    const auto isNamed = [&](const VOParkObjectTemplate& kind) { return kind.GameObjectType == name; };
    switch (type) {
        case CardType::Animal:
            return NearestCard<AnimalFactory>(isNamed);
        case CardType::Enclosure:
            return NearestCard<EnclosureFactory>(isNamed);
        case CardType::EnclosureObject: {
            // The name may be a type of enclosure object or the name of a single one. The type is
            // tried first.
            const CardPointer byKind =
                NearestCard<EnclosureObjectFactory>([&](const auto& object) { return EnumName(object.Type) == name; });
            return byKind ? byKind : NearestCard<EnclosureObjectFactory>(isNamed);
        }
        case CardType::Building: {
            // Unlike Named, an unknown name doesn't throw here: kind stays empty, no building
            // fits, and there is no card.
            const auto kind = ParseEnum<BuildingType>(name, IgnoreCase);
            return NearestCard<BuildingFactory>(
                [&](const auto& building) { return kind && SameKind(building.Type, *kind); });
        }
        case CardType::Decoration:
            return NearestCard<DecorationFactory>(
                [&](const auto& decoration) { return EnumName(decoration.Type) == name; });
        default:
            return nullptr;
    }
}

bool IsAbout(const TaskText& text, std::initializer_list<const char*> types) { return Contains(types, text.Type()); }

CardPointer CardOfRarity(const TaskText& text) {
    const auto rarity = ParseEnum<CardRarity>(text.Parameter(2), IgnoreCase);
    for (const CardPointer& card : Service<ICardManager>()->GetShopCards()) {
        if (rarity && card->Rarity == rarity) return card;
    }
    return nullptr;
}

// The one that stands for the task; null when there is none.
CardPointer CardFor(const TaskText& text) {
    const Service<ICardManager> cards;
    if (IsAbout(text, {"buildcard"})) return cards->GetCard(text.NumberAt(1));
    if (IsAbout(text, {"animalsinenclosure", "buildanimal"})) {
        return CardOfType(CardType::Animal, text.Parameter(1));
    }
    if (IsAbout(text, {"buildtype", "finishtype", "buildnewtype"})) {
        return CardOfType(Named<CardType>(text, 1), text.Parameter(2));
    }
    // The cases above have to return first. In "buildtype" the second parameter is a name, which
    // would pass for a rarity here, and "buildcard:17" has no second parameter.
    if (NamesRarity(text)) return CardOfRarity(text);
    for (const CardPointer& card : cards->GetShopCards()) {
        // The category must be equal, not just overlap as in BestCard. For a mix that no single
        // card has, the result is null and SetIcon takes the general sprite.
        if (card->Type == Named<CardType>(text, 1) && card->Category == text.NumberAt(2)) return card;
    }
    return nullptr;
}

// A tree that the player has in their hand, or one of which the park has none yet, for whoever needs another kind.
int BestCard(const TaskText& text) {
    const auto standing = Service<IInstanceManager>()->Own().EntityManager->GetCardIds();
    const bool isOther = text.Type() == "buildnew";
    std::vector<CardPointer> fitting = Service<ICardManager>()->GetShopCards();
    // Names what is thrown out: other types, other categories, and then, for "buildnew", cards
    // already standing in the park, or, for "build", cards the player has none of. If nothing
    // remains, the result is 0.
    std::erase_if(fitting, [&](const CardPointer& card) {
        return card->Type != Named<CardType>(text, 1) || (card->Category & text.NumberAt(2)) == 0 ||
               (isOther ? standing.contains(card->Id) : card->Count() == 0);
    });
    const CardPointer nearest = CardUtils::Nearest(fitting);
    return nearest ? nearest->Id : 0;
}

// Young ones count, too, and may wait among the cards; the shop doesn't know them.
CardPointer YoungInHand(const TaskText& text) {
    if (!IsAbout(text, {"animalsinenclosure", "buildanimal"})) return nullptr;
    // For "buildanimal:lion:2" it looks for the card "lion_baby".
    const CardPointer young =
        Service<ICardManager>()->GetCardByNameAndType(text.Parameter(1) + "_baby", CardType::Baby);
    return young && young->Count() > 0 ? young : nullptr;
}

const char* SpriteFor(CardType type) {
    return type == CardType::Decoration  ? "flowers"
           : type == CardType::Enclosure ? "enclosure"
           : type == CardType::Animal    ? "species"
                                         : "";
}

// --- The handler

class CardTasks : public Object, public ITaskHandler {
public:
    CardTasks(ITaskFactory* tasks, IMessageBus* bus) {
        tasks->RegisterTaskHandler(this);
        // Each of these messages makes the counts kept in looks out of date. A change in the park
        // that doesn't raise parkChanges would leave the tasks with their old count.
        bus->Subscribe<GameEntityBuiltMessage>(this, [this](const auto&) { ++parkChanges; });
        bus->Subscribe<GameEntityMovedMessage>(this, [this](const auto&) { ++parkChanges; });
        bus->Subscribe<EntitiesRemovedMessage>(this, [this](const auto&) { ++parkChanges; });
    }

    TaskPointer CreateTask(const TaskText& text, float startCount, float startProgress) override {
        if (text.Type() == "finishtype") {
            // Only buildings have a trigger for being finished, so other card types get no task.
            if (Named<CardType>(text, 1) != CardType::Building) return nullptr;
            return Steps(text, startCount, startProgress, TaskTriggers::BuildingFinished(Named<BuildingType>(text, 2)));
        }
        const Counted counted = WhatCounts(text);
        if (!counted.Test) return nullptr;
        auto task = std::make_shared<GameTask>(text.Target, startCount, startProgress, Shared(text, counted.Count));
        // A counted task looks at the park again, so a move may trigger it and can't count twice.
        // For a task that goes by steps a move would be one step too many.
        task->AddTrigger(TaskTriggers::Built(counted.Test, counted.Count ? Placing::NewOrMoved : counted.What));
        return task;
    }

    // To the shop, at what would help; to what the player has or gets elsewhere.
    std::function<void()> CreateTaskAction(const TaskText& text) override {
        if (!IsMine(text)) return {};
        // Looks up everything at the tap, not when the action is made, because the cards in hand
        // and the park change in between. A young animal in hand comes first, then a place outside
        // the shop, and the shop last.
        return [this, text] {
            if (const CardPointer young = YoungInHand(text)) {
                Service<IMessageBus>()->Publish(CloseCurrentWindowMessage(this));
                return UseCard(this, young, false);
            }
            const CardPointer card = CardFor(text);
            if (card && FindOutsideShop(this, *card)) return;
            const auto action = std::make_shared<ShopWindowAction>(card);
            // The whole action is replaced, including the card from CardFor: the shop shows the
            // type and category, with BestCard picked out. Wanted and Back have to be set after
            // this, or they would be lost.
            if (IsAbout(text, {"build", "buildnew"}) && !NamesRarity(text)) {
                *action = ShopWindowAction(CardFilter(Named<CardType>(text, 1), text.NumberAt(2)), BestCard(text));
            } else if (!card && !IsAbout(text, {"buildcard", "animalsinenclosure", "buildanimal"})) {
                // Only the type is left to filter by. The types excluded above have a card number
                // or an animal's name as first parameter, and Named would throw on it.
                action->Filter = CardFilter(Named<CardType>(text, 1));
            }
            const bool wantsKinds = IsAbout(text, {"buildnew", "buildnewtype"});  // One of each is enough.
            // "build:animal:4:3" asks the shop for 3.
            action->Wanted = wantsKinds ? 1 : static_cast<int>(text.Target);
            action->Back = Navigator::WayBack();
            Service<IMessageBus>()->Publish(OpenWindow<ShopWindow>(this, action));
        };
    }

    void SetIcon(GameTask& task, const TaskText& text) override {
        if (!IsMine(text)) return;
        if (const CardPointer card = CardFor(text)) {
            task.Icon = {.CardId = card->Id};
        } else if (IsAbout(text, {"build", "buildnew"}) && !NamesRarity(text)) {
            task.Icon = {SpriteFor(Named<CardType>(text, 1))};
        }
    }

private:
    struct Look {
        // parkChanges starts at 0, so -1 makes the first look count in any case.
        int AtChange = -1;
        float Count = 0;
    };

    // Tasks that count the same look at the park only once for each change of it.
    GameTask::Count Shared(const TaskText& text, const GameTask::Count& count) {
        if (!count) return {};
        // "build:animal:4:3" and "build:animal:4:5" share the entry "build:animal:4". The
        // reference to it stays valid as further tasks are added, because a std::map doesn't move
        // its elements. The function also holds the handler's pointer and must not outlive it.
        return [this, count, &look = looks[text.Text.substr(0, text.Text.rfind(':'))]] {
            // Notes the present change and compares the one before. After the third change the
            // first task finds 2, stores 3 and counts; the next one finds 3 and takes the stored
            // number.
            if (std::exchange(look.AtChange, parkChanges) != parkChanges) look.Count = count();
            return look.Count;
        };
    }

    int parkChanges = 0;
    std::map<std::string, Look> looks;  // By the text without its target.

    // CreateTaskAction and SetIcon ask this before CardFor, which reads parameters that texts of
    // other types may not have.
    static bool IsMine(const TaskText& text) {
        return IsAbout(text, {"build", "buildnew", "buildtype", "buildnewtype", "buildcard", "finishtype",
                              "animalsinenclosure", "buildanimal"});
    }
};

}  // namespace

static const Offer<CardTasks> offerCardTasks;

}  // namespace Verantis::Pavilo
