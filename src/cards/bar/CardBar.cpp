#include "cards/bar/CardBar.h"

#include <algorithm>

#include "cards/CardFilterList.h"
#include "cards/CardMessages.h"
#include "cards/CardService.h"
#include "cards/CardUtils.h"
#include "cards/ICardManager.h"
#include "cards/UseCard.h"
#include "cards/bar/CardBarChangeAnimator.h"
#include "core/ILocalization.h"
#include "core/Initializer.h"
#include "core/ParkSwitchedMessage.h"
#include "engine/app/Application.h"
#include "engine/base/Contains.h"
#include "engine/scene/Scene.h"
#include "engine/widgets/Button.h"
#include "engine/widgets/Image.h"
#include "engine/widgets/Input.h"
#include "engine/widgets/Interface.h"
#include "park/model/ParkMessages.h"
#include "park/view/InputManager.h"
#include "park/view/ParkInputComponent.h"
#include "ui/popups/BannerNotification.h"
#include "ui/popups/PopupManager.h"
#include "ui/windows/Navigator.h"
#include "vivarium/IVivariumView.h"

namespace Verantis::Pavilo {

static const Views<CardBar> knownCardBar;

void CardBar::Bind(Bindings& bind) {
    bind("Content", content)("Cards", cards)("Cards", list)("FilterList", filterList);
    bind("CurrentFilterIcon", currentFilterIcon)("ShowAllIcon", showAllIcon)("ShowAllButton", showAllTip);
    bind("FilterButton", filterButton)("PreviousButton", previousButton)("NextButton", nextButton);
    bind("OnCardClicked", &CardBar::OnCardClicked)("OnCardLifted", &CardBar::OnCardLifted);
    bind("SpawnObjectOnDrag", &CardBar::SpawnObjectOnDrag)("FilterCards", &CardBar::FilterCards);
    bind("ToggleFilterList", &CardBar::ToggleFilterList)("ToggleShowAllCards", &CardBar::ToggleShowAllCards);
    bind("OnPrev", &CardBar::OnPrev)("OnNext", &CardBar::OnNext);
    cards.UpdateDelegate = [this](CardBarTile& tile, const CardPointer& card, int) {
        tile.DragItem().Raised = showsAllCards || card->Id == usedCard;
        tile.SetCard(card);
    };
}

void CardBar::OnAwake() {
    cards.OnSubsetChanged.Connect(this, &CardBar::OnCardBarMoved);
    bus->Subscribe<DeInitializeApplicationMessage>(this, [this](const auto&) { SetFilter({}); });
    bus->Subscribe<ParkSwitchedMessage>(this, [this](const auto& message) { Host().SetActive(message.IsOwn); });
}

void CardBar::Init() {
    list->Pages->HitBox = false;  // Between and above the cards lies the park.
    const Service<InputManager> input;
    if (!input) return;  // A screen without a park.
    Listen(input->OnInputModeChanged, &CardBar::FollowInputMode);
    Listen(input->OnHandsChanged, &CardBar::FollowInputMode);
    Listen<UserCardsReceivedMessage>(&CardBar::OnCardsReceived);
    Listen<ParkMessage>([this] { Rebuild(); });  // Only now most cards have a picture.
    Listen<UserCardChangedMessage>(&CardBar::OnCardChanged);
    Listen<PaymentSuccessMessage<BuyCardResponse>>(&CardBar::ShowAllKinds);
    Listen<Navigate>([this](const Navigate& target) {
        if (target.Action != NavigateAction::Show) return;
        StopUsing();
        Rest();
    });
    Rebuild();
}

// --- The cards

static constexpr float TimeToSee = 0.7F;  // That cards have moved.

std::vector<CardPointer> CardBar::OwnedCards() const {
    const Service<ICardManager> manager;
    if (!manager || !manager->HasCatalogue()) return {};
    std::vector<CardPointer> owned = filter.Filter(manager->GetUserCards());
    std::erase_if(owned, [](const CardPointer& card) { return card->Count() == 0; });
    std::ranges::stable_sort(owned, std::greater(), [](const CardPointer& card) { return card->LastAction; });
    return owned;
}

void CardBar::Show(std::vector<CardPointer> owned, int page) {
    content->SetActive(!owned.empty() || !IVivariumView::Instance);  // Over a tank its buttons alone have no use.
    cards.UpdateData(std::move(owned), page);
}

// No other card comes under the player's finger: those in the bar keep their places, and new ones begin the next page
// until they are shown.
void CardBar::Renew(std::optional<size_t> placeOfNews) {
    const std::vector<CardPointer>& before = cards.Items();
    const size_t nextPage = std::to_address(cards.GetSubset(cards.CurrentPageIndex()).end()) - before.data();
    const auto place = [&](const CardPointer& card) {
        const size_t known = std::ranges::find(before, card->Id, &VOCard::Id) - before.begin();
        const bool isNews = known == before.size() || (placeOfNews && Contains(news, card->Id));
        return isNews ? std::pair(placeOfNews.value_or(nextPage), 0) : std::pair(known, 1);  // They go before it.
    };
    std::vector<CardPointer> owned = OwnedCards();
    std::ranges::stable_sort(owned, {}, place);
    Show(std::move(owned), placeOfNews ? 0 : cards.CurrentPageIndex());
}

// Some presents are only known from here.
void CardBar::OnCardsReceived() {
    const std::vector<CardPointer>& before = cards.Items();
    for (const CardPointer& card : OwnedCards()) {
        const bool isNew = !before.empty() && !Contains(before, card->Id, &VOCard::Id);
        if (isNew && !Contains(news, card->Id)) news.push_back(card->Id);
    }
    Renew();
}

void CardBar::OnCardChanged(const UserCardChangedMessage& message) {
    const VOCard& card = *message.ChangedCard;
    if (message.OldCount == message.NewCount || card.Type == CardType::Part) return;
    for (CardBarTile* tile : cards.GetComponents()) {
        if (tile->Card()->Id == card.Id) tile->RefreshCount();
    }
    const bool hasArrived = message.NewCount > message.OldCount;
    if (hasArrived || message.NewCount == 0) ShowChange(card, hasArrived);
}

// What arrives is shown, whatever the player was looking at, but not before they rest.
void CardBar::ShowChange(const VOCard& changed, bool hasArrived) {
    const CardBarChangeAnimator animator(cards.GetComponentsForCurrentPage(), list->ItemRoom);
    const bool isAtHand = cards.CurrentPageIndex() == 0 && IsInView(changed.Id);  // The player may be about to take it.
    if (hasArrived) {
        if (!isAtHand && !Contains(news, changed.Id)) news.push_back(changed.Id);
    } else {
        std::erase(news, changed.Id);
        NoteMoved();
    }
    Renew();
    animator.Animate(cards.GetComponentsForCurrentPage(), {changed.Id});
    if (cards.Items().empty()) ShowAllKinds();  // The last one of its kind has been used.
}

void CardBar::NoteMoved() {
    if (secondsToSee <= 0) {
        seen.clear();
        for (const CardBarTile* tile : cards.GetComponentsForCurrentPage()) {
            seen.emplace_back(Interface::PlaceOf(tile->Host()).x, tile->Card());
        }
    }
    secondsToSee = TimeToSee;
}

// Whoever taps a place in which cards have just moved means the one that lay there. Null: it has been used.
CardPointer CardBar::CardMeantBy(const CardPointer& tapped) const {
    if (secondsToSee <= 0 || seen.empty()) return tapped;
    const Vector2 pointer = Interface::PointOn(Host(), Input::Current()->Main().Position);
    const float tap = Interface::PlaceOf(Host()).x + pointer.x;
    const auto distance = [tap](const auto& place) { return std::abs(place.first - tap); };
    const CardPointer meant = std::ranges::min_element(seen, {}, distance)->second;
    return meant->Count() > 0 ? meant : nullptr;
}

// First, unless the player sees the bar: then most cards in view stay where their eyes have found them.
size_t CardBar::PlaceOfNews() const {
    constexpr size_t MostThatGiveWay = 2;
    if (IsCovered()) return 0;
    const auto places = static_cast<size_t>(list->ItemsPerPage());
    return std::min(cards.GetSubset(0).size(), places - std::min({places, MostThatGiveWay, news.size()}));
}

void CardBar::ShowNews() {
    const CardBarChangeAnimator animator(cards.GetComponentsForCurrentPage(), list->ItemRoom);
    NoteMoved();
    Renew(PlaceOfNews());
    animator.Animate(cards.GetComponentsForCurrentPage(), std::exchange(news, {}));
}

void CardBar::Rest() {
    secondsToRest = 0;
    if (news.empty()) return;
    const bool hasHidden = HidesNews();
    ShowNews();
    if (hasHidden) ShowAllKinds();
}

bool CardBar::HidesNews() const {
    return std::ranges::any_of(news, [this](int id) {
        const CardPointer card = Service<ICardManager>()->GetCard(id);
        return card && !filter.FilterCard(*card);
    });
}

void CardBar::OnCardBarMoved() {
    const SceneObject* open = list->GetCurrentVisiblePage();
    for (CardBarTile* tile : cards.GetComponents()) tile->SetActiveInSwipeList(tile->Host().IsBelow(open));
    RaiseCards();
}

// --- Using them

void CardBar::OnCardClicked(SceneObject& control) {
    const CardPointer card = CardMeantBy(*cards.ItemOf(control));
    if (!card) return;
    const InputModePointer& mode = Service<InputManager>()->GetCurrentInputMode();
    const bool isInHand = mode && mode->CardId() == card->Id;
    const bool wasTaken = std::exchange(takenCard, card->Id) == card->Id;
    constexpr double DoubleTap = 0.5;  // It means once.
    const bool isMeant = RealTime() >= std::exchange(tappedAt, RealTime()) + DoubleTap;
    if (!isInHand) return UseCard(this, card, false);
    if (wasTaken && isMeant) StopUsing();  // Otherwise others have put it there, and the player wants it there, too.
}

void CardBar::SpawnObjectOnDrag(SceneObject& control) {
    auto& park = Need(InScene().FindComponent<ParkInputComponent>());
    const CardPointer card = *cards.ItemOf(control);  // The last one leaves the bar at once.
    takenCard = card->Id;
    list->Pages->LetGo();
    UseCard(this, card, true);
    Need(control.Get<CardBarDragItem>()).HandOver(park);
    park.ForceCurrentCellUpdate();
}

void CardBar::StopUsing() {
    auto& input = *Service<InputManager>();
    if (!input.IsDefaultInputMode()) input.StopInputMode(InputModeStop::Cancel);
    SetUsed(0);
}

// The card in use is that of the current mode, whoever began it.
void CardBar::FollowInputMode() {
    const Service<InputManager> input;
    const bool awaitsNextCopy = input->IsDefaultInputMode() && input->HandsAreFull();
    if (!awaitsNextCopy) SetUsed(input->GetCurrentInputMode()->CardId());
}

void CardBar::SetUsed(int cardId) {
    if (cardId == 0) takenCard = 0;
    const int before = std::exchange(usedCard, cardId);
    if (before == cardId) return;
    if (cardId != 0) cards.JumpToItem([cardId](const CardPointer& card) { return card->Id == cardId; });
    RaiseCards();
    const CardPointer putBack = cardId == 0 ? Service<ICardManager>()->GetCard(before) : nullptr;
    if (putBack && CardUtils::IsPathShovel(*putBack)) Rest();  // Here is what they have dug for.
}

bool CardBar::IsInView(int cardId) const {
    return Contains(cards.GetSubset(cards.CurrentPageIndex()), cardId, &VOCard::Id);
}

void CardBar::RaiseCards() {
    const bool turnsBack = cards.HasPreviousPage() && !IsInView(usedCard);
    const bool turnsOn = cards.HasNextPage() && !IsInView(usedCard);
    for (CardBarTile* tile : cards.GetComponents()) {
        const bool isUsed = tile->Card()->Id == usedCard;
        tile->SetSelected(isUsed);
        tile->DragItem().Raised = isUsed || showsAllCards;
        tile->DragItem().Liftable = !showsAllCards;
        tile->DragItem().TurnsBack = turnsBack;
        tile->DragItem().TurnsOn = turnsOn;
    }
    const auto offer = [](Button& button, bool turnsPage) {
        button.SetUsable(turnsPage);
        button.SetAlpha(turnsPage ? 1.0F : 0.4F);
    };
    offer(*previousButton, turnsBack);
    offer(*nextButton, turnsOn);
}

// --- What the bar shows

void CardBar::SetFilter(const CardFilter& value) {
    filter = value;
    if (filterList->ActivateFilterButton(filter)) {
        currentFilterIcon->SetSpriteName(filterList->GetCurrentSprite());
    } else if (filter.Type == CardType::Unknown) {
        currentFilterIcon->SetSpriteName("icon_filter_grey");
    }
}

void CardBar::OnFilterCards(const CardFilter& wanted) {
    if (wanted == filter) return;
    Rest();
    SetFilter(wanted);
    Rebuild();
}

// Over a tank the bar has only what can live there.
void CardBar::ShowAllKinds() {
    if (!IVivariumView::Instance) OnFilterCards({});
}

void CardBar::FilterCards(SceneObject& control) {
    OnFilterCards(CardFilterList::FilterOf(control));
    if (!cards.Items().empty()) return;
    const auto isLate = [until = RealTime() + 1] { return RealTime() > until; };  // The player has gone on.
    bus->Publish(NoteBanner(this, {.Title = Loca::Get("card_bar_none_of_these"), .IsOver = isLate}));
    ShowAllKinds();
}

void CardBar::ToggleFilterList() {
    const bool opens = !filterList->Host().Active();
    filterList->Host().SetActive(opens);
    if (opens) ShowAllCards(false);
    SetFilter(filter);
}

void CardBar::OnFrame(float gameSeconds) {
    secondsToSee -= gameSeconds;
    RestWhenLeftAlone(gameSeconds);
    CloseFilterListWhenLeft();
}

void CardBar::RestWhenLeftAlone(float gameSeconds) {
    constexpr float Rests = 10;
    constexpr float RestsOnLaterPage = 60;  // It was turned to on purpose.
    const PointerState& pointer = Input::Current()->Main();
    const bool isMeant = pointer.Target && pointer.Target->IsBelow(&Host());
    if (usedCard != 0 || (pointer.Down && (isMeant || IsInUse()))) {
        secondsToRest = cards.CurrentPageIndex() == 0 ? Rests : RestsOnLaterPage;
        return;
    }
    if (!IsInUse() && news.empty()) return;
    const bool isCovered = IsCovered();
    if (isCovered && HidesNews()) return;  // Who reads of a new level goes on with what they have chosen.
    secondsToRest -= gameSeconds;
    constexpr double BetweenTaps = 1.5;
    const bool isLeft = !IsInUse() && RealTime() > Input::Current()->LastUse() + BetweenTaps;
    if (isLeft || isCovered) Rest();  // New cards come first before the player aims at one again.
}

// Over a tank the player uses it.
bool CardBar::IsCovered() {
    const PopupManager* popups = PopupManager::Instance();
    return (popups && popups->HasOpenPopup() && popups->CoversPark()) ||
           (Navigator::IsWindowOpen() && !IVivariumView::Instance);
}

// By a touch anywhere else.
void CardBar::CloseFilterListWhenLeft() {
    const PointerState& pointer = Input::Current()->Main();
    if (!pointer.ReleasedNow || !filterList->Host().Active()) return;
    const bool isMeant = pointer.Target && (pointer.Target->IsBelow(&filterList->Host()) ||
                                            pointer.Target->IsBelow(&filterButton->Host()));
    if (!isMeant) filterList->Host().SetActive(false);
}

void CardBar::ShowAllCards(bool value) {
    showsAllCards = value;
    showAllIcon->SetSpriteName(value ? "icon_down" : "icon_up");
    showAllTip->LocaKey = value ? "tt_cards_lower_all" : "tt_cards_show_all";
    if (value) filterList->Host().SetActive(false);
    RaiseCards();
}

// The bar's layer of the screen lies beside the navigator, whose windows it stands above or below.
void CardBar::ToggleVivariumModi(bool active) {
    const SceneObject& navigator = Need(Navigator::Instance()).Host();
    SceneObject* layer = &Host();
    while (layer->Parent() != navigator.Parent()) layer = &Need(layer->Parent());
    const bool isAbove = layer->Index() > navigator.Index();
    if (active != isAbove) layer->SetIndex(navigator.Index());
}

}  // namespace Verantis::Pavilo
