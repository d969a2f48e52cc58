/*
 * Works out what the player can do next for a collection task and takes them there. The
 * constructor judges the task once through Judge, which may pass on to JudgeBreeding or FindSource
 * and leaves behind what the state needs, such as the card of parts, the event's name or the
 * rewarding collection. FindWay maps the state to a Way, a row of functions for label, usability
 * and action. The state stays as judged while those functions ask for stock and animals anew, so a
 * changed game needs a new guide.
 */
#include "progress/collections/TaskCollectionGuide.h"

#include <algorithm>
#include <map>

#include "breeding/BreedingManager.h"
#include "breeding/BreedingWindowAction.h"
#include "cards/CardNotifications.h"
#include "cards/FindOutsideShop.h"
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
#include "progress/collections/TaskCollectionsManager.h"
#include "progress/collections/TaskCollectionsWindow.h"
#include "social/trade/TradeWindowAction.h"
#include "store/PaymentRecords.h"
#include "store/StorePaymentManager.h"
#include "ui/popups/NotificationButton.h"
#include "ui/popups/Popups.h"
#include "ui/windows/Navigator.h"

namespace Verantis::Pavilo {

// The names alone suffice here, as these windows serve only as template arguments for the messages
// that open them.
class BoosterWindow;
class CalendarEventPopup;
class GiftShopWindow;
class MuseumWindow;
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
    // The order of the questions is the order of preference: done, ready to be carried out, helped
    // by what the player has, and only then where to get the card.
    if (task->Fulfilled) return None;
    if (task->BasicRequirementsSatisfied()) {
        if (task->IsBreed()) return JudgeBreeding();
        // Tasks of other kinds whose requirements are met need no step from the player, so they
        // get None and the button is hidden.
        return task->IsBuild() ? Place : task->IsRelease() ? Release : None;
    }
    // From here on the card is dereferenced freely, also in FindSource.
    if (!card) return None;
    // If the shop has the card, this is passed over and the search goes on, so that a bought
    // animal can be released instead.
    if (task->IsRelease() && !card->InShop && AnimalToStore()) return Release;  // Nobody likes to part with theirs.
    // A part is its own trade card; for other cards it is the part that can be redeemed for them.
    // It may be null, which the later checks allow for. It must be set before FindSource, which
    // reads it.
    tradeCard = card->Type == CardType::Part ? card : Service<ICardManager>()->GetCardPartByRedeemId(card->Id);
    if (task->IsBreed() && card->Count() > 0) return BreedPlace;
    // StandApart also sets noCoupleAvailable, so it must be called before that is read. For
    // breeding, animals apart help only if they make a couple; for the other task any will do.
    const bool helpsToMove = NeedsCompany(*task) && StandApart() && !(task->IsBreed() && noCoupleAvailable);
    return helpsToMove ? BuiltMove : FindSource();
}

TaskCollectionTaskState TaskCollectionGuide::JudgeBreeding() const {
    using enum TaskCollectionTaskState;
    // Comes first, since without a finished breeding building neither a pair nor a running
    // breeding leads any further.
    if (!Service<IInstanceManager>()->Own().Park->HasFinished(BuildingType::Breeding)) return BreedBuildingMissing;
    // With a pair at home the only question is whether it is already breeding. Without one, a card
    // in stock can complete a pair, so it goes before a running breeding; moving animals is what
    // remains.
    if (HomeOfPair(*card)) return RunningBreeding() ? BreedRunning : Breed;
    if (card->Count() > 0) return BreedPlace;
    return RunningBreeding() ? BreedRunning : BreedMove;
}

const BreedingSlotModel* TaskCollectionGuide::RunningBreeding() const {
    const auto& slots = Service<IBreedingManager>()->SlotModels();
    const auto running = std::ranges::find_if(slots, [this](const BreedingSlotModel& slot) {
        // Only busy slots are asked for their card, and even that may be null.
        const CardPointer bred = slot.IsBusy() ? slot.BreedingCard() : nullptr;
        return bred && bred->Id == card->Id;
    });
    return running == slots.end() ? nullptr : &*running;
}

