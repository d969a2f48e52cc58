/*
 * Lists the cards of a tab, of the player's library or of a search, and lets the player buy,
 * unlock, sell or place the selected one. What is listed depends on libraryActive, filter and
 * searched: the handlers of tabs and search set them and call ShowCards, and FindCards reads them.
 * A searched text outranks the other two. Quick clicks on a locked card are gathered in
 * collectedClicks and sent as one purchase by BuyCollected, which DeInit calls as well, so that
 * none is lost on closing.
 */
#include "cards/shop/ShopWindow.h"

#include <algorithm>
#include <map>
#include <tuple>

#include "backend/IGameConstants.h"
#include "backend/ILevel.h"
#include "backend/UserMessages.h"
#include "cards/CardFilterList.h"
#include "cards/CardImage.h"
#include "cards/CardMessages.h"
#include "cards/CardNotifications.h"
#include "cards/CardPayments.h"
#include "cards/ICardManager.h"
#include "cards/UseCard.h"
#include "core/ILocalization.h"
#include "core/StringUtils.h"
#include "engine/data/Text.h"
#include "engine/scene/Tween.h"
#include "engine/widgets/Button.h"
#include "engine/widgets/Image.h"
#include "engine/widgets/Interface.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/TextInput.h"
#include "events/ISeasonEventManager.h"
#include "events/bargain/BargainMessages.h"
#include "park/model/EffectMessages.h"
#include "park/model/IInstanceManager.h"
#include "store/IPaymentManager.h"
#include "ui/parts/CurrencyLabel.h"
#include "ui/parts/ProgressBarWithText.h"
#include "ui/parts/ToolTip.h"
#include "ui/parts/TutorialButton.h"
#include "ui/popups/StandardPopup.h"

