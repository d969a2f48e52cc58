/*
 * Keeps the player's breeding places as a sorted list of models and turns the end of a breeding
 * into cards, experience and news. The list is built when the slots are ready; each model looks up
 * its slot on demand, so a changed slot needs no rebuild. An ended breeding arrives either as a
 * finished slot or as the answer to a payment, and both go through ReceiveYoung. That refreshes
 * the notifications, whose news of a breeding goes to OnBreedingDone, and TellBirth words a
 * success. Between these steps, isAwaited and births carry what must be remembered.
 */
#include "breeding/BreedingManager.h"

#include <algorithm>
#include <numeric>

#include "backend/Statistics.h"
#include "breeding/BreedingFinishedNotification.h"
#include "breeding/BreedingMessages.h"
#include "breeding/EnclosureBreedingModule.h"
#include "breeding/slots/AbstractSlotsManager.h"
#include "breeding/slots/AbstractSlotsMessages.h"
#include "breeding/tasks/BreedingService.h"
#include "breeding/tasks/BreedingTaskManager.h"
#include "cards/CardImage.h"
#include "cards/ICardManager.h"
#include "core/ILocalization.h"
#include "core/Logger.h"
#include "core/ServiceLocator.h"
#include "core/ServiceManager.h"
#include "park/definitions/IFactoryManager.h"
#include "park/model/EffectMessages.h"
#include "park/model/EntityMessages.h"
#include "park/model/IInstanceManager.h"
#include "park/model/ParkMessages.h"
#include "park/objects/AnimalDataProvider.h"
#include "park/objects/EnclosureContainerModule.h"
#include "park/objects/KindFactories.h"
#include "ui/popups/NotificationButton.h"

