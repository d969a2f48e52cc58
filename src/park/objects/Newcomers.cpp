// Each species that comes to the zoo for the first time is greeted by its name, and likewise houses for animals,
// landmarks and rare decorations. Who makes a pair with somebody is greeted, too.
#include <algorithm>

#include "cards/CardImage.h"
#include "cards/CardUtils.h"
#include "cards/ICardManager.h"
#include "core/ILocalization.h"
#include "core/ServiceManager.h"
#include "park/model/EffectMessages.h"
#include "park/model/EntityMessages.h"
#include "park/model/IInstanceManager.h"
#include "park/model/ParkManager.h"
#include "park/model/SpatialModule.h"
#include "park/objects/AnimalDataProvider.h"
#include "park/objects/EnclosureContainerModule.h"
#include "park/view/effects/FloatingTexts.h"
#include "ui/popups/Announcements.h"
#include "ui/popups/PopupManager.h"
#include "ui/popups/StandardPopup.h"

namespace Verantis::Pavilo {

namespace {

bool IsGreat(const VOCard& card) {
    constexpr CardType Always = CardType::Animal | CardType::Baby | CardType::EnclosureBuilding | CardType::Landmark;
    return Overlaps(card.Type, Always) || (card.Type == CardType::Decoration && card.Rarity >= CardRarity::Rare);
}

class Newcomers : public Object {
public:
    Newcomers(IMessageBus* bus, IInstanceManager* parks, ICardManager* cards) : bus(bus), parks(parks), cards(cards) {
        bus->Subscribe<GameEntityBuiltMessage>(this, &Newcomers::Meet);
    }

private:
    void Meet(const GameEntityBuiltMessage& message) {
        const auto* thing = message.Entity->GetModule<ParkObjectDataProvider>();
        const CardPointer card = thing ? cards->GetCard(thing->CardId()) : nullptr;
        if (!card) return;
        const bool isNew = IsGreat(*card) && IsNew(*thing, *card);
        if (!isNew && !MakesPair(*message.Entity)) return;
        bus->Publish(ShowEffectMessage(this, EffectType::SpawnEmployeeEffect, {}, {}, message.Entity));
        if (isNew && card->Rarity == CardRarity::Wonder) return Celebrate(card);
        Greet(isNew ? WelcomeTo(*message.Entity, *card) : Loca::Get(PairGreeting()), message.Entity->Spatial->Anchor());
    }

    // Its card shows a male, of which some look quite different.
    static std::string WelcomeTo(const GameEntity& newcomer, const VOCard& card) {
        const auto* animal = newcomer.GetModule<AnimalDataProvider>();
        const bool isLady = animal && animal->Gender() == AnimalGender::Female && CardUtils::GetFemaleImageSprite(card);
        return Loca::Get(isLady ? "new_species_greeting_lady" : "new_species_greeting", {{"name", card.Translation()}});
    }

    // At once, where the player looks. Windows for what it brings open when they have seen it.
    void Greet(const std::string& words, Cell place) {
        constexpr double TimeToMeet = 1.5;  // Seconds.
        if (auto* popups = PopupManager::Instance()) popups->LetWatch(TimeToMeet);
        bus->Publish(ShowScrollingMessageMessage(this, words, Color{1, 1, 1, 1}, place));
    }

    // With the first of the other sex in its home.
    static bool MakesPair(const GameEntity& newcomer) {
        const auto* animal = newcomer.GetModule<AnimalDataProvider>();
        const EnclosureContainerModule* home = animal ? animal->Home() : nullptr;
        if (!home || animal->IsBaby() || !home->IsCoupleAvailable()) return false;
        const auto residents = home->GetContainedModules<AnimalDataProvider>();
        return std::ranges::count_if(residents, [&](const AnimalDataProvider* each) {
                   return !each->IsBaby() && each->Gender() == animal->Gender();
               }) == 1;
    }

    const char* PairGreeting() const {
        return parks->Own().Park->HasFinished(BuildingType::Breeding) ? "new_pair_can_breed" : "new_pair";
    }

    // It had died out, and took the player days to bring back.
    void Celebrate(const CardPointer& card) {
        bus->Publish(Popup(this, {.Title = Loca::Get("new_species_title"),
                                  .SubTitle = card->Translation(),
                                  .Content = Loca::Get("new_wonder_text"),
                                  .Picture = CardImage::Of(card),
                                  .IsPraise = true,
                                  .ShowFireworks = true}));
    }

    // The device remembers whom it has greeted. On another one, who lives here already is no news.
    bool IsNew(const ParkObjectDataProvider& thing, const VOCard& card) const {
        if (!IsFirstTime("greeted_" + card.Name, card.Name)) return false;
        return std::ranges::none_of(parks->Own().EntityManager->GetEntities(), [&](const auto& entity) {
            const auto* other = entity->template GetModule<ParkObjectDataProvider>();
            return other && other != &thing && other->CardId() == card.Id && other->IsServerKnown();
        });
    }

    IMessageBus* bus;
    IInstanceManager* parks;
    ICardManager* cards;
};

}  // namespace

static const Offer<Newcomers> offerNewcomers;

}  // namespace Verantis::Pavilo
