// Each species that comes to the zoo for the first time is greeted by its picture and name, and likewise houses for
// animals, landmarks and rare decorations.
#include <algorithm>

#include "cards/CardImage.h"
#include "cards/ICardManager.h"
#include "core/ILocalization.h"
#include "core/ServiceManager.h"
#include "park/model/EffectMessages.h"
#include "park/model/EntityMessages.h"
#include "park/model/IInstanceManager.h"
#include "park/objects/AnimalDataProvider.h"
#include "ui/popups/Announcements.h"
#include "ui/popups/BannerNotification.h"

namespace Verantis::Pavilo {

namespace {

bool IsGreat(const VOCard& card) {
    constexpr CardType Always = CardType::Animal | CardType::Baby | CardType::EnclosureBuilding | CardType::Landmark;
    return Overlaps(card.Type, Always) || (card.Type == CardType::Decoration && card.Rarity >= CardRarity::Rare);
}

class NewSpecies : public Object {
public:
    NewSpecies(IMessageBus* bus, IInstanceManager* parks, ICardManager* cards) : bus(bus), parks(parks), cards(cards) {
        bus->Subscribe<GameEntityBuiltMessage>(this, &NewSpecies::Meet);
    }

private:
    void Meet(const GameEntityBuiltMessage& message) {
        const auto* thing = message.Entity->GetModule<ParkObjectDataProvider>();
        const CardPointer card = thing ? cards->GetCard(thing->CardId()) : nullptr;
        if (!card || !IsGreat(*card) || !IsNew(*thing, *card)) return;
        latest = card->Id;
        const auto* animal = message.Entity->GetModule<AnimalDataProvider>();
        const bool isFemale = animal && animal->Gender() == AnimalGender::Female;
        bus->Publish(ShowEffectMessage(this, EffectType::SpawnEmployeeEffect, {}, {}, message.Entity));
        card->Rarity == CardRarity::Wonder ? Celebrate(card) : Greet(card, isFemale);
    }

    void Greet(const CardPointer& card, bool isFemale) {
        bus->Publish(PraiseBanner(this, {.Title = Loca::Get("new_species_title"),
                                         .Content = card->Translation(),
                                         .Picture = CardImage::Of(card, isFemale),
                                         .IsOver = [this, id = card->Id] { return id != latest; }}));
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
        const std::string setting = "greeted_" + card.Name;
        if (WasAnnounced(setting.c_str(), card.Name)) return false;
        RememberAnnounced(setting.c_str(), card.Name);
        return std::ranges::none_of(parks->Own().EntityManager->GetEntities(), [&](const auto& entity) {
            const auto* other = entity->template GetModule<ParkObjectDataProvider>();
            return other && other != &thing && other->CardId() == card.Id && other->IsServerKnown();
        });
    }

    IMessageBus* bus;
    IInstanceManager* parks;
    ICardManager* cards;
    int latest = 0;  // The player has gone on to this one.
};

}  // namespace

static const Offer<NewSpecies> offerNewSpecies;

}  // namespace Verantis::Pavilo
