/*
 * Collects a name, a language and a way to pay, and has GuildManager create the guild. OnAwake
 * sets a first language, and ProcessData brings the buttons and prices up to date for what the
 * window already holds. Both pay buttons end in Found, which closes the window and sends the
 * request.
 */
#include "social/guilds/GuildCreateNotification.h"

#include "engine/app/Application.h"
#include "engine/base/Contains.h"
#include "engine/data/Text.h"
#include "engine/widgets/Button.h"
#include "engine/widgets/Image.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/TextInput.h"
#include "social/guilds/GuildLanguageSelection.h"
#include "social/guilds/GuildManager.h"
#include "store/IPaymentManager.h"
#include "ui/parts/CurrencyLabel.h"

namespace Verantis::Pavilo {

static const Views<GuildCreateNotification> knownGuildCreateNotification;

// A language that isn't in the list is replaced by the first one there, so the list mustn't be
// empty.
static std::string LanguageOfDevice() {
    const auto& languages = GuildManager::Languages;
    const std::string language = LowerCase(Application::Current().Device.SystemLanguage);
    return Contains(languages, language) ? language : languages.front();
}

void GuildCreateNotification::Bind(Bindings& bind) {
    bind("GuildNameInput", name)("SelectedLanguageLabel", languageLabel)("SelectedLanguageSprite", languageFlag);
    bind("LanguageSelection", languages)("PriceMoneyLabel", priceMoney)("PricePremiumLabel", pricePremium);
    bind("MoneyButton", moneyButton)("PremiumButton", premiumButton);
    bind("OnNameChanged", &GuildCreateNotification::OnNameChanged);
    bind("OnOpenLanguageSelection", &GuildCreateNotification::OnOpenLanguageSelection);
    bind("OnMoney", &GuildCreateNotification::OnMoney)("OnPremium", &GuildCreateNotification::OnPremium);
}

void GuildCreateNotification::OnAwake() {
    languages->Selected.Connect(this, &GuildCreateNotification::OnLanguageSelected);
    // Takes the same way as a choice by the player, so that the label, the flag and the stored
    // language agree from the beginning.
    OnLanguageSelected(LanguageOfDevice());
}

// What was chosen stays: the name may be taken.
void GuildCreateNotification::ProcessData(INotificationData& /*data*/) {
    Service<IPaymentManager> payments;
    // The name may still be there from before, so the buttons are judged by it without waiting for
    // a key.
    OnNameChanged();
    languages->Host().SetActive(false);
    priceMoney->SetPrice(payments->GetBuyOption(BuyOption::CreateGuild));
    pricePremium->SetPrice(payments->GetBuyOption(BuyOption::CreateGuildPremium));
}

void GuildCreateNotification::OnNameChanged() {
    constexpr size_t Shortest = 3;
    // Counts characters by code points, so one that takes several bytes counts once. Spaces at the
    // ends don't help: " ab " has two and leaves both buttons off.
    const bool isName = CodePoints(Trim(name->Value())).size() >= Shortest;
    moneyButton->SetUsable(isName);
    premiumButton->SetUsable(isName);
}

void GuildCreateNotification::OnOpenLanguageSelection() { languages->Toggle(); }

void GuildCreateNotification::OnLanguageSelected(const std::string& language) {
    selectedLanguage = language;
    languageLabel->SetText(Loca::Get("language_" + language));
    languageFlag->SetSpriteName(FlagOfLanguage(language));
}

void GuildCreateNotification::OnMoney() { Found(BuyOption::CreateGuild); }
void GuildCreateNotification::OnPremium() { Found(BuyOption::CreateGuildPremium); }

void GuildCreateNotification::Found(const std::string& buyOption) {
    // Read before closing, so that the name doesn't depend on what becomes of the input.
    const std::string guildName = name->Value();
    CloseInstant();
    Service<GuildManager>()->CreateGuild(guildName, selectedLanguage, buyOption);
}

}  // namespace Verantis::Pavilo
