/*
 * Lets the player choose what to do with a card and how many to give away. AskWhatToGiveAway
 * publishes the popup with a data object, and ProcessData fills the controls from it. Later
 * changes of toggles or amount are written back into the same object, and UpdateReward
 * recalculates from there. The OK button reads its choice from that object too.
 */
#include "cards/SellCardNotification.h"

#include "backend/IGameConstants.h"
#include "cards/CardViewModel.h"
#include "cards/ICardManager.h"
#include "core/StringUtils.h"
#include "engine/widgets/Button.h"
#include "engine/widgets/Image.h"
#include "engine/widgets/Label.h"
#include "ui/parts/AmountPicker.h"

namespace Verantis::Pavilo {

static const Views<SellCardNotification> knownSellCardNotification;

using Options = SellCardNotificationData::Options;

void AskWhatToGiveAway(Object* sender, const CardPointer& card, Options option) {
    auto data = std::make_shared<SellCardNotificationData>();
    data->Card = card;
    data->Option = option;
    data->Title = Loca::Get(card->Type == CardType::Animal ? "popup_remove_animal_title" : "popup_sell_card_title");
    // Reads option and amount when the button is pressed, not when the popup was opened. With None
    // neither call is made.
    const auto giveAway = [](INotification& popup) {
        const Service<ICardManager> cards;
        const auto& choice = DataOf<SellCardNotificationData>(popup);
        if (choice.Option == Options::Release) cards->ReleaseCard(choice.Card, choice.Amount);
        if (choice.Option == Options::Sell) cards->SellCard(choice.Card, choice.Amount);
    };
    Service<IMessageBus>()->Publish(
        Popup<SellCardNotification>(sender, data, {{TextButton("alert_button_ok", giveAway)}}));
}

void SellCardNotification::Bind(Bindings& bind) {
    bind("CardImage", cardImage)("SellAmountLabel", sellAmountLabel)("SliderMaxLabel", sliderMaxLabel);
    bind("SellOptions", sellOptions)("SellToggle", sellToggle)("ReleaseToggle", releaseToggle)("Amount", amount);
    bind("SelectOptionLabel", selectOptionLabel)("SelectAmountLabel", selectAmountLabel);
    bind("RewardTitleLabel", rewardTitleLabel)("RewardLabel", rewardLabel)("RewardMoneyIcon", rewardMoneyIcon);
    bind("RewardXpIcon", rewardXpIcon)("BabyGrows", babyGrows)("OptionSelected", &SellCardNotification::OptionSelected);
    if (amount) amount->OnAmountChanged.Connect(this, &SellCardNotification::AmountChanged);
}

std::shared_ptr<INotificationData> SellCardNotification::ExampleData() const {
    auto data = std::make_shared<SellCardNotificationData>();
    data->Card = Service<ICardManager>()->GetUserCards().front();
    return data;
}

void SellCardNotification::ProcessData(SellCardNotificationData& shown) {
    // While this is null, OptionSelected and AmountChanged return at once, so setting the controls
    // can't overwrite the option or amount.
    data = nullptr;  // The controls change now, and nobody has touched them.
    const VOCard& card = *shown.Card;
    const bool isAnimal = card.Type == CardType::Animal;
    cardImage->SetCard(shown.Card);
    sellAmountLabel->SetText(std::to_string(card.Count()) + "x");
    sliderMaxLabel->SetText(std::to_string(card.Count()));
    sellOptions->SetActive(isAnimal);
    babyGrows->SetActive(card.Type == CardType::Baby);
    // None starts out as Sell, because this toggle is on for whatever isn't Release and
    // OptionSelected below reads it back.
    sellToggle->SetValue(shown.Option != Options::Release);
    releaseToggle->SetValue(shown.Option == Options::Release);

    // Counts the headings in use: an animal gets 1, 2 and 3, other cards get 1 and 2 because the
    // choice of option is left out.
    int step = 0;
    const auto number = [&](Label& heading, const char* key) {
        heading.SetText(Loca::Get(key, {{"stepNumber", ++step}}));
    };
    if (isAnimal) number(*selectOptionLabel, "sell_card_options_header");
    number(*selectAmountLabel, "sell_card_amount_header");
    number(*rewardTitleLabel, "sell_card_reward_header");

    // Has to be set before the next two calls, since the handlers do nothing without it.
    data = &shown;
    OptionSelected();
    amount->Setup(1, card.Count(), 1);
}

void SellCardNotification::OptionSelected() {
    if (!data) return;
    data->Option = sellToggle->Value() ? Options::Sell : releaseToggle->Value() ? Options::Release : Options::None;
    UpdateReward();
}

void SellCardNotification::AmountChanged() {
    if (!data) return;
    data->Amount = amount->Amount();
    UpdateReward();
}

// --- What the player gets. The back end has the last word.

int64_t SellCardNotification::Coins() const {
    const VOCard& card = *data->Card;
    // Keeps the division below from running with zero.
    if (card.StackSize == 0) return 0;
    const double worth = Const::GetNumber("sell_price_factor") * static_cast<double>(card.Price.SellPrice);
    // Multiplies before dividing and cuts the fraction once, at the end: factor 0.5, price 25,
    // amount 3 and stack size 2 give 12.5 * 3 / 2 = 18.75, so 18.
    return static_cast<int64_t>(worth * data->Amount / card.StackSize);
}

int64_t SellCardNotification::Xp() const {
    const VOCard& card = *data->Card;
    // Here the division comes first and in whole numbers: 25 experience for a stack of 10 is 2
    // apiece, so an amount of 4 gives 8. Widening before the multiplication avoids an int
    // overflow.
    return card.StackSize == 0 ? 0 : int64_t{card.ReleaseXp() / card.StackSize} * data->Amount;
}

void SellCardNotification::UpdateReward() {
    const bool isRelease = data->Option == Options::Release;
    rewardLabel->SetText(data->Option == Options::None ? "" : StringUtils::FormatNumber(isRelease ? Xp() : Coins()));
    rewardMoneyIcon->SetShown(data->Option == Options::Sell);
    rewardXpIcon->SetShown(isRelease);
    // Without an option or with amount 0 the buttons are disabled, so there is nothing to confirm.
    for (const auto& button : Buttons()) button->SetEnabled(data->Option != Options::None && data->Amount > 0);
}

}  // namespace Verantis::Pavilo