AnimalDataProvider* TaskCollectionGuide::AnimalToStore() const {
    const std::vector<AnimalDataProvider*> animals = task->AnimalsInPark();
    const auto found = std::ranges::find_if(
        animals, [](const auto* animal) { return animal->GetCancelResult().CanEntityBeRemoved(); });
    return found == animals.end() ? nullptr : *found;
}

bool TaskCollectionGuide::StandApart() {
    const std::vector<AnimalDataProvider*> animals = task->AnimalsInPark();
    // Fewer than two animals can't be apart. noCoupleAvailable then keeps its former value, as
    // nothing has been learned about couples.
    if (animals.size() < 2) return false;
    const AnimalDataProvider& first = *animals.front();
    const auto livesElsewhere = [&](const auto* other) { return other->EnclosureEntity() != first.EnclosureEntity(); };
    // Compares with the first animal only. A male in one enclosure and a male in another give
    // true; if the second is a female, it gives false. If all share one enclosure, nobody lives
    // elsewhere and it gives true as well.
    noCoupleAvailable = std::ranges::none_of(
        animals, [&](const auto* other) { return livesElsewhere(other) && other->Gender() != first.Gender(); });
    return std::ranges::any_of(animals, livesElsewhere);
}

// --- Where the card is to be had

bool TaskCollectionGuide::IsWanted(int cardId) const {
    // A reward helps if it is the card itself or the part that leads to it.
    return cardId == card->Id || (tradeCard && cardId == tradeCard->Id);
}

TaskCollectionTaskState TaskCollectionGuide::FindSource() {
    using enum TaskCollectionTaskState;
    // Takes a pointer to one of the card's flags, so that one test covers both the card and its
    // part.
    const auto offers = [this](bool VOCard::*place) {
        return card.get()->*place || (tradeCard && tradeCard.get()->*place);
    };
    // Besides answering, it stores the name of the matching event, which later becomes the label
    // of the button. Without a match the name is left alone.
    const auto rewards = [this](const std::optional<EventPrizes>& prizes) {
        if (!prizes || std::ranges::none_of(prizes->CardIds, [&](int id) { return IsWanted(id); })) return false;
        eventName = prizes->Name;
        return true;
    };
    const auto info = tradeCard ? tradeCard->GetCardInfo<CardPartInfo>() : nullptr;
    const bool hasParts = info && info->Parts > 0;  // The catalogue tells how many make up the card.
    const int parts = tradeCard ? tradeCard->Count() : 0;
    // May be absent, hence the checks before each use.
    const Service<ISeasonEventManager> events;

    // The first source that fits wins. Say a card takes 10 parts, with a minimum of 6. With 10 in
    // hand it is redeemed, even if the shop has it. With 7 the shop comes first, and completing
    // follows only if the shop doesn't have it. With 3 the search goes on below.
    if (hasParts && parts >= info->Parts) return PartsRedeem;
    if (card->InShop) return Shop;
    if (hasParts && parts > 0 && info->MinimumParts && parts >= *info->MinimumParts) return PartsComplete;
    if (IsInPrimeOffer()) return PrimeOffer;
    if (IsSoldInStore()) return Payment;
    if (events && rewards(events->GetEventPrizes())) return Event;
    // Only the part can be traded, so this state is given only when tradeCard is set; TradeParts
    // relies on that.
    if (tradeCard && tradeCard->InTrade) return Trade;
    if (offers(&VOCard::InGiftshop)) return FriendShop;
    if (offers(&VOCard::InBooster)) return Booster;
    // Kept in a member because the button later needs the collection for its title and for the
    // window it opens.
    rewardedBy = FindOtherCollection();
    if (rewardedBy) return TaskCollection;
    if (events && rewards(events->GetCalendarPrizes())) return CalendarEvent;
    return IsFoundByMuseum(*card) ? Museum : None;
}

