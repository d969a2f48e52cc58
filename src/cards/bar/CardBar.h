#pragma once

#include "cards/CardFilter.h"
#include "cards/bar/CardBarTile.h"
#include "ui/parts/SwipeList.h"
#include "ui/parts/ToolTip.h"

namespace Verantis::Pavilo {

class CardFilterList;
class ParkInputComponent;
struct UserCardChangedMessage;

// The player's cards along the lower edge of the screen, the latest first. Everything that comes into the park is taken
// from here: by a tap on its card, or by pulling the card up into the park. The card in use stands up.
class CardBar : public ViewModelBehavior {
public:
    // For windows in which cards are used as well.
    void OnFilterCards(const CardFilter& filter);
    bool IsOpen() const { return showsAllCards; }  // All stand up.
    void Hide() { ShowAllCards(false); }
    void ToggleVivariumModi(bool active);  // The bar stands above the window.

    void Bind(Bindings& bind) override;
    void OnFrame(float gameSeconds) override;

protected:
    void OnAwake() override;
    void Init() override;

private:
    // The cards
    std::vector<CardPointer> OwnedCards() const;  // That pass the filter, the latest first.
    void Show(std::vector<CardPointer> owned, int page);
    void Rebuild() { Show(OwnedCards(), 0); }
    void Renew(std::optional<size_t> placeOfNews = {});  // None: the next page.
    void OnCardsReceived();
    void OnCardChanged(const UserCardChangedMessage& message);
    void ShowChange(const VOCard& changed, bool hasArrived);
    size_t PlaceOfNews() const;
    void ShowNews();
    void NoteMoved();
    CardPointer CardMeantBy(const CardPointer& tapped) const;
    bool IsInUse() const { return secondsToRest > 0; }
    void Rest();  // The player has left the bar alone for a while, or looks at something else.
    void RestWhenLeftAlone(float gameSeconds);
    bool HidesNews() const;  // By its filter.
    static bool IsCovered();
    void OnCardBarMoved();

    // Using them
    void OnCardClicked(SceneObject& control);
    void OnCardLifted(SceneObject& control) { OnCardClicked(control); }
    void SpawnObjectOnDrag(SceneObject& control);
    void StopUsing();
    void FollowInputMode();
    void SetUsed(int cardId);
    bool IsInView(int cardId) const;
    void RaiseCards();

    // What the bar shows
    void FilterCards(SceneObject& control);
    void SetFilter(const CardFilter& filter);
    void ShowAllKinds();
    void ToggleFilterList();
    void CloseFilterListWhenLeft();
    void ToggleShowAllCards() { ShowAllCards(!showsAllCards); }
    void ShowAllCards(bool value);
    void OnPrev() { cards.PreviousPage(); }
    void OnNext() { cards.NextPage(); }

    SwipeListContentProvider<CardBarTile, CardPointer> cards;
    Ref<SceneObject> content;
    Ref<SwipeListConfig> list;
    Ref<CardFilterList> filterList;
    Ref<Image> currentFilterIcon, showAllIcon;
    Ref<ToolTip> showAllTip;
    Ref<Button> filterButton, previousButton, nextButton;

    CardFilter filter;
    int usedCard = 0;   // Its id; 0: none.
    int takenCard = 0;  // That the player has tapped last.
    double tappedAt = 0;
    bool showsAllCards = false;
    float secondsToRest = 0;
    float secondsToSee = 0;                           // Which cards have moved.
    std::vector<std::pair<float, CardPointer>> seen;  // Before that, by their place.
    std::vector<int> news;                            // Cards that have arrived meanwhile.
};

}  // namespace Verantis::Pavilo
