// Tasks about the player's work in the park: what they count, where they lead, and what they look like.
#include <algorithm>
#include <map>
#include <tuple>

#include "backend/Statistics.h"
#include "cards/ShopWindowAction.h"
#include "core/ILocalization.h"
#include "core/ServiceLocator.h"
#include "core/ServiceManager.h"
#include "engine/base/Contains.h"
#include "park/model/CameraMessages.h"
#include "park/model/IInstanceManager.h"
#include "park/model/PinModule.h"
#include "park/model/SpatialModule.h"
#include "park/objects/AnimalDataProvider.h"
#include "park/objects/BuildingDataProvider.h"
#include "park/objects/DecorationModule.h"
#include "park/objects/EnclosureContainerModule.h"
#include "park/objects/ParkEntranceModule.h"
#include "park/objects/Placable.h"
#include "park/placement/Outlook.h"
#include "park/view/menu/ContextMenu.h"
#include "tasks/Task.h"
#include "ui/popups/NotificationButton.h"
#include "ui/popups/StandardPopup.h"
#include "ui/windows/Navigator.h"

namespace Verantis::Pavilo {

class ShopWindow;

namespace {

// --- Where something can be done

using Place = std::optional<Cell>;
Place Of(const GameEntityPointer& object) { return object ? Place(object->Spatial->Anchor()) : std::nullopt; }

template <class Module, class Test>
GameEntityPointer FindObject(GameEntityType type, Test test) {
    for (const GameEntityPointer& entity : Service<IInstanceManager>()->Own().EntityManager->GetEntitiesOfType(type)) {
        const auto* module = entity->GetModule<Module>();
        if (module && test(*module)) return entity;
    }
    return nullptr;
}

GameEntityPointer FindSign(GameEntityType type, const std::string& pin) {
    return FindObject<PinModule>(type, [&](const PinModule& pins) { return Contains(pins.VisiblePins(), pin); });
}

// One that asks for it by a sign comes first: others may show signs for something else.
GameEntityPointer FindAnimalInNeed(const AnimalNeed& need) {
    if (GameEntityPointer asking = FindSign(GameEntityType::Animals, need.Pin)) return asking;
    return FindObject<AnimalDataProvider>(GameEntityType::Animals,
                                          [&](const auto& animal) { return animal.MayHandleNeed(need); });
}

GameEntityPointer FindEntrance() {
    for (const GameEntityPointer& entity : Service<IInstanceManager>()->Own().EntityManager->GetEntities()) {
        if (entity->HasModule<ParkEntranceModule>()) return entity;
    }
    return nullptr;
}

GameEntityPointer FindSiteToHurry() {
    return FindObject<BuildingDataProvider>(GameEntityType::Buildings, [](const auto& building) {
        return building.Data().UnderConstruction() && building.Data().MayAccelerate();
    });
}

GameEntityPointer FindDryPlant() {
    return FindObject<DecorationModule>(GameEntityType::Decorations,
                                        [](const auto& plant) { return plant.HasJob(JobType::Gardening); });
}

// The fullest one that has room around it. A tank can't be enlarged: its house is placed, not the tank itself.
GameEntityPointer FindEnclosure() {
    auto enclosures = Service<IInstanceManager>()->Own().EntityManager->GetEntitiesOfType(GameEntityType::Enclosures);
    std::erase_if(enclosures, [](const GameEntityPointer& entity) {
        return !entity->HasModule<IPlacableModule>() || !entity->HasModule<EnclosureContainerModule>();
    });
    if (enclosures.empty()) return nullptr;
    const Outlook outlook(Service<IInstanceManager>()->Own(), *enclosures.front());
    const auto room = [&outlook](const GameEntityPointer& entity) {
        const auto* container = entity->GetModule<EnclosureContainerModule>();
        const bool isEmpty = container->GetContainedModules<AnimalDataProvider>().empty();
        const bool isHemmedIn = !outlook.HasRoomToGrow(entity->Spatial->OccupiedCells());
        return std::tuple(isEmpty, isHemmedIn, container->RoomForMoreAnimals());
    };
    return *std::ranges::min_element(enclosures, {}, room);
}

Place FindLandForSale() {
    constexpr Cell FirstSign{-5, 5};  // From the park's corner.
    const Rectangle2D park = Service<IInstanceManager>()->Own().Park->ParkData().Area();
    return Cell{park.X, park.Y} + FirstSign;
}

// --- The tasks

using namespace StatisticTypes;

struct Kind {
    std::vector<std::string> Statistics;  // That it counts.
    const char* Icon = "";                // Empty: it is drawn by its type.
    Place (*FindPlace)() = nullptr;
};
const std::map<std::string, Kind> Kinds{
    {"accel", {{AcceleratedBuildings}, "", [] { return Of(FindSiteToHurry()); }}},
    {"clean", {{AnimalsCleaned}, "care", [] { return Of(FindAnimalInNeed(AnimalNeed::Care)); }}},
    {"collect",
     {{CollectedMoney}, "", [] { return Of(FindSign(GameEntityType::Buildings, BuildingDataProvider::MoneyPin)); }}},
    {"collect_park", {{CollectedMoneyPark}, "collectMoney", [] { return Of(FindEntrance()); }}},
    {"emptycans", {{EmptiedTrashcans}}},
    {"entertain", {{AnimalsEntertained}, "entertain", [] { return Of(FindAnimalInNeed(AnimalNeed::Fun)); }}},
    {"expand", {{ZooExtensions}, "park_extend", FindLandForSale}},
    {"expandenclosures", {{EnclosureExtensions}, "expand_enclosure"}},
    {"feed", {{AnimalsFed}, "feed", [] { return Of(FindAnimalInNeed(AnimalNeed::Food)); }}},
    {"playedinrow", {{PlayedInRow}, "days_played_in_row"}},
    {"removetrash", {{EmptiedTrashcans, TrashPicked}}},
    {"trash", {{TrashPicked}}},
    {"visitorsonce", {{VisitorsAtOnce}, "visitor_icon"}},
    {"visitorstotal", {{VisitorsTotal}, "visitor_icon"}},
    {"water", {{PlantsWatered}, "", [] { return Of(FindDryPlant()); }}},
};

class ParkTasks : public Object, public ITaskHandler {
public:
    ParkTasks(ITaskFactory* tasks, IMessageBus* bus, IStatistics* statistics) : bus(bus) {
        tasks->RegisterTaskHandler(this);
        for (const auto& [type, kind] : Kinds) statistics->AddTaskStat(type, kind.Statistics);
    }

