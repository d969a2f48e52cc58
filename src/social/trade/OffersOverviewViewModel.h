#pragma once

#include <vector>

#include "social/trade/TradeRecords.h"
#include "ui/ViewModelBehavior.h"
#include "ui/parts/ChoiceList.h"
#include "ui/parts/SwipeList.h"

namespace Verantis::Pavilo {

class CardImage;
class PartFilter;

// An offer of somebody else: what the player would give on the left, what they would get on the right.
class TradeOfferEntry : public ViewModelBehavior {
public:
    void SetData(const VOTradeOffer& shown);
    void SetSelected(bool value) { selectedOverlay->SetActive(value); }
    void UpdateRemainingTime();
    void Bind(Bindings& bind) override;

private:
    VOTradeOffer offer;
    Ref<CardImage> cardImage1, cardImage2;
    Ref<Label> count1, count2, upperLabel, timerLabel;
    Ref<SceneObject> selectedOverlay;
};

// What others offer. The back end looks for what the player's filters say.
class OffersOverviewViewModel : public ViewModelBehavior {
public:
    bool BeginsWithAll = false;  // Also with those for parts that the player lacks.
    int Wanted = 0;              // The offer that is chosen at first, by its id.
    void Bind(Bindings& bind) override;

protected:
    void Init() override;
    void OnTimerTick() override;

private:
    void SayWhatIsSearched();
    void UpdateOffers();
    void UpdateSoon();  // With a pause between questions to the back end, however often the filters change.
    void ShowOffers(std::vector<VOTradeOffer> offers);
    void OfferSelected(SceneObject& control);
    void CheckButtonsEnabled();
    void OnAcceptOffer();
    void TellWhatIsMissing();
    void OnDeclineOffer();

    Ref<PartFilter> filter;
    Ref<TextInput> textFilter;
    Ref<Toggle> requestsFilter, allFilter, friendsFilter;
    ChoiceList<SwipeListContentProvider<TradeOfferEntry, VOTradeOffer>> entries;
    Ref<SceneObject> noOffersLabel;
    Ref<Button> acceptOfferButton, declineOfferButton;

    bool isWaiting = false;     // For the next question.
    double lastUpdateTime = 0;  // Of the last one with a pause.
};

}  // namespace Verantis::Pavilo