bool TaskCollectionGuide::IsInPrimeOffer() const {
    const Service<IPrimeOfferManager> offers;
    if (!offers) return false;
    // A reward's Value is read as a card's id only after IsCard has confirmed its kind.
    return std::ranges::any_of(VOReward::ParseList(offers->CurrentPayout()),
                               [this](const VOReward& each) { return each.IsCard() && IsWanted(each.Value); });
}

bool TaskCollectionGuide::IsSoldInStore() const {
    return std::ranges::any_of(Service<StorePaymentManager>()->PaymentConfig(), [this](const auto& package) {
        return package.second.HasPaymentCard(card->Id) || (tradeCard && package.second.HasPaymentCard(tradeCard->Id));
    });
}

TaskCollectionPointer TaskCollectionGuide::FindOtherCollection() const {
    const auto& all = Service<ITaskCollectionsManager>()->Collections();
    const auto found = std::ranges::find_if(all, [this](const TaskCollectionPointer& each) {
        // A finished collection no longer counts as a source, and others may have no reward card.
        const CardPointer reward = each->Finished ? nullptr : each->RewardCard();
        return reward && IsWanted(reward->Id);
    });
    return found == all.end() ? nullptr : *found;
}

// --- Going there

static void LookAt(Object* sender, const GameEntity& object) {
    // The bus works through its messages in the order they are published here: the window is
    // closed first, then the view is moved to the object.
    const Service<IMessageBus> bus;
    bus->Publish(CloseCurrentWindowMessage(sender));
    bus->Publish(FocusMessage(sender, object.Spatial->Anchor()));
}

static void PlaceCard(Object* sender, const CardPointer& card) {
    Service<IMessageBus>()->Publish(CloseCurrentWindowMessage(sender));
    UseCard(sender, card, false);
}

static void GoToShop(Object* sender, const CardPointer& card, bool toSetFree = false) {
    const auto action = std::make_shared<ShopWindowAction>(card);
    // Set only for a release task, where the card is bought in order to be set free again.
    if (toSetFree) action->ToSetFree = card;
    // Remembers the way back before the shop opens.
    action->Back = Navigator::WayBack();
    Service<IMessageBus>()->Publish(OpenWindow<ShopWindow>(sender, action));
}

// In its menu, with which it goes back to the cards.
static void LookAtBox(Object* sender, GameEntity& animal) {
    LookAt(sender, animal);
    Service<IMessageBus>()->Publish(
        ShowContextMenuMessage(sender, animal.shared_from_this(), animal.Spatial->Anchor(), ContextMenuIcons::Remove));
}

// Tabs and shops that cover this window show without the opening animation.
template <class Window>
static void Switch(Object* sender, std::shared_ptr<BaseWindowAction> action = nullptr) {
    // The last argument switches off the opening animation.
    Service<IMessageBus>()->Publish(OpenWindow<Window>(sender, std::move(action), false));
}

// For popups that need no data of their own: they get a plain base object and a single OK button.
template <class View>
static void OpenPopup(Object* sender) {
    Service<IMessageBus>()->Publish(
        Popup<View>(sender, std::make_shared<INotificationData>(), {{TextButton("alert_button_ok")}}));
}

// It may still be under construction, or among the player's cards.
static void GoToBreedingStation(Object* sender) {
    const CardPointer station = CardOfBuilding(BuildingType::Breeding);
    // A station in stock goes first, then one that already stands in the park, and last the shop.
    // The park is searched although the state says the building is missing, because that state
    // only means that none is finished.
    if (station && station->Count() > 0) return PlaceCard(sender, station);
    const IEntityManager& park = *Service<IInstanceManager>()->Own().EntityManager;
    for (const auto* building : park.GetModules<BuildingDataProvider>(GameEntityType::Buildings)) {
        if (building->Type() == BuildingType::Breeding) return LookAt(sender, *building->Owner);
    }
    // Without a card for the building there is nothing to buy, and the click has no effect.
    if (station) GoToShop(sender, station);
}

// --- All that can be done

