/*
 * Composes the question that comes before a purchase, with what the player should know first.
 * AdviceOn lets a full set of parts go before everything else, and then picks a check by card
 * type: homes for animals, places for things, growth for attachments. The constructor of the data
 * adds this advice to the text and works out the room for animals. The popup shows the data, and
 * UpdatePrice writes the chosen amount back into it, where the handler of the buy button finds it.
 */
#include "cards/shop/BuyCardNotification.h"

#include <algorithm>

#include "cards/CardImage.h"
#include "cards/CardUtils.h"
#include "cards/ICardManager.h"
#include "core/StringUtils.h"
#include "engine/data/Text.h"
#include "engine/widgets/Label.h"
#include "park/definitions/IFactoryManager.h"
#include "park/definitions/ParkTemplates.h"
#include "park/model/IInstanceManager.h"
#include "park/model/ModuleOf.h"
#include "park/objects/AnimalDataProvider.h"
#include "park/objects/EnclosureContainerModule.h"
#include "park/view/InputManager.h"
#include "ui/parts/AmountPicker.h"
#include "ui/parts/CurrencyLabel.h"

namespace Verantis::Pavilo {

static const Views<BuyCardNotification> knownBuyCardNotification;

// A home that gives no grown animal, or one of another species, doesn't count.
static bool LivesInPark(const VOCard& species) {
    return std::ranges::any_of(CardUtils::HomesInPark(species), [&species](const auto* home) {
        const AnimalDataProvider* animal = home->GetAnyGrownAnimal();
        return animal && animal->CardId() == species.Id;
    });
}

// Reached only when no home in the park can take the animal in. A species that lives there already
// must therefore have a full home; otherwise the text names the price of the home to buy, or says
// that it is owned if there is none to buy.
static std::string HomeToBuyText(const VOCard& card) {
    if (LivesInPark(card)) return Loca::Get("popup_buy_card_home_full");
    const CardPointer home = CardUtils::HomeToBuy(card);
    if (!home) return Loca::Get("popup_buy_card_home_owned");
    return Loca::Get("popup_buy_card_home_price", {{"price", StringUtils::FormatNumber(home->Price.Price)},
                                                   {"currency", Loca::Get(home->Price.GetCurrencyLocaKey())}});
}

// Null if no factory is responsible for this type of card, or if its template isn't one of
// animals.
static std::shared_ptr<VOAnimalsTemplate> SpeciesOf(const VOCard& card) {
    const auto* factory = Service<IFactoryManager>()->GetFactoryByCard(card.Type);
    return factory ? std::dynamic_pointer_cast<VOAnimalsTemplate>(factory->GetTemplateByCardID(card.Id)) : nullptr;
}

// Each species gets a home of its own, and others among the player's cards may have been first.
static std::string PromisedHomeText(const VOCard& species) {
    // A species with a home of its own doesn't depend on an empty one.
    if (LivesInPark(species)) return "";
    const auto homes = CardUtils::HomesInPark(species);
    const auto empty = std::ranges::count_if(homes, [](const auto* home) { return !home->GetAnyAnimal(); });
    std::vector<std::string> waiting;
    for (const CardPointer& card : Service<ICardManager>()->GetUserCards()) {
        // Categories are bits, and two species compete for the same homes as soon as they share
        // one.
        const bool wantsSame = card->Type == CardType::Animal && (card->Category & species.Category) != 0;
        if (wantsSame && card->Id != species.Id && card->Count() > 0 && !LivesInPark(*card))
            waiting.push_back(card->Translation());
    }
    // With 2 empty homes and 1 other species waiting, one home is left and nothing is said. With 2
    // waiting, both are spoken for, and their names are shown. Without an empty home there is
    // nothing to promise.
    const bool isPromised = empty > 0 && std::ssize(waiting) >= empty;
    return isPromised ? Loca::Get("popup_buy_card_home_promised", {{"names", Join(waiting, ", ")}}) : "";
}

// Of a species, in all its homes together, or in the first one that is still to come.
static int RoomFor(const VOCard& card) {
    const auto species = SpeciesOf(card);
    if (!species) return 0;
    int room = 0;
    for (const auto* home : CardUtils::HomesInPark(card)) room += home->RoomFor(*species);
    // A home still to come counts only while the existing ones have no room and the species lives
    // in none of them. So a species whose own home is full stays at 0, and room that is there now
    // isn't mixed with room to come.
    const CardPointer next = room > 0 || LivesInPark(card) ? nullptr : CardUtils::NextHome(card);
    auto* factory = next ? Service<IFactoryManager>()->GetFactoryByCard(next->Type) : nullptr;
    const auto home = factory ? factory->CreateNewEntityFromCard(next->Id) : nullptr;  // It doesn't stand in the park.
    const auto* inside = ModuleOf<EnclosureContainerModule>(home);
    return inside ? inside->RoomFor(*species) : room;
}

// Empty: some enclosure can take in such an animal.
static std::string MissingHomeText(const VOCard& card) {
    const auto species = SpeciesOf(card);
    // With a home that has room, all that may be left to say is that others wait for it. Without a
    // species there is no advice at all.
    if (!species || CardUtils::HasHomeInPark(card)) return species ? PromisedHomeText(card) : "";
    const std::string fullHerd = FullHerdText(*Service<IInstanceManager>()->Own().EntityManager, *species);
    const std::string later = CardUtils::LaterHomeText(card);
    // Only the first reason that applies is given: a full herd, then the text about a later home,
    // and last the home to buy.
    return CardUtils::HomesText(card) + "\n" +
           (!fullHerd.empty() ? fullHerd
            : later.empty()   ? HomeToBuyText(card)
                              : later);
}

static std::string MissingPlaceText(const VOCard& thing) {
    if (CardUtils::HasHomeInPark(thing)) return "";
    // Homes that exist but are full get a text of their own, so that the player isn't told to get
    // a home they already have.
    if (!CardUtils::HomesInPark(thing).empty()) return Loca::Get("popup_buy_card_homes_full");
    return CardUtils::HomesText(thing) + "\n" + Loca::Get("popup_buy_card_home_missing");
}

// The enclosure that the player looks at has places enough for all who may live together.
static std::string ExtensionText(const VOCard& card) {
    constexpr double Beside = 3;  // The view may still be on its way there.
    const Service<InputManager> input;
    // Without a world view, or in a foreign park, the player looks at no enclosure of their own.
    if (!input->WorldView || !Service<IInstanceManager>()->IsOwn()) return "";
    const auto homes = CardUtils::HomesInPark(card);
    const Cell cell = input->WorldView->GetCurrentWorldViewCell();
    const Vector2 middle{static_cast<float>(cell.X), static_cast<float>(cell.Y)};
    // Measures to the closest cell that the enclosure occupies rather than to its middle, so that
    // a large one also counts as near when the view is at its edge.
    const auto distance = [=](const auto* home) {
        return home->Owner->Spatial->OccupiedCells().Closest(middle)->Distance(cell);
    };
    const auto nearest = std::ranges::min_element(homes, {}, distance);
    // Without homes the search gives the end, which has to be ruled out before it is dereferenced.
    // A distance of exactly 3 still counts.
    return nearest == homes.end() || distance(*nearest) > Beside ? "" : (*nearest)->GrowthText();
}

std::string AdviceOn(const VOCard& card) {
    const CardPointer part = Service<ICardManager>()->GetCardPartByRedeemId(card.Id);
    if (CardUtils::HasAllParts(part)) {  // Nobody should pay for it.
        return Loca::Get("trade_popup_redeem_parts_collected",
                         {{"card", card.Translation()}, {"amount", *part->Parts}});
    }
    constexpr CardType Things = CardType::EnclosureObject | CardType::EnclosureDecoration;
    return card.Type == CardType::Animal                ? MissingHomeText(card)
           : Overlaps(card.Type, Things)                ? MissingPlaceText(card)
           : card.Type == CardType::EnclosureAttachment ? ExtensionText(card)
                                                        : "";
}

BuyCardNotificationData::BuyCardNotificationData(const CardPointer& card, bool isGift)
    : Card(card), UserMoney(Service<IBalanceProvider>()->ShownBalance()) {
    // A pack of 5 adds "(5)" to the title. A single card leaves this empty, and the spaces around
    // the gap are tidied up below.
    const std::string stack = card->StackSize > 1 ? "(" + std::to_string(card->StackSize) + ")" : "";
    const TextTokens tokens{{"item", card->Translation()}, {"stacksize", stack}};
    Title = Replace(std::string(Trim(Loca::Get("popup_buy_card_title", tokens))), "  ", " ");
    Content = Loca::Get(card->Unique ? "popup_buy_card_unique_text" : "popup_buy_card_premium_text", tokens);
    // The advice looks at the player's own park and cards, which say nothing about whoever
    // receives a gift.
    if (const std::string advice = isGift ? "" : AdviceOn(*card); !advice.empty()) Content += "\n" + advice;
    if (!isGift && card->Type == CardType::Animal) Room = RoomFor(*card);
    ShowInForeignPark = true;
}

void BuyCardNotification::Bind(Bindings& bind) {
    bind("Picture", image)("TextLabel", text)("Amount", amount)("Pieces", pieces)("PriceLabel", price);
    if (amount) amount->OnAmountChanged.Connect(this, &BuyCardNotification::UpdatePrice);
}

void BuyCardNotification::ProcessData(BuyCardNotificationData& shown) {
    // Comes first, because UpdatePrice does nothing without the data, and the picker may report
    // its amount while it is being set up below.
    data = &shown;
    if (!data->Card) data->Card = std::make_shared<VOCard>();  // Nothing but a look at the popup.
    image->SetCard(data->Card);
    text->SetText(data->Content);
    constexpr int MostAtOnce = 999;
    amount->Host().SetActive(!data->Card->Unique);
    // Done for unique cards as well: their picker is hidden, but the amount still has to be 1.
    amount->Setup(1, MostAtOnce, 1);
}

void BuyCardNotification::UpdatePrice() {
    if (!data) return;
    data->Amount = std::max(1, amount->Amount());
    // Where PriceOf is set it decides the total, which then needn't be a multiple of the single
    // price. Otherwise 3 cards at 50 cost 150.
    const VOPrice total = data->PriceOf ? data->PriceOf(data->Amount) : data->Card->Price.Times(data->Amount);
    const bool isTooMuch = data->UserMoney && !data->UserMoney->IsSufficient(total);
    const int inPack = data->Card->StackSize;
    // A room of 0 gives no hint, whatever the amount. With room for 3 and an amount of 5 the hint
    // names the 3, but a pack shows its pieces instead: 2 packs of 5 make 10.
    const bool isTooMany = data->Room > 0 && data->Amount > data->Room;
    pieces->SetText(inPack > 1  ? Loca::Get("popup_buy_card_pieces", {{"count", data->Amount * inPack}})
                    : isTooMany ? Loca::Get("popup_buy_card_room", {{"count", data->Room}})
                                : "");
    price->SetPrice(total);
    // The colour only warns; the amount and the buttons stay as they are. If the player's money
    // isn't known, nothing counts as too much.
    price->Host().GetBelow<Label>()->Tint = isTooMuch ? Color{1, 0.35F, 0.25F, 1} : Color{1, 1, 1, 1};
}

}  // namespace Verantis::Pavilo
