/*
 * Runs the booster window, which shows either the packs to open or buy, or the table of an open
 * game. Taps go to IBoosterManager or become payment requests, and the window changes when
 * messages come back. The game data is shared with the manager, so the counters read here may
 * already be lowered for a reveal whose answer is still due. Closing hands the cards to the redeem
 * effect first.
 */
#include "cards/boosters/BoosterWindow.h"

#include <algorithm>

#include "backend/IGameConstants.h"
#include "cards/boosters/BoosterMessages.h"
#include "cards/boosters/BoosterPayments.h"
#include "cards/boosters/BoosterService.h"
#include "cards/boosters/IBoosterManager.h"
#include "core/ILocalization.h"
#include "core/SoundManager.h"
#include "engine/data/Text.h"
#include "engine/widgets/Button.h"
#include "engine/widgets/Image.h"
#include "engine/widgets/Input.h"
#include "engine/widgets/Label.h"
#include "events/mini/MiniEventMessages.h"
#include "store/IPaymentManager.h"
#include "ui/parts/FirstTaps.h"
#include "ui/popups/NotificationIcons.h"
#include "ui/popups/TapShield.h"

namespace Verantis::Pavilo {

static const Views<BoosterPack, BoosterListEntryViewModel, BoosterWindow> knownBoosterWindow;

namespace {

// A full table. Advice measures the progress of the game against it and its half.
constexpr int CardAmount = 8;

const Service<IBoosterManager> service;

std::string PriceText(const char* key, const VOPrice& price, const char* name, int count = 1) {
    return Loca::Get(key, {{name, price.Price}, {"currency", Loca::Get(price.GetCurrencyLocaKey())}, {"count", count}});
}

std::string QualityKey(BoosterQuality quality) {
    return "booster_quality_" + std::to_string(static_cast<int>(quality));
}
std::string NameOf(BoosterQuality quality) { return Loca::Get(QualityKey(quality)); }

bool PromotesAnimals() { return Const::HasReachedLevel("gold_booster_animal_min_level"); }

// What the advisor says, by the cards that lie face down and the tries that are left.
const char* Advice(int cardsLeft, int revealsLeft) {
    // The result is the first part of a key, to which the caller adds "headline" or "content". The
    // order of the checks matters: 8 cards left is just opened, 6 is revealing, 4 without reveals
    // is the halfway text, 3 with a reveal is a bought try, and 3 without one is a bought card
    // turned over.
    constexpr int Half = CardAmount / 2;
    if (cardsLeft == 0) return "booster_packs_all_revealed_advisor_";
    if (cardsLeft == CardAmount) return "booster_packs_opened_advisor_";
    if (cardsLeft > Half) return "booster_packs_revealing_advisor_";
    if (revealsLeft >= 1) return "booster_packs_reveal_bought_advisor_";
    return cardsLeft == Half ? "booster_packs_four_revealed_advisor_" : "booster_packs_bought_revealed_advisor_";
}

}  // namespace

// --- A pack

void BoosterPack::Bind(Bindings& bind) {
    bind("Picture", picture)("Title", title)("Description", description)("ButtonLabel", buttonLabel);
    bind("Button", button)("Currency", currency)("Bonus", bonus)("BonusLabel", bonusLabel);
}

void BoosterPack::SetData(const BoosterOffer& offer) {
    picture->SetSpriteName(BoosterIcon(offer.Price.Quality));
    title->SetText(NameOf(offer.Price.Quality));
    const BoosterBargain& bargain = offer.Bargain;
    const bool isMore = bargain.Count >= 2;
    // A better quality concerns only a purchase, so it isn't announced on a pack the player
    // already has and can open.
    const bool isBetter = bargain.Quality != offer.Price.Quality && offer.Count == 0;
    description->SetText(isBetter ? Loca::Get("booster_buy_better", {{"quality", NameOf(bargain.Quality)}})
                                  : Loca::Get(QualityKey(offer.Price.Quality) + "_description"));
    bonus->SetActive(isMore || isBetter);
    // The badge shows what comes on top: 2 boosters for the price of one make 2 * 100 - 100 = 100
    // percent. If an event also improves the quality, the badge keeps the percentage and the
    // description names the quality.
    bonusLabel->SetText(isMore ? "+" + StringUtils::FormatPercent(bargain.Count * 100 - 100) : NameOf(bargain.Quality));
    buttonLabel->SetText(ButtonText(offer));
    // The Return key is set only where the button opens a pack, so it doesn't start a purchase.
    button->Shortcut = offer.Count > 0 ? std::optional(Key::Return) : std::nullopt;
    currency->SetShown(offer.Count == 0);
    currency->SetSpriteName(NotificationIcons::SmallIconOf(offer.Price.Kind));
}

std::string BoosterPack::ButtonText(const BoosterOffer& offer) {
    // A pack that the player has is opened before another is sold, just as in BoosterClicked.
    if (offer.Count > 0) return Loca::Get("booster_button_open") + " (" + std::to_string(offer.Count) + ")";
    const char* key = offer.Bargain.Count >= 2 ? "booster_button_buy_multi" : "booster_button_buy";
    return PriceText(key, offer.Price, "amount", offer.Bargain.Count);
}

// --- What is in it

void BoosterListEntryViewModel::Bind(Bindings& bind) {
    bind("CardName", cardName)("Rarity", rarity)("RevealedOverlay", revealedOverlay)("IconCheck", iconCheck);
}

void BoosterListEntryViewModel::SetData(const VOBoosterListEntry& entry) {
    // An entry whose card wasn't found in the catalogue is hidden, since it has neither name nor
    // rarity to show.
    Host().SetActive(entry.Card != nullptr);
    if (!entry.Card) return;
    cardName->SetText(entry.Card->Translation());
    const CardRarity level = entry.Card->Rarity.value_or(CardRarity::Common);
    rarity->SetText(Loca::Get("card_rarity_" + LowerCase(EnumName(level))));
    revealedOverlay->SetActive(entry.Revealed);
    iconCheck->SetActive(entry.Revealed);
}

// --- The window

void BoosterWindow::Bind(Bindings& bind) {
    bind("BoosterSelection", boosterSelection)("Packs", packs)("Waiting", waiting);
    bind("GoldBoosterAnimalPromotion", goldBoosterAnimalPromotion)("BoosterGame", boosterGame);
    bind("AdvisorTitle", advisorTitle)("AdvisorText", advisorText)("CardList", cardList)("Cards", cards);
    bind("RevealRandom", revealRandom)("RedeemCards", redeemCards)("BuyAnotherTry", buyAnotherTry);
    bind("BuyAnotherTryLabel", buyAnotherTryLabel)("TryCurrency", tryCurrency);
    bind("BoosterClicked", &BoosterWindow::BoosterClicked);
    bind("BoosterCardClicked", &BoosterWindow::BoosterCardClicked)("BuyTry", &BoosterWindow::BuyTry);
    bind("RevealRandomCards", &BoosterWindow::RevealRandomCards);
    bind("RedeemBoosterCards", &BoosterWindow::RedeemBoosterCards);
}

// A game that was left open goes on.
void BoosterWindow::Init() {
    Listen<BoostersReceivedMessage>(&BoosterWindow::ShowBoosters);
    Listen<BoosterOpenedMessage>([this](const auto& message) { ShowGame(message.Game); });
    Listen<CardRevealedMessage>(&BoosterWindow::ShowCard);
    Listen<BoosterTryBoughtMessage>([this] {
        // Takes the button for random reveals away, as a bought try turns over a single card.
        cardBought = true;
        UpdateButtonsAndAdvisor();
    });
    Listen<BoosterClosedMessage>(&BoosterWindow::Finish);
    Listen<BoosterCountChangedMessage>([this] {  // The day's free one has come, or the next one costs more.
        // Left alone during a game, where a new answer would lay out the table again.
        if (boosterSelection->Active()) service->CheckForOpenBooster();
    });
    Listen<MiniEventsChangedMessage>(&BoosterWindow::ShowBargains);
    Listen<PaymentSuccessMessage<BuyBoosterResponse>>([this](const auto& message) { AddBooster(message.Response); });
    boosterSelection->SetActive(false);
    boosterGame->SetActive(false);
    // The listeners are in place and both halves hidden by now; the answer decides which half
    // appears.
    service->CheckForOpenBooster();
    AwaitAnswer();
}

// Most come before anybody wonders.
void BoosterWindow::AwaitAnswer() {
    // In seconds. An answer within that time ends the task, and the waiting sign never shows.
    constexpr double Usual = 0.7;
    After(
        Usual, [this] { waiting->SetActive(true); }, "AwaitAnswer");
}

void BoosterWindow::EndWaiting() {
    // The task has to go too, or the sign would appear after the answer and stay.
    StopTasks("AwaitAnswer");
    waiting->SetActive(false);
}

// --- Packs to open or to buy

void BoosterWindow::ShowBoosters(const BoostersReceivedMessage& message) {
    EndWaiting();
    std::vector<BoosterOffer> offers;
    for (const VOBoosterPrice& price : message.Prices) {
        // Prices decide which packs there are: a quality without a price gets none, even if the
        // player has such boosters.
        BoosterOffer& offer = offers.emplace_back(price);
        for (const VOBooster& booster : message.Boosters) {
            // Added up, so that two records of the same quality with 1 and 2 boosters show as 3.
            if (booster.Quality == price.Quality) offer.Count += booster.Count;
        }
    }
    packs.UpdateData(offers);
    goldBoosterAnimalPromotion->SetActive(PromotesAnimals());
    boosterGame->SetActive(false);
    boosterSelection->SetActive(true);
}

void BoosterWindow::ShowBargains() {
    // Events change only the bargains, so the packs keep their counts and prices and nothing is
    // asked of the back end.
    std::vector<BoosterOffer> offers = packs.Items();
    for (BoosterOffer& offer : offers) offer.Bargain = BoosterBargain::Of(offer.Price.Quality);
    packs.UpdateData(offers);
}

void BoosterWindow::BoosterClicked(SceneObject& control) {
    const BoosterOffer& offer = *packs.ItemOf(control);
    if (offer.Count > 0) {
        AwaitAnswer();
        // The packs stay until BoosterOpenedMessage brings the game; the waiting sign covers a
        // slow answer.
        return service->OpenBooster(static_cast<int>(offer.Price.Quality));
    }
    Service<IPaymentManager>()->ExecuteRequest(std::make_shared<BuyBoosterRequest>(offer.Price));
}

void BoosterWindow::AddBooster(const BuyBoosterResponse& purchase) {
    std::vector<BoosterOffer> offers = packs.Items();
    for (BoosterOffer& offer : offers) {
        // Goes by the quality in the answer, which may differ from that of the tapped pack when an
        // event gives a better one.
        if (offer.Price.Quality == purchase.Data.Booster.Quality) offer.Count += purchase.Data.Booster.Count;
    }
    packs.UpdateData(offers);
}

// --- The game

void BoosterWindow::ShowGame(const std::shared_ptr<BoosterGameData>& opened) {
    EndWaiting();
    // A refetched game is a new object, so the pointer must be replaced here or the window would
    // go on reading old counters.
    game = opened;
    cardBought = false;
    boosterSelection->SetActive(false);
    boosterGame->SetActive(true);
    cardList.UpdateData(game->Names);
    // Sorted as a copy, so that the shared game keeps the order in which the cards came.
    std::vector<VOBoosterCard> table = game->Cards;
    // Cards lying face down count as 0 and so come before those with positive ids; equal ones keep
    // their order.
    std::ranges::stable_sort(table, {}, [](const VOBoosterCard& card) { return card.Card ? card.Card->Id : 0; });
    cards.UpdateData(table);
    const std::vector<BoosterCardViewModel*> views = cards.GetComponents();
    // A slot is the place on the sorted table. It goes out with a reveal, and FindPlace looks for
    // it when the answer returns.
    for (size_t slot = 0; slot < views.size(); ++slot) views[slot]->SlotId = static_cast<int>(slot);
    Service<ISoundManager>()->PlaySound(Sounds::CardsPlace);
    UpdateButtonsAndAdvisor();
}

void BoosterWindow::BoosterCardClicked(SceneObject& control) {
    const auto& view = Need(control.GetInParents<BoosterCardViewModel>());
    if (view.IsRevealed() || view.Revealing()) return;
    // A reveal in hand is used first. Without one, a tap on a card offers to buy a try for that
    // very slot.
    if (game->RevealsLeft > 0) return service->RevealCard(view.SlotId);
    if (game->CardsLeft > 0) BuyBoosterTry(view.SlotId);
}

void BoosterWindow::BuyTry() { BuyBoosterTry(BuyAnotherTryRequest::NoSlot); }

// Whoever taps quickly must not pay: a card may be turning over yet.
void BoosterWindow::BuyBoosterTry(int slotId) {
    const auto isDown = [](const BoosterCardViewModel* card) { return !card->IsRevealed(); };
    // CardsLeft drops when a reveal is sent, but the view turns only with the answer. With 5 cards
    // down and a reveal under way, 5 views stand against a count of 4, and nothing is sold until
    // they agree.
    const bool isTurning = std::ranges::count_if(cards.GetComponents(), isDown) != game->CardsLeft;
    // One purchase at a time, and only at exactly 0 reveals: at -1 the game is already being
    // redeemed. Without a price there is nothing to sell.
    if (tryPurchase || isTurning || game->RevealsLeft != 0 || !game->RevealPrice) return;
    const auto request = std::make_shared<BuyAnotherTryRequest>(game->BoosterId, *game->RevealPrice, slotId);
    tryPurchase = request.get();
    Service<IPaymentManager>()->ExecuteRequest(request);
}

void BoosterWindow::RevealRandomCards() {
    // The manager lowers the counters within this call, before any answer comes.
    service->RevealRandomCards(game->BoosterId);
    Need(Input::Current()).IgnoreSecondClick();  // It would buy one more card: that button takes its place.
}
// A try that is being paid for is still to come.
void BoosterWindow::RedeemBoosterCards() {
    if (!tryPurchase) service->RedeemCards(game->BoosterId);
}

// The one that was tapped, unless another card lies there by now.
BoosterCardViewModel* BoosterWindow::FindPlace(const CardRevealedMessage& message) const {
    BoosterCardViewModel* place = nullptr;
    for (BoosterCardViewModel* view : cards.GetComponents()) {
        if (view->IsRevealed()) continue;
        // The first face-down card is taken as a fallback, and the tapped slot replaces it if it
        // is still face down. A random card stays with the first. If none is face down the result
        // is null.
        if (!place || (!message.RandomCard && view->SlotId == message.SlotId)) place = view;
    }
    return place;
}

void BoosterWindow::ShowCard(const CardRevealedMessage& message) {
    if (BoosterCardViewModel* place = FindPlace(message)) {
        // The view counts as revealed from this moment, so the next of several random cards finds
        // another place while this one is still turning.
        place->Reveal(message.Card);
        Service<ISoundManager>()->PlaySound(Sounds::CardTurn);
    }
    const int id = message.Card.Card ? message.Card.Card->Id : 0;
    // Skips entries already ticked, so if a booster holds the same card twice, each reveal ticks
    // one of them.
    const auto isIt = [id](const VOBoosterListEntry& entry) { return entry.CardId == id && !entry.Revealed; };
    const auto entry = std::ranges::find_if(game->Names, isIt);
    // Written to the shared game, not to a copy, so the tick lasts when the list is built again.
    if (entry != game->Names.end()) entry->Revealed = true;
    cardList.UpdateData(game->Names);
    UpdateButtonsAndAdvisor();
}

void BoosterWindow::UpdateButtonsAndAdvisor() {
    const int reveals = game->RevealsLeft;
    // With 0 reveals and 4 cards left the player may buy a try or redeem; with 0 and 0 only
    // redeeming remains.
    const bool sellsTry = reveals == 0 && game->CardsLeft > 0;
    // Only when the button is about to appear, not on each update while it is already there.
    if (sellsTry && !buyAnotherTry->Active()) IgnoreFirstTaps(*buyAnotherTry);
    buyAnotherTry->SetActive(sellsTry);
    if (game->RevealPrice) {
        buyAnotherTryLabel->SetText(PriceText("booster_window_premium_buy", *game->RevealPrice, "price"));
        tryCurrency->SetSpriteName(NotificationIcons::SmallIconOf(game->RevealPrice->Kind));
    }
    revealRandom->SetActive(!cardBought && reveals > 0);
    redeemCards->SetActive(reveals == 0);
    // Below 0 the game is ending: the buttons above are hidden, and the advisor keeps the last
    // words.
    if (reveals < 0) return;
    const std::string advice = Advice(game->CardsLeft, reveals);
    advisorTitle->SetText(Loca::Get(advice + "headline"));
    advisorText->SetText(Loca::Get(advice + "content", {{"left", reveals}}));
}

void BoosterWindow::Finish() {
    // Must come before the window closes, because the message carries plain pointers to its views
    // and the effect reads their cards and places.
    bus->Publish(ShowBoosterRedeemEffectMessage(this, cards.GetComponents()));
    // Cards still turning are settled on their faces, and no turn goes on while the window closes.
    for (BoosterCardViewModel* view : cards.GetComponents()) view->StopAllAnimations();
    OnCloseClicked();
    bus->Publish(ShieldTapsMessage(this, 0.8));  // The player may be about to close it.
}

}  // namespace Verantis::Pavilo