struct TaskCollectionGuide::Way {
    using Guide = const TaskCollectionGuide&;

    const char* Icon;
    void (*Go)(Guide guide, Object* sender);
    // The defaults let most rows of the table name just an icon and an action; they are then
    // usable at any time and labelled after their state.
    bool (*MayGo)(Guide guide) = Always;
    std::string (*Text)(Guide guide) = NameOfState;

    // The flag makes the shop remember the card for release when the task asks for that.
    static void Buy(Guide guide, Object* sender) { GoToShop(sender, guide.card, guide.task->IsRelease()); }
    static void BuyOffer(Guide, Object* sender) { OpenPopup<PrimeOfferPopup>(sender); }
    static void BuyPackage(Guide, Object*) { OpenPremiumStore(); }
    static void BuyGift(Guide guide, Object* sender) {
        Switch<GiftShopWindow>(sender, std::make_shared<ShopWindowAction>(guide.card));
    }
    static void OpenBoosters(Guide, Object* sender) { Switch<BoosterWindow>(sender); }
    static void OpenEvent(Guide, Object*) { Service<ISeasonEventManager>()->OpenPopup(); }
    static void OpenCalendar(Guide, Object* sender) { OpenPopup<CalendarEventPopup>(sender); }
    static void OpenCollection(Guide guide, Object* sender) {
        const auto action = std::make_shared<TaskCollectionsWindowAction>(guide.rewardedBy);
        Service<IMessageBus>()->Publish(OpenWindow<TaskCollectionsWindow>(sender, action));
    }
    static void TradeParts(Guide guide, Object* sender) {
        // Needs tradeCard, which is sure to be set in the states that lead here. The same holds
        // for the two functions on parts below.
        Switch<TradeWindow>(sender, std::make_shared<TradeWindowAction>(guide.tradeCard->Id));
    }
    static void CompleteParts(Guide guide, Object*) { Service<ICardPartManager>()->AskToCompleteCard(guide.tradeCard); }
    static void RedeemParts(Guide guide, Object*) { Service<ICardPartManager>()->RedeemCard(guide.tradeCard->Id); }
    static void Build(Guide guide, Object* sender) { PlaceCard(sender, guide.card); }
    static void SetFree(Guide guide, Object* sender) {
        // Cards in stock can be given away directly. Only without any is an animal in the park
        // looked up, and it has to be put back among the cards first.
        const AnimalDataProvider* animal = guide.card->Count() > 0 ? nullptr : guide.AnimalToStore();
        if (animal) return LookAtBox(sender, *animal->Owner);
        AskWhatToGiveAway(sender, guide.card, SellCardNotificationData::Options::Release);
    }
    static void BuildStation(Guide, Object* sender) { GoToBreedingStation(sender); }
    static void AddPartner(Guide guide, Object* sender) {
        // Looks at the home only if there is one, and then starts placing the card in either case.
        if (const GameEntity* home = HomeOfPair(*guide.card)) LookAt(sender, *home);
        PlaceCard(sender, guide.card);
    }
    static void WatchBreeding(Guide guide, Object* sender) {
        const BreedingSlotModel* running = guide.RunningBreeding();  // It may have ended meanwhile.
        OpenBreedingWindow(sender, running ? running->BreedingEnclosure() : nullptr);
    }
    static void BeginBreeding(Guide guide, Object* sender) { OpenBreedingWindow(sender, HomeOfPair(*guide.card)); }
    static void LookAtAnimals(Guide guide, Object* sender) {
        const auto animals = guide.task->AnimalsInPark();
        // Asks again instead of relying on the judgement, as the animals may have left the park
        // since; then nothing happens.
        if (!animals.empty()) LookAt(sender, *animals.front()->Owner);
    }
    static void OpenMuseum(Guide, Object* sender) { Service<IMessageBus>()->Publish(OpenWindow<MuseumWindow>(sender)); }
    static void Stay(Guide, Object*) {}

