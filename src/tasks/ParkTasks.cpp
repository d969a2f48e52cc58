// Tasks about the player's work in the park: what they count, where they lead, and what they look like.
#include <algorithm>
#include <map>
#include <tuple>

#include "backend/Statistics.h"
#include "cards/NearestCard.h"
#include "cards/ShopWindowAction.h"
#include "core/ILocalization.h"
#include "core/ServiceLocator.h"
#include "core/ServiceManager.h"
#include "engine/app/Application.h"
#include "park/model/CameraMessages.h"
#include "park/model/IInstanceManager.h"
#include "park/model/PinModule.h"
#include "park/model/SpatialModule.h"
#include "park/objects/AnimalDataProvider.h"
#include "park/objects/BuildingDataProvider.h"
#include "park/objects/DecorationModule.h"
#include "park/objects/EnclosureContainerModule.h"
#include "park/objects/KindFactories.h"
#include "park/objects/ParkEntranceModule.h"
#include "park/objects/Placable.h"
#include "park/placement/Outlook.h"
#include "park/view/ParkExpansions.h"
#include "park/view/menu/ContextMenu.h"
#include "tasks/Task.h"
#include "ui/popups/NotificationButton.h"
#include "ui/popups/NotificationIcons.h"
#include "ui/popups/StandardPopup.h"
#include "ui/windows/Navigator.h"