namespace Verantis::Pavilo {

// The name is enough, since its one use here is TypeId::Of.
class BreedingWindow;

static const Offer<IBreedingManager, BreedingManager> offerBreedingManager;

std::vector<GameEntityPointer> GetEnclosuresForBreeding() {
    return Service<IInstanceManager>()->Own().EntityManager->GetEntitiesOfType(GameEntityType::Enclosures);
}

// A match is kept as a fallback while the search goes on, and the first one whose state is
// Possible ends it. With pairs in enclosures one, two and three, of which only the second is
// Possible, the second is returned; if none is, the third.
GameEntity* HomeOfPair(const VOCard& species) {
    GameEntity* home = nullptr;
    for (const GameEntityPointer& enclosure : GetEnclosuresForBreeding()) {
        const auto* contents = enclosure->GetModule<EnclosureContainerModule>();
        // One grown animal stands for the species of the whole enclosure.
        const AnimalDataProvider* animal = contents ? contents->GetAnyGrownAnimal() : nullptr;
        if (!animal || animal->CardId() != species.Id || !contents->IsCoupleAvailable()) continue;
        home = enclosure.get();
        const auto* place = enclosure->GetModule<EnclosureBreedingModule>();
        if (place && place->IsBreedingPossible() == BreedingState::Possible) break;
    }
    return home;
}

BreedingManager::BreedingManager(IMessageBus* bus, BreedingService* tasks, ICardManager* cards,
                                 IUserLevelProvider* levels, IStatistics* statistics,
                                 IBackendNotificationManager* notifications)
    : InitializableService(bus),
      tasks(tasks),
      cards(cards),
      levels(levels),
      statistics(statistics),
      notifications(notifications) {
    // Registered once per object. In InitializeSelf it would be added again with every new
    // initialization, as DeInitializeSelf doesn't take it back.
    notifications->AddNotificationHandler(NotificationType::BreedingFinished, this, &BreedingManager::OnBreedingDone);
}

void BreedingManager::InitializeSelf() {
    Listen<AbstractSlotsReadyMessage>(&BreedingManager::BuildModels);
    Listen<PaymentSuccessMessage<BreedingSlotPaymentResponse>>(&BreedingManager::HandleBreedingResponse);
    Listen<AbstractSlotFinishedMessage>([this](const AbstractSlotFinishedMessage& message) {
        // Slots of other types send this message too, and what they grant is not for this manager
        // to hand out.
        if (message.Slot.Type == AbstractSlotType::Breeding) ReceiveYoung(message.Granted);
    });
    Listen<UpdateAbstractSlotMessage>(&BreedingManager::CheckBreedings);
    // Walks through all enclosures on each tick, so Refresh has to stay cheap.
    Listen<GameTickMessage>(&BreedingManager::CheckBreedings);
    Listen<GameEntityBuiltMessage>([this](const GameEntityBuiltMessage& message) {
        if (message.Card) NoteHome(*message.Card);
    });
}

// --- The places

void BreedingManager::BuildModels() {
    // A repeated message replaces the list instead of doubling it. Pointers from FreePlace and
    // NextUpgrade lead into this vector and are invalid from here on.
    models.clear();
    for (const auto& prototype : Service<AbstractSlotsManager>()->GetPrototypes(AbstractSlotType::Breeding)) {
        models.emplace_back(prototype);
    }
    // FreePlace and NextUpgrade take the first match, so this order is what makes it the one with
    // the lowest number.
    std::ranges::sort(models, {}, [](const BreedingSlotModel& model) { return model.Prototype().Number; });
    CheckBreedings();
}

void BreedingManager::CheckBreedings() {
    // Ticks also come before the slots are ready and find no models then.
    if (models.empty()) return;
    for (const GameEntityPointer& enclosure : GetEnclosuresForBreeding()) {
        if (auto* place = enclosure->GetModule<EnclosureBreedingModule>()) place->Refresh();
    }
}

std::vector<BreedingSlotModel> BreedingManager::GetAllBreedingsInProcess() const {
    std::vector<BreedingSlotModel> running;
    std::ranges::copy_if(models, std::back_inserter(running), &BreedingSlotModel::IsActive);
    return running;
}

int BreedingManager::BreedingBonusFromUpgrades() const {
    // Locked places add nothing: with chances of 5 and 10 unlocked and 20 locked, the sum is 15.
    return std::accumulate(models.begin(), models.end(), 0, [](int sum, const BreedingSlotModel& model) {
        return sum + (model.IsUnlocked() ? model.Prototype().BreedingChance : 0);
    });
}

const BreedingSlotModel* BreedingManager::FreePlace() const {
    // A place without a slot isn't busy either, so the slot must be checked as well, or it would
    // pass for free.
    const auto free = std::ranges::find_if(models, [](const auto& model) { return model.Slot() && !model.IsBusy(); });
    return free == models.end() ? nullptr : &*free;
}

const BreedingSlotModel* BreedingManager::NextUpgrade() const {
    const auto next = std::ranges::find_if(models, [](const auto& model) { return !model.IsUnlocked(); });
    return next == models.end() ? nullptr : &*next;
}

// --- What comes of a breeding

void BreedingManager::GrantCard(const GrantedData& granted) {
    // No card, a card with id 0 or an amount below 1 all mean that there is nothing to add.
    if (!granted.GrantedCard || granted.GrantedCard->Id == 0 || granted.GrantedCardAmount < 1) return;
    cards->AddCard(*granted.GrantedCard, granted.GrantedCardAmount);
}

// A breeding has ended: by its time, or because the player has paid for that.
void BreedingManager::ReceiveYoung(const GrantedData& granted) {
    GrantCard(granted);
    levels->GrantedXp(granted.GrantedXp);
    tasks->getBreedingTask();
    // The news isn't made here: OnBreedingDone makes it once the notification manager hands over
    // what the back end reports.
    notifications->RefreshNotifications();
}

// All requests about a place share this response type, so only the type of the request tells them
// apart. A null request fails both casts, and then just a granted card is handled.
void BreedingManager::HandleBreedingResponse(const PaymentSuccessMessage<BreedingSlotPaymentResponse>& message) {
    const auto& answer = message.Response.Data;
    const IPaymentRequest* request = message.Response.Request.get();
    if (dynamic_cast<const InstantFinishBreedingRequest*>(request)) {
        // Without data there is nothing to hand out, so the slots manager takes over all slots
        // instead.
        if (!answer.Data) return Service<AbstractSlotsManager>()->TakeOverAll();
        // Must be set before ReceiveYoung, which refreshes the notifications: OnBreedingDone reads
        // and clears the flag. Set later, it could miss its own news and mark the next one.
        isAwaited = answer.Success;
        if (answer.Success) ReceiveYoung(*answer.Data);
        return;
    }
    if (answer.Data) GrantCard(*answer.Data);
    const auto* start = dynamic_cast<const StartBreedingRequest*>(request);
    if (!start) return;
    // A slot in the answer is the sign that the breeding has begun. The request's own model can be
    // passed on, since it looks up the current slot whenever it is asked.
    if (answer.Slot) return bus->Publish(BreedingStartedMessage(this, start->Slot));
    Logger::Log("[Breeding]Breeding started on a slot that was not available!", LogLevel::Warning);
    Service<AbstractSlotsManager>()->TakeOverAll();
}

static std::shared_ptr<VOAnimalsTemplate> SpeciesOf(const VOCard& card) {
    return Service<IFactoryManager>()->GetFactory<AnimalFactory>()->Templates.GetTemplateByCardID(card.Id);
}

// Null when it has none.
static CardPointer CardOfBaby(const VOCard& parentCard) {
    // Young and grown animals have templates of their own, linked by ParentId. The first template
    // that names this parent gives the card.
    const auto parent = SpeciesOf(parentCard);
    for (const auto& animal : Service<IFactoryManager>()->GetFactory<AnimalFactory>()->Templates.GetTemplates()) {
        if (parent && animal->ParentId == parent->Id) return Service<ICardManager>()->GetCard(animal->CardId);
    }
    return nullptr;
}

// As soon as nothing covers them.
void BreedingManager::ShowFamily(const VOCard& parent) {
    // Ends at the first match, so two places with the same species show one effect.
    // BreedingEnclosure is null unless the place is busy, so a place freed in the meantime shows
    // none.
    for (const BreedingSlotModel& model : models) {
        GameEntity* enclosure = model.BreedingEnclosure();
        const CardPointer species = model.BreedingCard();
        if (!enclosure || !species || species->Id != parent.Id) continue;
        return bus->Publish(
            ShowEffectMessage(this, EffectType::SpawnEmployeeEffect, {}, {}, enclosure->shared_from_this()));
    }
}

// Nobody needs to hear of a baby that they have just brought home. But it may have been an older one.
void BreedingManager::NoteHome(const VOCard& young) {
    // Compares the cards of this kind with the news that wait for it. With one news and a count of
    // 0, 0 < 1 holds and it was the newborn; with a count of 1 it fails, and the news stays.
    const bool isNewborn = young.Count() < static_cast<int>(births.count(young.Id));
    // Takes out a single entry, so other news for the same card keep waiting. The test above holds
    // only if there is one, as long as the count isn't negative.
    if (isNewborn) notifications->SetNotificationFetched(births.extract(young.Id).mapped());
}

// Of its species in this zoo, as far as the player knows: those of whom they haven't heard are counted later.
bool BreedingManager::IsFirst(const VOCard& baby, const VOCard& parent) const {
    // Has to be asked before TellBirth enters the baby in births, or the baby would already count
    // as known.
    const auto species = SpeciesOf(parent);
    return species && !births.contains(baby.Id) && statistics->GetActionAmount(AnimalActions::Bred, species->Id) == 0;
}

NotificationConfig BreedingManager::OnBreedingDone(const VOBackendNotification& news) {
    const CardPointer parent = cards->GetCard(static_cast<int>(news.Params["breeding_card"].Whole()));
    const bool success = news.Params["success"].Flag();
    auto data = std::make_shared<BreedingFinishedNotificationData>();
    data->Id = news.Id;
    data->Success = success;
    data->Title = Loca::Get("breed_done_popup_breed_done_title");
    data->AdditionalData = {PopupDisplayData::Experience(news.Params["granted_xp"].Whole())};
    data->Window = TypeId::Of<BreedingWindow>();
    data->AwaitsWindow = true;
    data->BannerSuffices = true;
    using enum PopupPriority;
    // Reads the flag and clears it at once, so a payment affects one news only. The awaited one
    // keeps the default priority.
    if (!std::exchange(isAwaited, false)) data->Priority = success ? PriorityBreeding : PriorityBreedingTask;
    const NotificationButtons buttons{{TextButton("alert_button_ok")}};
    if (success) {
        // The id must be set by now, because TellBirth stores it in births for NoteHome.
        TellBirth(*data, parent, news.Params["granted_card_count"].Whole());
        return {TypeId::Of<BreedingFinishedNotification>(), buttons, data};
    }
    data->Content = Loca::Get("breed_done_popup_breed_failed");
    const std::string name = parent ? parent->Translation() : "";
    data->InShort = Loca::Get("breed_failed_in_short", {{"names", name}});
    data->Shared = {name, "breed_failed_in_short"};
    data->Picture = CardImage::Of(parent);
    return {TypeId::Of<StandardBackendNotification>(), buttons, data};
}

// Name, description and picture come from the baby, or from the parent if there is no card for a
// baby. With neither, the texts get empty names.
void BreedingManager::TellBirth(BreedingFinishedNotificationData& data, const CardPointer& parent, int64_t born) {
    const CardPointer baby = parent ? CardOfBaby(*parent) : nullptr;
    const CardPointer shown = baby ? baby : parent;
    const std::string name = shown ? shown->Translation() : "";
    // Three born with the name "Zebra" give "Zebra (3x)"; a single one stays "Zebra".
    const std::string who = name + (born > 1 ? " (" + std::to_string(born) + "x)" : "");
    data.SubTitle = Loca::Get("breed_done_welcome", {{"animal", name}});
    data.Content = Loca::Get(born > 1 ? "breed_done_popup_breed_multiple" : "breed_done_popup_breed_done",
                             {{"count", born}, {"character", shown ? shown->Description() : ""}});
    data.InShort = Loca::Get("breed_done_in_short", {{"animal", who}});
    data.Shared = {who, "breed_done_in_short_all"};
    data.Picture = CardImage::Of(shown);
    data.ShowFireworks = true;
    // The parent's rarity counts even where the baby is shown; without a parent or a rarity it is
    // Common.
    data.Rarity = static_cast<int>(parent ? parent->Rarity.value_or(CardRarity::Common) : CardRarity::Common);
    data.IsPraise = data.IsNews() && baby && IsFirst(*baby, *parent);  // Nobody should miss that in a list or banner.
    // The parent is captured by value, since the closing comes after this method has returned.
    if (parent) data.OnClose = [this, parent](auto&) { ShowFamily(*parent); };
    if (parent) bus->Publish(UpdateStatActionMessage(this, AnimalActions::Bred, parent->Id, 1));
    // Several births for one card can wait at the same time, each with its own notification id,
    // hence a multimap.
    if (baby) births.emplace(baby->Id, data.Id);
    statistics->RefreshStat(StatisticTypes::Breed);
}

}  // namespace Verantis::Pavilo
