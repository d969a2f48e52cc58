/*
 * Keeps the museum's exhibits and staff as models built from slot templates, and announces a grown
 * museum level and the staff's finds as news. Messages drive it: when the slots are ready the
 * models are built, a finished slot becomes news, and a building update refreshes the museum and
 * checks its level. The models ask the slots manager for their slot at each call, so a changed
 * slot needs no rebuild. Finds are added up per card until their news is closed, so that a later
 * news can include the earlier parts.
 */
#include "breeding/museum/MuseumManager.h"

#include <algorithm>

#include "breeding/slots/AbstractSlotsManager.h"
#include "breeding/slots/AbstractSlotsMessages.h"
#include "cards/CardImage.h"
#include "cards/CardUtils.h"
#include "cards/ICardManager.h"
#include "cards/parts/ICardPartManager.h"
#include "core/ILocalization.h"
#include "core/ServiceLocator.h"
#include "core/ServiceManager.h"
#include "core/SoundManager.h"
#include "engine/data/Text.h"
#include "park/buildings/StaticBuildingMessages.h"
#include "park/model/IInstanceManager.h"
#include "park/view/pins/DynamicPins.h"
#include "ui/popups/Announcements.h"
#include "ui/popups/StandardPopup.h"

namespace Verantis::Pavilo {

class MuseumWindow;

static const Offer<MuseumManager> offerMuseumManager;
static const OfferAlias<IMuseumLevel, MuseumManager> offerInterface;

void MuseumManager::InitializeSelf() {
    Listen<AbstractSlotsReadyMessage>(&MuseumManager::BuildModels);
    Listen<AbstractSlotFinishedMessage>(&MuseumManager::TellFind);
    Listen<DnaSampleTakenMessage>(&MuseumManager::TakeOver);
    Listen<UpdateStaticBuildingsMessage>(&MuseumManager::OnBuildingsUpdated);
}

void MuseumManager::DeInitializeSelf() {
    ForgetModels();
    findsOfCards.clear();
}

void MuseumManager::ForgetModels() {
    exhibits.clear();
    explorers.clear();
    assistants.clear();
}

// The lists are emptied first, so that a second ready message does not double the models. Pointers
// from ExhibitOf lead into exhibits and end here. TellLevel comes last because it needs the
// exhibits.
void MuseumManager::BuildModels() {
    ForgetModels();
    const Service<AbstractSlotsManager> slots;
    for (const auto& prototype : slots->GetEraTemplates()) exhibits.emplace_back(prototype);
    for (const auto& prototype : slots->GetPrototypes(AbstractSlotType::Fossil)) explorers.emplace_back(prototype);
    for (const auto& prototype : slots->GetPrototypes(AbstractSlotType::Dna)) assistants.emplace_back(prototype);
    TellLevel();
}

bool MuseumManager::IsEraUnlocked(const std::string& era) const {
    const auto first =
        std::ranges::find(exhibits, era, [](const EraSlotModel& exhibit) { return exhibit.Prototype().Group; });
    // An era is open once its first listed exhibit has a slot, or if that exhibit has no price at
    // all. A price of 0 is not the same: such an era still has to be opened.
    return first != exhibits.end() && (first->Slot() || !first->Prototype().Price);
}

std::string MuseumManager::FreeEras(int64_t level) const {
    std::vector<std::string> eras;
    for (const EraSlotModel& exhibit : exhibits) {
        const VOAbstractEraSlotTemplate& first = exhibit.Prototype();
        // A condition of 3 is met at level 3 or 4 but not at 2. An exhibit with a price of 0 and
        // no conditions is free at any level.
        const bool isFree =
            first.Price && first.Price->Price == 0 &&
            std::ranges::all_of(first.Conditions, [level](const auto& condition) { return condition.Amount <= level; });
        if (isFree && !IsEraUnlocked(first.Group)) eras.push_back(Loca::Get(first.Group + "_name"));
    }
    return Join(eras, ", ");
}

// --- The building

const VOStaticBuilding* MuseumManager::GetMuseumVo() const {
    return buildings->GetStaticBuildingByType(StaticBuildingType::Museum);
}

int MuseumManager::GetCurrentLevel() { return GetMuseumVo() ? GetMuseumVo()->Level : 1; }

void MuseumManager::OnBuildingsUpdated() {
    const IEntityManager& park = *Service<IInstanceManager>()->Own().EntityManager;
    for (auto* museum : park.GetModules<MuseumDataProvider>(GameEntityType::Buildings)) museum->RefreshState();
    TellLevel();
}

// It grows with what the staff finds, also while the player is away.
void MuseumManager::TellLevel() {
    static constexpr const char* KnownLevel = "museum_level";
    // BuildModels and OnBuildingsUpdated both lead here, so the order of their messages does not
    // matter: whichever comes too early returns at this line.
    if (!GetMuseumVo() || exhibits.empty()) return;
    const int level = GetCurrentLevel();
    // With no readable number stored, known becomes the present level, so a first start stays
    // silent.
    const int64_t known = ParseWhole(LastAnnounced(KnownLevel)).value_or(level);
    if (level <= known) return RememberAnnounced(KnownLevel, std::to_string(level));
    const std::string eras = FreeEras(level);
    // Levels in between get no news of their own: with 3 stored and 5 reached there is one for 5,
    // and FreeEras(5) also names eras that level 4 made free.
    TellOnce(KnownLevel, std::to_string(level),
             ClientNews(this, {.Title = Loca::Get("museum_level_reached_title", {{"level", level}}),
                               .Content = eras.empty() ? Loca::Get("museum_level_reached")
                                                       : Loca::Get("museum_era_to_open", {{"era", eras}}),
                               .Icon = "icon_fossil",
                               .Priority = PopupPriority::PriorityBreeding,
                               .Window = TypeId::Of<MuseumWindow>()}));
}

// --- What the staff brings

TextTokens PartTokens(const VOCard& card) {
    // 3 of 5 parts give [D0402B], 5 of 5 give [01519B]. A card without Parts counts as complete,
    // and its total stays empty.
    const bool isMissing = card.Count() < card.Parts.value_or(0);
    return {{"color", isMissing ? "[D0402B]" : "[01519B]"},
            {"amount", card.Count()},
            {"total", card.Parts ? std::to_string(*card.Parts) : ""}};
}

MuseumManager::Finds& MuseumManager::FindsOf(int card, bool isHunt) {
    // For a card not met before, operator[] adds an entry of zeroes, so callers need no check.
    FindsOfCard& ofCard = findsOfCards[card];
    return isHunt ? ofCard.ByExplorers : ofCard.ByAssistants;
}

// The player's cards may not know of it yet.
MuseumManager::Finds MuseumManager::Count(const VOCard& found, bool isHunt) {
    const CardPointer known = Service<ICardManager>()->GetCard(found.Id);
    // If the player's cards lack this one, a single part is taken as new.
    const int before = known ? known->Count() : found.Count() - 1;
    Finds& finds = FindsOf(found.Id, isHunt);
    // Adds the parts not counted so far. Say the player's cards hold 2: a first news with 3 adds 3
    // - max(2, 0) = 1. A second with 5, while the cards still say 2, adds 5 - max(2, 3) = 2, which
    // makes Untold 3. LastCount is shared by explorers and assistants, since it belongs to the
    // card.
    finds.Untold += found.Count() - std::max(before, std::exchange(findsOfCards[found.Id].LastCount, found.Count()));
    ++finds.Number;
    return finds;
}

static std::string DescribeFind(const CardPointer& part, int number, const EraSlotModel* exhibit, bool isHunt) {
    TextTokens tokens = PartTokens(*part);
    // Three parts put "3x " before the name; for 0 or 1 the number is left out.
    tokens.emplace_back("card", (number > 1 ? std::to_string(number) + "x " : "") + part->Translation());
    if (exhibit && exhibit->CardFossil()) {
        tokens.emplace_back("fossilCard", exhibit->CardFossil()->Translation());
        tokens.emplace_back("animalCard", exhibit->CardDna() ? exhibit->CardDna()->Translation() : "");
    }
    const CardPointer whole = CardUtils::WholeCard(part);
    // Parts that feed the laboratory have a text of their own, without the sentence on
    // completeness.
    if (whole && Service<ICardPartManager>()->FeedsLaboratory(*whole))
        return Loca::Get("fossil_hunt_for_laboratory_content", tokens);
    std::string found = Loca::Get(isHunt ? "fossil_hunt_finished_content" : "dna_gathering_finished_content", tokens);
    if (!CardUtils::HasAllParts(part)) return found;
    return found + " " + Loca::Get(IsBuilt(part) ? "museum_parts_complete_again" : "museum_parts_complete");
}

void MuseumManager::TellFind(const AbstractSlotFinishedMessage& message) {
    const bool isHunt = message.Slot.Type == AbstractSlotType::Fossil;
    if (!isHunt && message.Slot.Type != AbstractSlotType::Dna) return;
    const EraSlotModel* exhibit = ExhibitOf(message.Slot);
    CardPointer card = message.Card;
    // A message without a card falls back on the exhibit's. The placeholder for an unknown find is
    // not announced.
    if (!card && exhibit) card = isHunt ? exhibit->CardFossil() : exhibit->CardDna();
    if (!card || card->IsRandom) return;
    // Count returns a copy, so finds keeps the numbers of this very news while the map goes on
    // counting.
    const Finds finds = Count(*card, isHunt);
    if (CardUtils::HasAllParts(card)) Service<ICardPartManager>()->MarkTold(card->Id);
    Service<ISoundManager>()->PlaySound(Sounds::Success);
    // Closing the news starts the count of parts afresh. Number is left alone: set back to 0, it
    // could climb to an older news' number again and make that one seem current.
    const auto markTold = [this, isHunt, id = card->Id](INotification&) {
        FindsOf(id, isHunt).Untold = 0;
        findsOfCards[id].LastCount = 0;
    };
    // A newer find makes the older news outdated through IsOver: the first one holds Number 1, and
    // after a second find the map says 2. The parts of the first are not lost, as Untold keeps
    // adding up until a news is closed.
    bus->Publish(
        ClientNews(this, {.Title = Loca::Get(isHunt ? "fossil_hunt_finished_title" : "dna_gathering_finished_title"),
                          .Content = DescribeFind(card, finds.Untold, exhibit, isHunt),
                          .Picture = CardImage::Of(card),
                          .OnClose = markTold,
                          .NeedsOnClose = true,
                          .Priority = PopupPriority::PriorityBreeding,
                          .IsOver = [=, this, id = card->Id] { return FindsOf(id, isHunt).Number != finds.Number; },
                          .Window = TypeId::Of<MuseumWindow>(),
                          .AwaitsWindow = true,
                          .ShowFireworks = AwaitsAssembly(card)}));
}

// Samples of living relatives speed the laboratory up.
void MuseumManager::TakeOver(const DnaSampleTakenMessage& message) {
    // The assistants' models need no rebuild here, as they look their slot up when asked.
    for (const VOAbstractSlot& slot : message.Slots.As<std::vector<VOAbstractSlot>>()) {
        Service<AbstractSlotsManager>()->UpdateSlot(AbstractSlotType::Dna, slot);
    }
}

}  // namespace Verantis::Pavilo