namespace Verantis::Pavilo {

class ShopWindow;

namespace {

// --- Where something can be done

struct Work {
    GameEntityPointer Object;  // Null: nothing is to be done right now.
    const char* Button = "";   // Of its menu, where no sign tells what to tap.
};

// Gives the first match in the entity manager's order and skips entities that lack the module.
// Null means that none passed, and a Work with a null object stands for nothing to do.
template <class Module, class Test>
GameEntityPointer FindObject(GameEntityType type, Test test) {
    for (const GameEntityPointer& entity : Service<IInstanceManager>()->Own().EntityManager->GetEntitiesOfType(type)) {
        const auto* module = entity->GetModule<Module>();
        if (module && test(*module)) return entity;
    }
    return nullptr;
}

// Of several pins, players see the oldest.
bool ShowsSign(const PinModule& pins, const std::string& pin) {
    // The check for an empty list has to come first, because front() needs an element. An entity
    // with the pins {A, B} counts for A only; a search for B passes it by.
    return !pins.VisiblePins().empty() && pins.VisiblePins().front() == pin;
}

GameEntityPointer FindSign(GameEntityType type, const std::string& pin) {
    return FindObject<PinModule>(type, [&](const PinModule& pins) { return ShowsSign(pins, pin); });
}

// One that asks for it by a sign comes first: others may show signs for something else.
Work FindAnimalInNeed(const AnimalNeed& need) {
    // With a sign the button stays empty, and LeadTo only focuses on the animal. Without one,
    // need.Icon makes it open the menu as well. If no animal may handle the need, the object is
    // null and the button has no effect.
    if (GameEntityPointer asking = FindSign(GameEntityType::Animals, need.Pin)) return {asking};
    return {FindObject<AnimalDataProvider>(GameEntityType::Animals,
                                           [&](const auto& animal) { return animal.MayHandleNeed(need); }),
            need.Icon};
}

// Without a sign, its menu tells how much is missing.
Work FindTill() {
    // The entrance is known by its module, not by an entity type, so all entities are searched. It
    // is returned whether full or not, unlike in FindFullTill, which needs the sign.
    for (const GameEntityPointer& entity : Service<IInstanceManager>()->Own().EntityManager->GetEntities()) {
        if (!entity->HasModule<ParkEntranceModule>()) continue;
        const auto* pins = entity->GetModule<PinModule>();
        const bool isFull = pins && ShowsSign(*pins, ParkEntranceModule::MoneyPin);
        return {entity, isFull ? "" : ContextMenuIcons::Money};
    }
    return {};
}

// If no building shows its money pin first, the object is null, and CreateTaskAction falls back to
// the text for later.
Work FindFullTill() { return {FindSign(GameEntityType::Buildings, BuildingDataProvider::MoneyPin)}; }

// With a hammer, or else any: its menu tells when the next one comes.
Work FindSiteToHurry() {
    const auto isSite = [](const auto& building) { return building.Data().UnderConstruction(); };
    // The first search wants a site that may be accelerated now, the second takes whichever is
    // under construction and adds the menu button. With no site at all the object is null, which
    // makes CreateTaskAction offer the shop for "accel".
    const auto hasHammer = [=](const auto& building) { return isSite(building) && building.Data().MayAccelerate(); };
    if (auto site = FindObject<BuildingDataProvider>(GameEntityType::Buildings, hasHammer)) return {site};
    return {FindObject<BuildingDataProvider>(GameEntityType::Buildings, isSite), ContextMenuIcons::Accelerate};
}

// Paths and wastebins stand at once.
bool TakesTime(const VOBuildingTemplate& building) { return building.BuildDuration > 0; }

Work FindDryPlant() {
    return {FindObject<DecorationModule>(GameEntityType::Decorations,
                                         [](const auto& plant) { return plant.HasJob(JobType::Gardening); })};
}

// A piece on a path, or a full bin: both have the same sign.
Work FindLitter() {
    for (const GameEntityPointer& entity : Service<IInstanceManager>()->Own().EntityManager->GetEntities()) {
        const auto* pins = entity->GetModule<PinModule>();
        if (pins && ShowsSign(*pins, BuildingDataProvider::WastePin)) return {entity};
    }
    return {};
}

// A tank can't be enlarged: its house is placed, not the tank itself.
std::vector<GameEntityPointer> EnclosuresInThePark() {
    auto enclosures = Service<IInstanceManager>()->Own().EntityManager->GetEntitiesOfType(GameEntityType::Enclosures);
    // FindEnclosure uses the container module without testing for null, so entities that lack it
    // must be removed here.
    std::erase_if(enclosures, [](const GameEntityPointer& entity) {
        return !entity->HasModule<IPlacableModule>() || !entity->HasModule<EnclosureContainerModule>();
    });
    return enclosures;
}

// The fullest one that has room around it.
Work FindEnclosure() {
    const auto enclosures = EnclosuresInThePark();
    if (enclosures.empty()) return {};
    const Instance& park = Service<IInstanceManager>()->Own();
    // The smallest key wins, and false sorts before true: enclosures with animals come first, then
    // those with room to grow, then the lowest RoomForMoreAnimals. So (false, false, 1) beats
    // (false, true, 0), and both beat an empty one, whose key starts with true.
    const auto room = [&park](const GameEntityPointer& entity) {
        const auto* container = entity->GetModule<EnclosureContainerModule>();
        const bool isEmpty = container->GetContainedModules<AnimalDataProvider>().empty();
        const bool isHemmedIn = RoomToGrow(park, entity->Spatial->OccupiedCells()).empty();
        return std::tuple(isEmpty, isHemmedIn, container->RoomForMoreAnimals());
    };
    // Dereferencing the result needs at least one element, which the early return above ensures.
    // Among equal keys the first enclosure is taken.
    return {*std::ranges::min_element(enclosures, {}, room), ContextMenuIcons::Expand};
}

// By the park's corner, if it can grow there. None: it is as large as it may be.
std::optional<Cell> FindLandForSale() {
    // Without a ParkExpansions component in the scene the result is the same as when no land is
    // left, so LeadToLand shows the text for later in both cases.
    const auto* signs = Application::Current().Scene.FindComponent<ParkExpansions>();
    const Rectangle2D park = Service<IInstanceManager>()->Own().Park->ParkData().Area();
    return signs ? signs->NearestTo({park.X, park.Y}) : std::nullopt;
}

// --- The tasks

using namespace StatisticTypes;

// One row ties a task type to the statistics registered for it, its icon, and the search for a
// place to do it. A null Find means that the table knows no such place.
struct Kind {
    std::vector<std::string> Statistics;  // That it counts.
    const char* Icon = "";                // Empty: it is drawn by its type.
    Work (*Find)() = nullptr;
};
// The key is the first part of a task text. The constructor of ParkTasks registers each row with
// the statistics; CreateTaskAction and SetIcon look rows up later. "expand" and the visitor types
// need no Find, because CreateTaskAction deals with them before it reaches the table.
const std::map<std::string, Kind> Kinds{
    {"accel", {{AcceleratedBuildings}, "", FindSiteToHurry}},
    {"clean", {{AnimalsCleaned}, "care", [] { return FindAnimalInNeed(AnimalNeed::Care); }}},
    {"collect", {{CollectedMoney}, "", FindFullTill}},
    {"collect_park", {{CollectedMoneyPark}, "collectMoney", FindTill}},
    {"emptycans", {{EmptiedTrashcans}}},
    {"entertain", {{AnimalsEntertained}, "entertain", [] { return FindAnimalInNeed(AnimalNeed::Fun); }}},
    {"expand", {{ZooExtensions}, "park_extend"}},
    {"expandenclosures", {{EnclosureExtensions}, "expand_enclosure"}},
    {"feed", {{AnimalsFed}, "feed", [] { return FindAnimalInNeed(AnimalNeed::Food); }}},
    {"playedinrow", {{PlayedInRow}, "days_played_in_row"}},
    {"removetrash", {{EmptiedTrashcans, TrashPicked}, "", FindLitter}},
    {"trash", {{TrashPicked}}},
    {"visitorsonce", {{VisitorsAtOnce}, "visitor_icon"}},
    {"visitorstotal", {{VisitorsTotal}, "visitor_icon"}},
    {"water", {{PlantsWatered}, "", FindDryPlant}},
};

// Adds icons and actions to tasks that the statistics make. The factory keeps the bare pointer
// registered here and offers no way to take it back, so this object must live for as long as the
// factory asks its handlers.
class ParkTasks : public Object, public ITaskHandler {
public:
    ParkTasks(ITaskFactory* tasks, IMessageBus* bus, IStatistics* statistics) : bus(bus) {
        tasks->RegisterTaskHandler(this);
        for (const auto& [type, kind] : Kinds) statistics->AddTaskStat(type, kind.Statistics);
    }

