#include "progress/collections/TaskCollectionGuide.h"

#include <algorithm>

#include "breeding/BreedingManager.h"
#include "breeding/BreedingWindowAction.h"
#include "cards/CardNotifications.h"
#include "cards/ICardManager.h"
#include "cards/MissingBuilding.h"
#include "cards/ShopWindowAction.h"
#include "cards/UseCard.h"
#include "cards/parts/ICardPartManager.h"
#include "core/ILocalization.h"
#include "core/ServiceLocator.h"
#include "engine/data/Text.h"
#include "events/IPrimeOfferManager.h"
#include "events/ISeasonEventManager.h"
#include "park/model/CameraMessages.h"
#include "park/model/IInstanceManager.h"
#include "park/model/SpatialModule.h"
#include "park/objects/AnimalDataProvider.h"
#include "park/objects/BuildingDataProvider.h"
#include "park/objects/EnclosureContainerModule.h"
#include "progress/collections/TaskCollectionsManager.h"
#include "progress/collections/TaskCollectionsWindow.h"
#include "social/trade/TradeWindowAction.h"
#include "store/PaymentRecords.h"
#include "store/StorePaymentManager.h"
#include "ui/popups/NotificationButton.h"
#include "ui/popups/StandardNotificationData.h"

namespace Verantis::Pavilo {

class BoosterWindow;
class CalendarEventPopup;
class GiftShopWindow;
class PrimeOfferPopup;
class ShopWindow;
class TradeWindow;

TaskCollectionGuide::TaskCollectionGuide(TaskCollectionTaskPointer about)
    : task(std::move(about)), card(task->Card), state(Judge()) {}

// --- What is to be done

// Other tasks count cards that are placed or released: whoever brings such animals together gets no further.
static bool NeedsCompany(const VOTaskCollectionTask& task) {
    return task.IsBreed() || task.Type() == "animalsinenclosure";
}

TaskCollectionTaskState TaskCollectionGuide::Judge() {
    using enum TaskCollectionTaskState;
    if (task->Fulfilled) return None;
    if (task->BasicRequirementsSatisfied()) {
        if (task->IsBreed()) return JudgeBreeding();
        return task->IsBuild() ? Place : task->IsRelease() ? Release : None;
    }
    if (!card) return None;
    tradeCard = card->Type == CardType::Part ? card : Service<ICardManager>()->GetCardPartByRedeemId(card->Id);
    if (task->IsBreed() && card->Count() > 0) return BreedPlace;
    return NeedsCompany(*task) && StandApart() ? BuiltMove : FindSource();
}

TaskCollectionTaskState TaskCollectionGuide::JudgeBreeding() const {
    using enum TaskCollectionTaskState;
    if (!Service<IInstanceManager>()->Own().Park->Rights.CanBreed) return BreedBuildingMissing;
    if (BreedingEnclosure()) return RunningBreeding() ? BreedRunning : Breed;
    if (card->Count() > 0) return BreedPlace;
    return RunningBreeding() ? BreedRunning : BreedMove;
}

const BreedingSlotModel* TaskCollectionGuide::RunningBreeding() const {
    const auto& slots = Service<IBreedingManager>()->SlotModels();
    const auto running = std::ranges::find_if(slots, [this](const BreedingSlotModel& slot) {
        const CardPointer bred = slot.IsBusy() ? slot.BreedingCard() : nullptr;
        return bred && bred->Id == card->Id;
    });
    return running == slots.end() ? nullptr : &*running;
}

bool TaskCollectionGuide::StandApart() {
    const std::vector<AnimalDataProvider*> animals = task->AnimalsInPark();
    if (animals.size() < 2) return false;
    const AnimalDataProvider& first = *animals.front();
    const auto livesElsewhere = [&](const auto* other) { return other->EnclosureEntity() != first.EnclosureEntity(); };
    noCoupleAvailable = std::ranges::none_of(
        animals, [&](const auto* other) { return livesElsewhere(other) && other->Gender() != first.Gender(); });
    return std::ranges::any_of(animals, livesElsewhere);
}

EnclosureContainerModule* TaskCollectionGuide::BreedingEnclosure() const {
    const IEntityManager& park = *Service<IInstanceManager>()->Own().EntityManager;
    for (auto* enclosure : park.GetModules<EnclosureContainerModule>(GameEntityType::Enclosures)) {
        if (!enclosure->IsCoupleAvailable()) continue;
        if (enclosure->GetAnyGrownAnimal()->CardId() == card->Id) return enclosure;
    }
    return nullptr;
}

// --- Where the card is to be had

bool TaskCollectionGuide::IsWanted(int cardId) const {
    return cardId == card->Id || (tradeCard && cardId == tradeCard->Id);
}

TaskCollectionTaskState TaskCollectionGuide::FindSource() {
    using enum TaskCollectionTaskState;
    const auto offers = [this](bool VOCard::*place) {
        return card.get()->*place || (tradeCard && tradeCard.get()->*place);
    };
    const auto rewards = [this](const std::optional<EventPrizes>& prizes) {
        if (!prizes || std::ranges::none_of(prizes->CardIds, [&](int id) { return IsWanted(id); })) return false;
        eventName = prizes->Name;
        return true;
    };
    const auto info = tradeCard ? tradeCard->GetCardInfo<CardPartInfo>() : nullptr;
    const bool hasParts = info && info->Parts > 0;  // The catalogue tells how many make up the card.
    const int parts = tradeCard ? tradeCard->Count() : 0;
    const Service<ISeasonEventManager> events;

    if (hasParts && parts >= info->Parts) return PartsRedeem;
    if (card->InShop) return Shop;
    if (hasParts && parts > 0 && info->MinimumParts && parts >= *info->MinimumParts) return PartsComplete;
    if (IsInPrimeOffer()) return PrimeOffer;
    if (IsSoldInStore()) return Payment;
    if (events && rewards(events->GetEventPrizes())) return Event;
    if (tradeCard && tradeCard->InTrade) return Trade;
    if (offers(&VOCard::InGiftshop)) return FriendShop;
    if (offers(&VOCard::InBooster)) return Booster;
    rewardedBy = FindOtherCollection();
    if (rewardedBy) return TaskCollection;
    return events && rewards(events->GetCalendarPrizes()) ? CalendarEvent : None;
}

bool TaskCollectionGuide::IsInPrimeOffer() const {
    const Service<IPrimeOfferManager> offers;
    if (!offers) return false;
    return std::ranges::any_of(Split(offers->CurrentPayout(), ';'), [this](const std::string& piece) {
        const std::vector<std::string> parts = Split(piece, ':');
        return parts.size() > 1 && IsWanted(static_cast<int>(ParseWhole(parts[1]).value_or(0)));
    });
}

bool TaskCollectionGuide::IsSoldInStore() const {
    return std::ranges::any_of(Service<StorePaymentManager>()->PaymentConfig(), [this](const auto& package) {
        return package.second.HasPaymentCard(card->Id) || (tradeCard && package.second.HasPaymentCard(tradeCard->Id));
    });
}

TaskCollectionPointer TaskCollectionGuide::FindOtherCollection() const {
    const auto& all = Service<ITaskCollectionsManager>()->Collections();
    const auto found = std::ranges::find_if(all, [this](const TaskCollectionPointer& each) {
        const CardPointer reward = each->Finished ? nullptr : each->RewardCard();
        return reward && IsWanted(reward->Id);
    });
    return found == all.end() ? nullptr : *found;
}

// --- The button

std::string TaskCollectionGuide::ButtonText() const {
    using enum TaskCollectionTaskState;
    switch (state) {
        case None:
            return "";
        case Event:
        case CalendarEvent:
            return Loca::Get("season_" + eventName + "_title");
        case TaskCollection:
            return rewardedBy->Title();
        default:
            return Loca::Get("task_collection_button_label_" +
                             std::string(EnumName(state == BuiltMove ? BreedMove : state)));
    }
}

std::string TaskCollectionGuide::ButtonIcon() const {
    using enum TaskCollectionTaskState;
    switch (state) {
        case PrimeOffer:
            return "icon_diamond";
        case PartsComplete:
        case PartsRedeem:
        case Trade:
            return "swap_icon_small_blue";
        case Place:
        case BreedPlace:
        case BuiltMove:
            return "b_insert_animal_n";
        case BreedBuildingMissing:
        case BreedRunning:
        case BreedMove:
        case Breed:
            return "züchten_n";
        case Release:
            return TaskUtils::GetTaskCollectionTaskIcon(task->Type());
        default:
            return "icon_shoopingcart_verysmall";
    }
}

bool TaskCollectionGuide::MayGo() const {
    using enum TaskCollectionTaskState;
    switch (state) {
        case PartsComplete:
            return tradeCard->Count() > tradeCard->GetCardInfo<CardPartInfo>()->MinimumParts;
        case Place:
        case BreedBuildingMissing:
        case BreedRunning:
        case BreedMove:
        case Breed:
        case None:
            return task->BasicRequirementsSatisfied();
        case BreedPlace:
        case Release:
            return card->Count() > 0;
        default:
            return true;
    }
}

// --- Going there

static void LookAt(Object* sender, const GameEntity& object) {
    const Service<IMessageBus> bus;
    bus->Publish(CloseCurrentWindowMessage(sender));
    bus->Publish(FocusMessage(sender, object.Spatial->Anchor()));
}

static void PlaceCard(Object* sender, const CardPointer& card) {
    Service<IMessageBus>()->Publish(CloseCurrentWindowMessage(sender));
    UseCard(sender, card, false);
}

static void GoToShop(Object* sender, const CardPointer& card) {
    Service<IMessageBus>()->Publish(OpenWindow<ShopWindow>(sender, std::make_shared<ShopWindowAction>(card)));
}

// It may still be under construction, or among the player's cards.
static void GoToBreedingStation(Object* sender) {
    const CardPointer station = CardOfBuilding(BuildingType::Breeding);
    if (station && station->Count() > 0) return PlaceCard(sender, station);
    const IEntityManager& park = *Service<IInstanceManager>()->Own().EntityManager;
    for (const auto* building : park.GetModules<BuildingDataProvider>(GameEntityType::Buildings)) {
        if (building->Type() == BuildingType::Breeding) return LookAt(sender, *building->Owner);
    }
    if (station) GoToShop(sender, station);
}

void TaskCollectionGuide::Go(Object* sender) const {
    using enum TaskCollectionTaskState;
    const Service<IMessageBus> bus;
    const auto showPopup = [&](TypeId type) {
        auto data = std::make_shared<StandardNotificationData>();
        bus->Publish(ShowPopupMessage(sender, {type, {{TextButton("alert_button_ok")}}, data}));
    };
    switch (state) {
        case Shop:
            return GoToShop(sender, card);
        case PrimeOffer:
            return showPopup(TypeId::Of<PrimeOfferPopup>());
        case Payment:
            return Service<StorePaymentManager>()->Open();
        case Event:
            return Service<ISeasonEventManager>()->OpenPopup();
        case PartsComplete:
            return Service<ICardPartManager>()->AskToCompleteCard(tradeCard);
        case PartsRedeem:
            return Service<ICardPartManager>()->RedeemCard(tradeCard->Id);
        case Trade:
            return bus->Publish(
                OpenWindow<TradeWindow>(sender, std::make_shared<TradeWindowAction>(tradeCard->Id), false));
        case FriendShop:
            return bus->Publish(OpenWindow<GiftShopWindow>(sender, std::make_shared<ShopWindowAction>(card), false));
        case Booster:
            return bus->Publish(OpenWindow<BoosterWindow>(sender, nullptr, false));
        case BreedBuildingMissing:
            return GoToBreedingStation(sender);
        case BreedPlace:
            if (const auto* enclosure = BreedingEnclosure()) LookAt(sender, *enclosure->Owner);
            return PlaceCard(sender, card);
        case Place:
            return PlaceCard(sender, card);
        case BreedRunning: {
            const BreedingSlotModel* running = RunningBreeding();  // It may have ended meanwhile.
            return OpenBreedingWindow(sender, running ? running->BreedingEnclosure() : nullptr);
        }
        case Breed: {
            const auto* enclosure = BreedingEnclosure();
            return OpenBreedingWindow(sender, enclosure ? enclosure->Owner : nullptr);
        }
        case BreedMove:
        case BuiltMove:
            if (const auto animals = task->AnimalsInPark(); !animals.empty()) LookAt(sender, *animals.front()->Owner);
            return;
        case Release:
            return AskWhatToGiveAway(sender, card, SellCardNotificationData::Options::Release);
        case TaskCollection: {
            auto action = std::make_shared<TaskCollectionsWindowAction>();
            action->Collection = rewardedBy;
            return bus->Publish(OpenWindow<TaskCollectionsWindow>(sender, action));
        }
        case CalendarEvent:
            return showPopup(TypeId::Of<CalendarEventPopup>());
        default:
            return;
    }
}

}  // namespace Verantis::Pavilo