    static bool Always(Guide) { return true; }
    static bool WhenReady(Guide guide) { return guide.task->BasicRequirementsSatisfied(); }
    // For steps that use up a card. The task's own requirements may still be unmet at this point,
    // so WhenReady would lock the button.
    static bool WithCard(Guide guide) { return guide.card->Count() > 0; }
    // Matches the two ways of SetFree: a card in stock or an animal that can be removed from the
    // park.
    static bool WithAnimal(Guide guide) { return WithCard(guide) || guide.AnimalToStore(); }

    static std::string NameOfState(Guide guide) {
        // The text key is built from the enumerator's name, so renaming a state also needs a new
        // key in the translations.
        return Loca::Get("task_collection_button_label_" + std::string(EnumName(guide.state)));
    }
    static std::string NameOfEvent(Guide guide) { return Loca::Get("season_" + guide.eventName + "_title"); }
    // Dereferences rewardedBy, which FindSource has set whenever it returns TaskCollection.
    static std::string NameOfCollection(Guide guide) { return guide.rewardedBy->Title(); }
    static std::string BringTogether(Guide) { return Loca::Get("task_collection_button_label_breed_move"); }
    static std::string Nothing(Guide) { return ""; }
};

const TaskCollectionGuide::Way& TaskCollectionGuide::FindWay() const {
    using enum TaskCollectionTaskState;
    constexpr const char* Cart = "icon_shoopingcart_verysmall";
    constexpr const char* Parts = "swap_icon_small_blue";
    constexpr const char* Animal = "b_insert_animal_n";
    constexpr const char* Pair = "züchten_n";
    // Built once, at the first call, and then shared by all guides. This works because the
    // functions hold nothing themselves and get the guide handed in.
    static const std::map<TaskCollectionTaskState, Way> ways{
        {Shop, {Cart, Way::Buy}},
        {PrimeOffer, {"icon_diamond", Way::BuyOffer}},
        {Payment, {Cart, Way::BuyPackage}},
        {FriendShop, {Cart, Way::BuyGift}},
        {Booster, {Cart, Way::OpenBoosters}},
        {Event, {Cart, Way::OpenEvent, Way::Always, Way::NameOfEvent}},
        {CalendarEvent, {Cart, Way::OpenCalendar, Way::Always, Way::NameOfEvent}},
        {TaskCollection, {Cart, Way::OpenCollection, Way::Always, Way::NameOfCollection}},
        {Trade, {Parts, Way::TradeParts}},
        {PartsComplete, {Parts, Way::CompleteParts}},
        {PartsRedeem, {Parts, Way::RedeemParts}},
        {Place, {Animal, Way::Build, Way::WhenReady}},
        {Release, {"release", Way::SetFree, Way::WithAnimal}},
        {BreedBuildingMissing, {Pair, Way::BuildStation, Way::WhenReady}},
        {BreedPlace, {Animal, Way::AddPartner, Way::WithCard}},
        {BreedRunning, {Pair, Way::WatchBreeding, Way::WhenReady}},
        {Breed, {Pair, Way::BeginBreeding, Way::WhenReady}},
        {BreedMove, {Pair, Way::LookAtAnimals, Way::WhenReady}},
        {BuiltMove, {Animal, Way::LookAtAnimals, Way::Always, Way::BringTogether}},
        {Museum, {Parts, Way::OpenMuseum}},
        {None, {Cart, Way::Stay, Way::WhenReady, Way::Nothing}},
    };
    // Throws if a state has no row, so each new state needs an entry above.
    return ways.at(state);
}

std::string TaskCollectionGuide::ButtonText() const { return FindWay().Text(*this); }
std::string TaskCollectionGuide::ButtonIcon() const { return FindWay().Icon; }
// Asked anew at each call, so the answer can change while the state stays the same, for example
// once the last card in stock is used.
bool TaskCollectionGuide::MayGo() const { return FindWay().MayGo(*this); }
void TaskCollectionGuide::Go(Object* sender) const { FindWay().Go(*this, sender); }

}  // namespace Verantis::Pavilo