    TaskPointer CreateTask(const TaskText&, float, float) override { return nullptr; }  // The statistics make it.
    std::function<void()> CreateTaskAction(const TaskText& text) override {
        if (text.Type().starts_with("visitors")) return [this] { SayWhatAttracts(); };
        if (text.Type() == "expand") return [this] { LeadToLand(); };
        // With no enclosure to enlarge, the type falls through to the table, where its row has no
        // Find, and from there to the text for later.
        if (text.Type() == "expandenclosures" && !EnclosuresInThePark().empty()) {
            return [this] { LeadTo(FindEnclosure()); };  // It takes its time: only who taps there waits.
        }
        const auto kind = Kinds.find(text.Type());
        // The search runs while the action is being made, because its result decides which action
        // there is. The closure keeps the object found now; a tap does not search again, so LeadTo
        // checks that the object still exists.
        const Work work = kind != Kinds.end() && kind->second.Find ? kind->second.Find() : Work();
        if (work.Object) return [this, work] { LeadTo(work); };
        // Reached only when no site is under construction, so the player is shown a building to
        // start. TakesTime rules out those with a BuildDuration of 0, which leave nothing to
        // accelerate.
        if (text.Type() == "accel")
            return [this] { ShowShop(CardType::Building, NearestCard<BuildingFactory>(TakesTime)); };
        // Not limited to the table: a type of another feature gets this action too if such a text
        // exists. The type is copied because the action may run after the text passed in is gone.
        // Without a text, the empty function sends the factory on to the next handler.
        if (Loca::Has("task_later_" + text.Type())) return [this, type = text.Type()] { SayLater(type); };
        return {};
    }
    void SetIcon(GameTask& task, const TaskText& text) override {
        const auto kind = Kinds.find(text.Type());
        // Tests the first character, not the pointer, so a row with "" leaves the task's icon as
        // it is.
        if (kind != Kinds.end() && *kind->second.Icon) task.Icon = {kind->second.Icon};
    }

private:
    void LeadTo(const Work& work) {
        if (!work.Object) return;  // It has gone meanwhile.
        const Cell place = work.Object->Spatial->Anchor();
        bus->Publish(FocusMessage(this, place));
        // The menu is asked for only after the focus, at the same cell. An empty button means no
        // menu, as the sign tells what to tap.
        if (*work.Button) bus->Publish(ShowContextMenuMessage(this, work.Object, place, work.Button));
    }
    void LeadToLand() {
        // The search runs at the tap, not when the action is made, so it goes by the land for sale
        // at that moment.
        const std::optional<Cell> sign = FindLandForSale();
        sign ? bus->Publish(FocusMessage(this, *sign)) : SayLater("expand");
    }
    // Needs a text under "task_later_" plus the type. CreateTaskAction looks for it first, while
    // LeadToLand relies on "task_later_expand" being there.
    void SayLater(const std::string& type) {
        bus->Publish(Popup(this,
                           {.Title = Loca::Get("task_later_title"),
                            .Content = Loca::Get("task_later_" + type),
                            .Icon = NotificationIcons::Default},
                           {TextButton("alert_button_ok")}));
    }
    void SayWhatAttracts() {
        bus->Publish(Popup(this,
                           {.Title = Loca::Get("more_visitors_title"),
                            .Content = Loca::Get("more_visitors_text"),
                            .Icon = "visitor_icon",
                            .Closes = true},
                           {TextButton("btn_popup_shop", [this](auto&) { ShowShop(CardType::Animal); })}));
    }
    void ShowShop(CardType type, const CardPointer& selected = nullptr) {
        // Without a selected card the id passed on is 0.
        auto action = std::make_shared<ShopWindowAction>(CardFilter(type), selected ? selected->Id : 0);
        action->Back = Navigator::WayBack();
        bus->Publish(OpenWindow<ShopWindow>(this, action));
    }

    IMessageBus* bus;
};

}  // namespace

static const Offer<ParkTasks> offerParkTasks;

}  // namespace Verantis::Pavilo