    TaskPointer CreateTask(const TaskText&, float, float) override { return nullptr; }  // The statistics make it.
    std::function<void()> CreateTaskAction(const TaskText& text) override {
        if (text.Type().starts_with("visitors")) return [this] { SayWhatAttracts(); };
        if (text.Type() == "expandenclosures") return LeadToExtension(FindEnclosure());
        const auto kind = Kinds.find(text.Type());
        const Place place = kind != Kinds.end() && kind->second.FindPlace ? kind->second.FindPlace() : std::nullopt;
        if (place) return [this, place = *place] { bus->Publish(FocusMessage(this, place)); };
        if (text.Type() == "accel") return [this] { ShowShop(CardType::Building); };  // Nothing is being built.
        return {};
    }
    void SetIcon(GameTask& task, const TaskText& text) override {
        const auto kind = Kinds.find(text.Type());
        if (kind != Kinds.end() && *kind->second.Icon) task.Icon = {kind->second.Icon};
    }

private:
    std::function<void()> LeadToExtension(const GameEntityPointer& enclosure) {
        if (!enclosure) return {};
        return [this, enclosure, place = enclosure->Spatial->Anchor()] {
            bus->Publish(FocusMessage(this, place));
            bus->Publish(ShowContextMenuMessage(this, enclosure, place, ContextMenuIcons::Expand));
        };
    }
    void SayWhatAttracts() {
        bus->Publish(Popup(this,
                           {.Title = Loca::Get("more_visitors_title"),
                            .Content = Loca::Get("more_visitors_text"),
                            .Icon = "visitor_icon",
                            .Closes = true},
                           {TextButton("btn_popup_shop", [this](auto&) { ShowShop(CardType::Animal); })}));
    }
    void ShowShop(CardType type) {
        auto action = std::make_shared<ShopWindowAction>();
        action->Filter = CardFilter(type);
        action->Back = Navigator::WayBack();
        bus->Publish(OpenWindow<ShopWindow>(this, action));
    }

    IMessageBus* bus;
};

}  // namespace

static const Offer<ParkTasks> offerParkTasks;

}  // namespace Verantis::Pavilo