namespace Verantis::Pavilo {

static const Views<ShopWindow> knownShopWindow;

namespace {

// The place button and the explanation for its disabled state both go by this set. A kind left out
// of it is sent to the card bar.
constexpr CardType Placeable = CardType::Animal | CardType::Enclosure | CardType::EnclosureObject |
                               CardType::EnclosureBuilding | CardType::Building | CardType::Decoration |
                               CardType::Baby | CardType::EnclosureAttachment | CardType::Landmark |
                               CardType::EnclosureDecoration;

// Only the tooltips use this number here; whether a card may be unlocked is up to
// MayUnlockSelected.
int MostLevelsAhead() { return Const::GetWholeOr("unlock_shop_card_max_level_difference", 999); }

}  // namespace

std::shared_ptr<BaseWindowAction> ShopWindow::ActionFor(const std::string& words) const {
    auto action = std::make_shared<ShopWindowAction>();
    action->IsOpenLibrary = words == "library";
    return action;
}

void ShopWindow::Bind(Bindings& bind) {
    CardShopWindow::Bind(bind);
    bind("MainTab", mainTabs)("Tabs", tabs)("ButtonStorage", buttonStorage)("LibraryFilters", libraryFilters);
    bind("EventDecoTab", eventDecoTab)("EventDecoSprite", eventDecoSprite)("Title", title);
    bind("SearchField", searchField)("ProgressBar", progressBar);
    bind("ButtonPlace", buttonPlace)("ButtonSell", buttonSell)("ButtonUnlock", buttonUnlock);
    bind("UnlockPrice", unlockPrice);
    bind("SelectMainTab", &ShopWindow::SelectMainTab)("FilterCards", &ShopWindow::FilterCards);
    bind("ShowUserLibraryCards", &ShopWindow::ShowUserLibraryCards)("OnSearchSubmit", &ShopWindow::OnSearchSubmit);
    bind("ShowSearchResults", &ShopWindow::ShowSearchResults)("OnUnlockClicked", &ShopWindow::OnUnlockClicked);
    bind("OnDisabledUnlockClicked", &ShopWindow::OnDisabledUnlockClicked)("OnSellClicked", &ShopWindow::OnSellClicked);
    bind("OnDisabledSellClicked", &ShopWindow::OnDisabledSellClicked);
    bind("OnPlaceClicked", &ShopWindow::PlaceSelected)("OnDisabledPlaceClicked", &ShopWindow::OnDisabledPlaceClicked);
}

void ShopWindow::Init() {
    CardShopWindow::Init();
    Listen<UserCardsReceivedMessage>(&ShopWindow::ShowCardsAnew);
    Listen<LevelUp>(&ShopWindow::ShowCardsAnew);
    Listen<BargainChangedMessage>(&ShopWindow::ShowCardsAnew);
    SetupEventDecoButton();
    searchField->SetValue("");
    const CardFilter animals(CardType::Animal);
    if (!WindowAction) return Preselect(animals, 0);
    // A filter outranks the wish for the library. A card alone passes on the action's empty filter
    // instead of the one for animals, which could leave that card out.
    const bool hasFilter = WindowAction->Filter != CardFilter();
    if (WindowAction->IsOpenLibrary && !hasFilter) {
        // This lists from the first page; the call after it goes on to the wanted card.
        ShowUserLibraryCards();
        return ShowCards(WindowAction->CardId);
    }
    Preselect(hasFilter || WindowAction->CardId != 0 ? WindowAction->Filter : animals, WindowAction->CardId);
}

// Who sells one of a card finds the others where they were, although their holding is the latest now.
void ShopWindow::ShowCardsAnew() {
    std::vector<ShopCard> found = FindCards();
    if (libraryActive) {
        // Places count from 1, and looking up an unknown card yields 0, so newcomers stand first,
        // the latest ahead. If 12, 7 and 30 were listed and one of 30 is sold, FindCards may put
        // 30 first, but it returns to third place.
        std::map<int, size_t> places;
        for (const ShopCard& entry : Cards.Items()) places.emplace(entry.Card->Id, places.size() + 1);
        std::ranges::stable_sort(found, {}, [&](const ShopCard& entry) { return places[entry.Card->Id]; });
    }
    Cards.UpdateData(std::move(found), Cards.CurrentPageIndex());
}

void ShopWindow::SetupEventDecoButton() {
    const Service<ISeasonEventManager> events;
    eventDecoTab->SetActive(events && events->CheckEventDecoration());
    if (eventDecoTab->Active()) eventDecoSprite->SetSprite(events->CurrencySprite());
}

// --- What is listed

// The tab of an event has all that brings its money, not only what was made for it.
bool ShopWindow::BringsEventMoney(const VOCard& card) const {
    // The category has to be exactly the temporary one; a filter that combines it with others is
    // left as it is.
    if (filter.Category != DecorationsCategory::Temporary || !Overlaps(filter.Type, CardType::Decoration)) return false;
    const Service<ISeasonEventManager> events;
    return events && events->GetEventCurrencyForCard(card.Id) > 0;
}

std::vector<ShopCard> ShopWindow::FindCards() {
    const Service<ICardManager> manager;
    // A search goes through the shop's cards even while the library is open. libraryActive stays
    // set meanwhile, so clearing the text brings the library back.
    const bool isLibrary = libraryActive && searched.empty();
    std::vector<CardPointer> found = isLibrary ? manager->GetUserCards() : manager->GetShopCards();
    std::erase_if(found, [&](const CardPointer& card) {
        // A card leaves the library with its last copy, while the shop goes by InShop, however
        // many the player holds.
        const bool isOffered = isLibrary ? card->Count() > 0 : card->InShop;
        // A search ignores the tab's filter and leaves out only parts.
        const bool isWanted = searched.empty()
                                  ? filter.FilterCard(*card) || (!isLibrary && BringsEventMoney(*card))
                                  : card->Type != CardType::Part && NameContains(card->Translation(), searched);
        return !isOffered || !isWanted;
    });
    if (isLibrary) {  // The latest first.
        std::ranges::stable_sort(found, std::greater(), [](const CardPointer& card) { return card->LastAction; });
    } else {
        SortByLevel(found);
    }
    std::vector<ShopCard> entries = MakeShopCards(found, Service<IInstanceManager>()->Own());
    // This keeps cards in the library from looking locked, and has to be false for the results of
    // a search.
    for (ShopCard& entry : entries) entry.InLibrary = isLibrary;
    return entries;
}

// Opens the tab of such cards; without one they are listed all the same.
void ShopWindow::Preselect(const CardFilter& wanted, int cardId) {
    libraryActive = false;
    filter = wanted;
    const auto fits = [&](const auto& list) { return list->Find(wanted) != nullptr; };
    // A tab whose own filter equals the wanted one is the better match, so all lists are asked for
    // that first. Only then does any tab that Find returns for the filter do.
    const auto isMeant = [&](const auto& list) {
        return fits(list) && CardFilterList::FilterOf(list->Find(wanted)->Host()) == wanted;
    };
    auto list = std::ranges::find_if(tabs, isMeant);
    if (list == tabs.end()) list = std::ranges::find_if(tabs, fits);
    if (list != tabs.end()) {
        Toggle& tab = *(*list)->Find(wanted);
        // Has to be read before the tab is switched on, since Chosen may be the preselected tab
        // afterwards. DeInit needs the player's own choice.
        chosenBefore = &(*list)->Chosen();
        preselected = &tab;
        ShowTabs((*list)->Host());
        // The position in tabs is also the one in mainTabs, so both have to be bound in the same
        // order and number.
        mainTabs[list - tabs.begin()]->SetValue(true);
        tab.SetValue(true);
        // A card lies among all others of its tab, but a home asks for what suits it.
        const int category = CardFilterList::FilterOf(tab.Host()).Category;
        const CardPointer card = Service<ICardManager>()->GetCard(cardId);
        const bool isAboutCard = card && wanted == CardFilter(card->Type, card->Category);
        // If the wanted filter is just the card's own type and category, the tab's category
        // replaces it, even when that is 0. For any other filter a 0 is passed over, and the
        // narrower wish stays.
        if (category != 0 || isAboutCard) filter.Category = category;
    }
    ShowCards(cardId);
}

// Below its tab the player finds again what they chose there, not what others have led to.
void ShopWindow::DeInit() {
    // Clicks may still be waiting for their delay, so they are bought now.
    BuyCollected();
    // Only while the preselected tab is still on: a tab that the player has chosen since then
    // stays. Both fields are set together, so one check is enough.
    if (preselected && preselected->Value()) chosenBefore->SetValue(true);
    preselected = {};
}

void ShopWindow::ShowTabs(const SceneObject& shown) {
    // Compared by address, so shown has to be the host of a list itself, not something above or
    // below it.
    for (const Ref<CardFilterList>& list : tabs) list->Host().SetActive(&list->Host() == &shown);
    const bool isLibrary = &libraryFilters->Host() == &shown;
    libraryFilters->Host().SetActive(isLibrary);
    title->SetText(Loca::Get(isLibrary ? "shop_own_cards" : "shop_title"));
}

void ShopWindow::SelectMainTab(SceneObject& control) {
    // The control has to be the host of one of the main tabs, as its position picks the list.
    const auto chosen = std::ranges::find_if(mainTabs, [&](const auto& tab) { return &tab->Host() == &control; });
    const CardFilterList& list = *tabs[chosen - mainTabs.begin()];
    libraryActive = false;
    ShowTabs(list.Host());
    list.Chosen().SetValue(true);
    // Called directly, so the list is right even if the category was already switched on and
    // SetValue changes nothing. The kind opens with the category last chosen below it.
    FilterCards(list.Chosen().Host());
}

void ShopWindow::FilterCards(SceneObject& control) {
    // Set before the search field is cleared, so that a listing set off by that already uses the
    // new filter. libraryActive is left alone: the filter narrows whichever is open, shop or
    // library.
    filter = CardFilterList::FilterOf(control);
    searchField->SetValue("");
    SelectCard({});  // The first one will be, also when the same cards are listed again.
    ShowCards();
}

void ShopWindow::ShowUserLibraryCards() {
    // This and the filter come before the toggles and the search field, so that any handler they
    // set off finds the library already chosen.
    libraryActive = true;
    filter = {};
    buttonStorage->SetValue(true);
    ShowTabs(libraryFilters->Host());
    libraryFilters->ActivateFilterButton(filter);
    searchField->SetValue("");
    ShowCards();
}

// As the player types. Without a text the tab counts again.
void ShopWindow::ShowSearchResults() {
    const std::string text(Trim(searchField->Value()));
    // Stores the text and compares it with the last one in a single step. A blank typed after a
    // word is trimmed away and lists nothing anew, which keeps the player's page.
    if (std::exchange(searched, text) != text) ShowCards();
}

void ShopWindow::OnSearchSubmit() { searchField->SetFocused(false); }

void ShopWindow::ShowCollectionProgress() {
    const size_t all = Cards.Items().size();
    // Counts within the current list, so the bar follows the tab and the search: 3 collected of 12
    // give 0.25 and "3/12". An empty list gives 0 rather than a division by zero.
    const auto collected = std::ranges::count_if(Cards.Items(), &ShopCard::IsCollected);
    progressBar->SetProgress(all ? static_cast<float>(collected) / static_cast<float>(all) : 0);
    progressBar->SetText(std::to_string(collected) + "/" + std::to_string(all));
}

// --- What is done with a card

void ShopWindow::UpdateButtonsEnabled() {
    CardShopWindow::UpdateButtonsEnabled();
    const CardPointer& card = SelectedCard();
    // Without a selection the card is null, so each use of it below is guarded by such a check.
    const bool isOwned = card && card->Count() > 0;
    // News lead here from a friend's park, too.
    buttonPlace->SetUsable(isOwned && Overlaps(card->Type, Placeable) && Service<IInstanceManager>()->IsOwn());
    buttonSell->SetUsable(isOwned);
    const bool isAnimal = card && card->Type == CardType::Animal;  // They can be set free, too.
    Need(buttonSell->Host().GetBelow<Label>(true)).SetKey(isAnimal ? "shop_let_go" : "shop_sell");
    // Buying and unlocking exclude each other, so one of the two buttons is shown at a time. The
    // check for a card also covers ShowUnlocking, which needs one.
    const bool isLocked = card && IsSelectedLocked();
    ButtonBuy->SetShown(!isLocked);
    buttonUnlock->SetShown(isLocked);
    if (isLocked) ShowUnlocking();
    // Whoever is being shown how to buy, and looks at what he can't have, is led back by its kind.
    for (const Ref<Toggle>& tab : mainTabs) {
        TutorialButton::MarkInUse(tab->Host(), tab->Value() && card && !isLocked);
    }
    ShowCollectionProgress();
}

void ShopWindow::ShowUnlocking() {
    const CardPointer& card = SelectedCard();
    const auto price = Service<ICardManager>()->CalcUnlockPriceForCard(*card);
    // Without a price there is nothing to pay, so the button is unusable even for a card that may
    // be unlocked.
    buttonUnlock->SetUsable(MayUnlockSelected() && price);
    // Reads the button's state back, so that a price appears just when it can be paid.
    unlockPrice->Host().SetActive(buttonUnlock->Usable());
    if (price) unlockPrice->SetPrice(*price);
    const std::string amount =
        price ? StringUtils::FormatNumber(price->Price) + " " + Loca::Get(price->GetCurrencyLocaKey()) : "";
    // Written for the disabled button too, because OnDisabledUnlockClicked shows this text in its
    // popup.
    ToolTip::FindOrCreateToolTip(buttonUnlock->Host()).Text =
        MayUnlockSelected() ? Loca::Get("tt_card_unlock", {{"unlock_price", amount}, {"level", MostLevelsAhead()}})
                            : Loca::Get("tt_shop_card_selection_unlock_card_disabled", {{"level", MostLevelsAhead()}});
}

void ShopWindow::OnUnlockClicked() {
    const CardPointer& card = SelectedCard();
    // Calculated again at the click, so the request doesn't rely on the price shown earlier.
    // Without one, nothing is sent.
    const auto price = Service<ICardManager>()->CalcUnlockPriceForCard(*card);
    if (price) Service<IPaymentManager>()->ExecuteRequest(std::make_shared<UnlockCardRequest>(card, *price));
}

void ShopWindow::OnDisabledUnlockClicked() {
    // Comes first, as the tooltip speaks only of levels, which is not why a card outside the shop
    // stays locked.
    if (!SelectedCard()->InShop) return Explain("shop_not_sold");
    const ToolTip::Parts texts = ToolTip::FindOrCreateToolTip(buttonUnlock->Host()).GetTexts();
    ShowPopup(texts.Body.empty() ? texts.Header : texts.Body, texts.Header, "icon_lock");
}

std::shared_ptr<IPaymentRequest> ShopWindow::MakePurchase(const CardPointer& card, int amount) {
    return std::make_shared<BuyCardRequest>(card, amount);
}

// No question is asked: each click is a card. The back end decides whether the player may have it.
void ShopWindow::BuyLocked(const CardPointer& card) {
    constexpr int LastLevelOfBeginners = 4;
    constexpr double SecondsBetweenClicks = 0.3;
    // Up to level 4 a click is not collected but goes through the common Buy, one card at a time.
    if (Service<IUserLevelProvider>()->Level().Level <= LastLevelOfBeginners) return Buy(card, 1);
    // Clicks on another card are sent first, or they would be counted for the new one.
    if (card != collectedCard) BuyCollected();
    collectedCard = card;
    ++collectedClicks;
    // Each click starts the delay again. Three clicks 0.2 seconds apart thus become one purchase
    // of 3, sent 0.3 seconds after the last; without this the first delay would end in between and
    // split them.
    StopTasks("collect");
    After(
        SecondsBetweenClicks, [this] { BuyCollected(); }, "collect");
}

void ShopWindow::BuyCollected() {
    // Set to 0 before the request goes out. The delay, a click on another card and DeInit may all
    // come here, and no click is bought twice.
    const int amount = std::exchange(collectedClicks, 0);
    if (amount > 0) Service<IPaymentManager>()->ExecuteRequest(MakePurchase(collectedCard, amount));
}

void ShopWindow::OnSellClicked() {
    const CardPointer& card = SelectedCard();
    // Only the card that the window was opened to set free is released; any other, animals
    // included, goes the way of a sale.
    const bool isToSetFree = WindowAction && WindowAction->ToSetFree == card;
    isToSetFree ? AskWhatToGiveAway(this, card, SellCardNotificationData::Options::Release)
                : Service<ICardManager>()->SellCard(card);
}

void ShopWindow::PlaceSelected() {
    // A copy, not a reference: the window is closed before the card is used, and the selection may
    // be gone by then.
    const CardPointer card = SelectedCard();
    const bool isWanted = WindowAction && WindowAction->Filter.FilterCard(*card);
    // A resident moves along only with a card that passes the action's filter. Objects for
    // enclosures pass it without being a home.
    const bool isHome = isWanted && card->Type != CardType::EnclosureObject;
    const CardPointer resident = isHome ? WindowAction->Resident : nullptr;
    // Naming BaseWindow passes over any override of the closing; only a wanted card for a tank
    // takes the overridden way.
    isWanted && WindowAction->IsForTank ? OnCloseClicked() : BaseWindow::OnCloseClicked();
    UseCard(this, card, false, resident);
}

// Food, guests and the like have no place of their own: they are used from the card bar.
void ShopWindow::OnDisabledPlaceClicked() {
    const CardPointer& card = SelectedCard();
    // Nothing held means nothing to place, and the reason is the same as for selling: all are
    // placed, or none is owned.
    if (!card || card->Count() == 0) return OnDisabledSellClicked();
    if (!Overlaps(card->Type, Placeable)) Explain("shop_use_in_card_bar");
}

void ShopWindow::OnDisabledSellClicked() {
    // Called when no copy is held. If some stand in the player's own park, all of them do;
    // otherwise there are none.
    const bool isPlaced = Selected().InPark > 0 && Service<IInstanceManager>()->IsOwn();
    if (SelectedCard()) Explain(isPlaced ? "shop_all_in_zoo" : "shop_none_owned");
}

void ShopWindow::Explain(const std::string& text) {
    const CardPointer& card = SelectedCard();
    bus->Publish(Popup(this, {.Title = card->Translation(), .Content = Loca::Get(text), .Picture = CardImage::Of(card)},
                       {TextButton("alert_button_ok")}));
}

void ShopWindow::OnCardChanged(const UserCardChangedMessage& message) {
    CardShopWindow::OnCardChanged(message);
    const int more = message.NewCount - message.OldCount;
    // From 2 to 5 is a gain of 3 and is celebrated; a sale from 5 to 4 gives -1 and is not. A card
    // that isn't selected has no detail to celebrate on.
    if (more > 0 && message.ChangedCard == SelectedCard()) CelebratePurchase(*message.ChangedCard, more);
    // Only the last copy changes what the library lists, so other changes of the count don't
    // rebuild it.
    if (libraryActive && message.NewCount == 0) ShowCardsAnew();
}

void ShopWindow::CelebratePurchase(const VOCard& card, int amount) {
    const Service<ISeasonEventManager> events;
    const int eventMoney = amount * events->GetEventCurrencyForCard(card.Id);
    std::string text = Loca::Get("card_bought_message", {{"amount", amount}, {"card", card.Translation()}});
    if (eventMoney > 0) {
        const std::string currency = Loca::Get(events->GetEventCurrency());
        // The sentence for cards serves for money as well: 3 cards that bring 20 each add a line
        // about 60.
        text += "\n" + Loca::Get("card_bought_message", {{"amount", eventMoney}, {"card", currency}});
    }
    SceneObject& detail = Detail();
    bus->Publish(ShowScrollingUITextMessage(this, text, Interface::PlaceOf(detail)));
    // Starts 5 percent larger and bounces back, so the detail ends at its own size.
    TweenFrom(detail, TweenProperty::Scale, {1.05F, 1.05F, 1}, {.Duration = 0.4F, .Shape = Ease::BounceOut});
}

}  // namespace Verantis::Pavilo
