#pragma once

#include "cards/boosters/BoosterCardViewModel.h"
#include "cards/boosters/BoosterPayments.h"
#include "ui/parts/ListProvider.h"
#include "ui/windows/BaseWindow.h"

namespace Verantis::Pavilo {

struct BoostersReceivedMessage;
struct CardRevealedMessage;

// A pack of one quality that is to be opened or bought.
struct BoosterOffer {
    VOBoosterPrice Price;
    int Count = 0;  // That the player has.
    BoosterBargain Bargain = BoosterBargain::Of(Price.Quality);
};

class BoosterPack : public ViewModelBehavior {
public:
    static constexpr const char* Frame = "Stack";
    void SetData(const BoosterOffer& offer);
    void Bind(Bindings& bind) override;

private:
    static std::string ButtonText(const BoosterOffer& offer);

    Ref<Image> picture, currency;
    Ref<Button> button;
    Ref<Label> title;
    Ref<Label> description;
    Ref<Label> buttonLabel;
    Ref<SceneObject> bonus;
    Ref<Label> bonusLabel;
};

// One line of what is in the booster.
class BoosterListEntryViewModel : public ViewModelBehavior {
public:
    static constexpr const char* Frame = "Stack";
    void SetData(const VOBoosterListEntry& entry);
    void Bind(Bindings& bind) override;

private:
    Ref<Label> cardName;
    Ref<Label> rarity;
    Ref<SceneObject> revealedOverlay;
    Ref<SceneObject> iconCheck;
};

// Packs of cards: the player picks one, turns over four of its eight cards, buys further tries, and takes what lies
// face up.
class BoosterWindow : public BaseWindow {
public:
    WindowMode Mode() const override { return WindowMode::ResourcesUsable; }
    void Bind(Bindings& bind) override;

protected:
    void Init() override;

private:
    // Packs
    void AwaitAnswer();
    void EndWaiting();
    void ShowBoosters(const BoostersReceivedMessage& message);
    void ShowBargains();
    void BoosterClicked(SceneObject& control);
    void AddBooster(const BuyBoosterResponse& purchase);

    // The game
    void ShowGame(const std::shared_ptr<BoosterGameData>& opened);
    void BoosterCardClicked(SceneObject& control);
    void BuyTry();
    void BuyBoosterTry(int slotId);
    void RevealRandomCards();
    void RedeemBoosterCards();
    void ShowCard(const CardRevealedMessage& message);
    BoosterCardViewModel* FindPlace(const CardRevealedMessage& message) const;
    void UpdateButtonsAndAdvisor();
    void Finish();

    Ref<SceneObject> boosterSelection, waiting;
    Ref<SceneObject> goldBoosterAnimalPromotion;
    ListProvider<BoosterPack, BoosterOffer> packs;

    Ref<SceneObject> boosterGame;
    Ref<Label> advisorTitle, advisorText;
    ListProvider<BoosterListEntryViewModel, VOBoosterListEntry> cardList;
    ListProvider<BoosterCardViewModel, VOBoosterCard> cards;
    Ref<SceneObject> revealRandom, redeemCards, buyAnotherTry;
    Ref<Label> buyAnotherTryLabel;
    Ref<Image> tryCurrency;

    std::shared_ptr<BoosterGameData> game;
    bool cardBought = false;                // An extra try, in this game.
    Ref<BuyAnotherTryRequest> tryPurchase;  // As long as it is under way.
};

}  // namespace Verantis::Pavilo
