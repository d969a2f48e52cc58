/*
 * Lets the player give animal cards to the guild, and pass on those of the guild to a contest or
 * release them. In DonateAnimalsPopup a choice in the list leads to ShowSelected and that to
 * ShowPoints; OnDonate reads card and amount afresh, and starts another round while animals of
 * that kind are left. GuildAnimalsPopup holds the common part for a single card, and its
 * subclasses supply the question, the first amount and Send. Both listen for changes of the guild
 * while they are open, and close when the player is no longer in one.
 */
#include "social/guilds/GuildCardPopups.h"

#include "cards/CardImage.h"
#include "cards/CardMessages.h"
#include "cards/ICardManager.h"
#include "engine/widgets/Interface.h"
#include "engine/widgets/Label.h"
#include "park/model/EffectMessages.h"
#include "social/guilds/GuildCardList.h"
#include "social/guilds/GuildManager.h"
#include "social/guilds/GuildMessages.h"
#include "ui/parts/AmountPicker.h"
#include "ui/popups/BannerNotification.h"
#include "ui/popups/NotificationIcons.h"
#include "ui/popups/StandardPopup.h"

namespace Verantis::Pavilo {

static const Views<DonateAnimalsPopup, RemoveGuildInventoryNotification, DonateCardToContestPopup> knownGuildCardPopups;

namespace {

TextTokens AmountOf(const VOCard& card, int amount, const char* nameToken) {
    return {{"amount", amount}, {nameToken, card.Translation()}};
}

std::string PointsText(int64_t points) { return Loca::Get("guild_honorific_points", {{"value", points}}); }

}  // namespace

// --- The player's animals

static std::vector<CardPointer> AnimalsToGive() {
    std::vector<CardPointer> animals = Service<ICardManager>()->GetCards();
    std::erase_if(animals, [](const CardPointer& card) { return card->Type != CardType::Animal || card->Count() < 1; });
    return animals;
}

static CardPointer AnimalOfContest() {
    const VOGuildContestEntry* contest = Service<GuildManager>()->Contest.CurrentContest();
    return contest ? Service<ICardManager>()->GetCard(contest->CardId) : nullptr;
}

ShowPopupMessage DonateAnimalsPopup::For(Object* sender, const CardPointer& card) {
    // The card asked for counts only while the player has one of it; otherwise the animal of the
    // contest is put forward. That may be null or one that they lack, and then the list begins at
    // its first card.
    const bool hasIt = card && card->Count() > 0;
    if (!AnimalsToGive().empty()) {
        return GuildCardPopup<DonateAnimalsPopup>(sender, hasIt ? card : AnimalOfContest());
    }
    return Popup(sender,
                 {.Title = Loca::Get("guild_donate_animals_title"), .Content = Loca::Get("guild_donate_animals_none")});
}

void DonateAnimalsPopup::Bind(Bindings& bind) {
    bind("Cards", cards)("Amount", amount)("SelectedAnimalLabel", name)("XpLabel", points);
    bind("PersonalAmountLabel", personalAmount)("GuildAmountLabel", guildAmount)("GuildRoomLabel", guildRoom);
    bind("DonateButton", donateButton)("OnDonate", &DonateAnimalsPopup::OnDonate);
    if (cards) cards->OnSelected.Connect(this, &DonateAnimalsPopup::ShowSelected);
    if (amount) amount->OnAmountChanged.Connect(this, &DonateAnimalsPopup::ShowPoints);
}

void DonateAnimalsPopup::Init() {
    Listen<UserCardsReceivedMessage>(&DonateAnimalsPopup::ShowAnimals);
    Listen<GuildDataUpdatedMessage>(&DonateAnimalsPopup::OnGuildChanged);
}

// The player may have been removed from it.
void DonateAnimalsPopup::OnGuildChanged() { Service<GuildManager>()->Guild ? ShowAnimals() : CloseInstant(); }

void DonateAnimalsPopup::ProcessData(GuildCardNotificationData& data) {
    // Makes ShowSelected start at an amount of 1 even if the same card was shown the last time.
    // The list has to be filled before Select can look for the card in it.
    shown = 0;
    ShowAnimals();
    cards->Select(data.Card ? data.Card->Id : 0);
}

void DonateAnimalsPopup::ShowAnimals() { cards->SetCards(AnimalsToGive()); }

void DonateAnimalsPopup::ShowSelected() {
    const CardPointer card = cards->Selected();
    const int id = card ? card->Id : 0;
    const int most = card ? card->Count() : 1;
    // Sets up the picker only for another card or another count, so that a guild message doesn't
    // disturb an amount being chosen. With 3 of 5 chosen, a sixth animal gives the range 1 to 6
    // and still 3; going to another card with 4 gives 1 to 4 and starts at 1.
    if (id != shown || most != amount->Highest()) amount->Setup(1, most, id == shown ? amount->Amount() : 1);
    const int room = Service<GuildManager>()->RoomForAnimals();
    amount->EndSliderAt(room);
    guildRoom->SetText(Loca::Get("guild_donation_room", {{"amount", room}}));
    shown = id;
    name->SetText(card ? card->Translation() : "");
    const auto tell = [&](Label& label, const char* key, int count) {
        label.SetText(card ? Loca::Get(key, AmountOf(*card, count, "animal")) : "");
    };
    tell(*personalAmount, "guild_donation_amount_personal", card ? card->Count() : 0);
    tell(*guildAmount, "guild_donation_amount_guild", Service<GuildManager>()->GetCardAmount(id));
    ShowPoints();
}

void DonateAnimalsPopup::ShowPoints() {
    const CardPointer card = cards->Selected();
    donateButton->SetUsable(card && amount->Amount() > 0);
    // Widened before the multiplication, as points times amount may not fit an int.
    points->SetText(card ? PointsText(int64_t{GuildManager::GetHonorificPoints(*card)} * amount->Amount()) : "");
}

void DonateAnimalsPopup::OnDonate() {
    const CardPointer card = cards->Selected();
    Service<GuildManager> guilds;
    const int given = amount->Amount();
    if (!card || !guilds->Guild || given < 1) return;
    // Other members may have filled the guild since the amount was chosen. It is all or nothing:
    // with room for 3 and 5 chosen, none is given.
    if (guilds->RoomForAnimals() < given) return TellGuildIsFull();
    guilds->DonateCard(card->Id, given);
    const std::string gift = Loca::Get("guild_donate_card_fading_text", AmountOf(*card, given, "name"));
    // Count is read after DonateCard, for what is left. With shown at 0 the next round begins at 1
    // again; otherwise, after giving 3 of 5, the 3 would be carried over to a range that ends at
    // 2.
    if (card->Count() > 0) {
        shown = 0;
        ShowAnimals();
        return bus->Publish(ShowScrollingUITextMessage(this, gift, Interface::PlaceOf(donateButton->Host())));
    }
    CloseInstant();  // The next tap would give another animal.
    bus->Publish(NoteBanner(
        this, {.Title = Loca::Get("guild_donate_card_thanks"), .Content = gift, .Picture = CardImage::Of(card)}));
}

void DonateAnimalsPopup::TellGuildIsFull() {
    CloseInstant();
    bus->Publish(Popup(this, {.Title = Loca::Get("guild_inventory_full_title"),
                              .Content = Loca::Get("guild_inventory_full_content"),
                              .Icon = NotificationIcons::Error}));
}

// --- The guild's animals

void GuildAnimalsPopup::Bind(Bindings& bind) {
    bind("CardViewModel", tile)("ContentLabel", question)("Amount", Amount)("OkayButton", OkayButton);
    bind("OnOkay", &GuildAnimalsPopup::OnOkay);
    if (Amount) Amount->OnAmountChanged.Connect(this, &GuildAnimalsPopup::ShowAmount);
}

void GuildAnimalsPopup::Init() { Listen<GuildDataUpdatedMessage>(&GuildAnimalsPopup::OnGuildChanged); }

void GuildAnimalsPopup::ProcessData(GuildCardNotificationData& data) {
    // An empty card in place of null, since the other methods use Card without asking.
    Card = data.Card ? data.Card : std::make_shared<VOCard>();
    const int most = Service<GuildManager>()->GetCardAmount(Card->Id);
    tile->IsGuildCard = true;
    tile->SetCard(Card);
    question->SetText(Question(Card->Translation()));
    // With none in the guild the range is 0 to 0 rather than 1 to 0, and OnOkay sends nothing for
    // an amount of 0.
    Amount->Setup(std::min(1, most), most, AmountAtFirst(most));
}

// Other members may have given or taken some, or removed the player.
void GuildAnimalsPopup::OnGuildChanged() {
    if (!Service<GuildManager>()->Guild) return CloseInstant();
    const int most = Service<GuildManager>()->GetCardAmount(Card->Id);
    // A message that leaves the count as it was must not touch what the player has chosen.
    if (most == Amount->Highest()) return;
    tile->Refresh();
    Amount->Setup(std::min(1, most), most, Amount->Amount());
}

void GuildAnimalsPopup::ShowAmount() {
    OkayButton->SetUsable(Amount->Amount() > 0);
    OnAmountChanged();
}

void GuildAnimalsPopup::OnOkay() {
    // Read before the popup closes. Closing comes before Send, which may open a popup of its own,
    // as DonateCardToContestPopup does when the contest refuses the animals.
    const int amount = Amount->Amount();
    CloseInstant();
    if (amount > 0) Send(*Card, amount);
}

void RemoveGuildInventoryNotification::Bind(Bindings& bind) {
    GuildAnimalsPopup::Bind(bind);
    bind("XpLabel", points);
}

std::string RemoveGuildInventoryNotification::Question(const std::string& animal) const {
    return Loca::Get("guild_inventory_remove_card", {{"card", animal}});
}

void RemoveGuildInventoryNotification::OnAmountChanged() {
    points->SetText(PointsText(int64_t{GuildManager::GetHonorificPointsForRelease(*Card)} * Amount->Amount()));
}

void RemoveGuildInventoryNotification::Send(const VOCard& card, int amount) {
    Service<GuildManager>()->ReleaseCard(card.Id, amount);
    bus->Publish(ShowScrollingUITextMessage(this,
                                            Loca::Get("guild_release_card_fading_text", AmountOf(card, amount, "name")),
                                            Interface::PlaceOf(OkayButton->Host())));
}

std::string DonateCardToContestPopup::Question(const std::string& animal) const {
    return Loca::Get("guild_donate_card_to_contest", {{"card", animal}});
}

// It may have ended while the popup was open. Then the animals stay with the guild.
void DonateCardToContestPopup::Send(const VOCard& card, int amount) {
    if (!Service<GuildManager>()->DonateToContest(card.Id, amount)) {
        ShowPopup(Loca::Get("guild_contest_over_content"), Loca::Get("popup_guild_contest_ended_title"),
                  NotificationIcons::Error);
    }
}

}  // namespace Verantis::Pavilo
