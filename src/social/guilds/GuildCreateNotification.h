/*
 * Asks for the name and language of a new guild and offers two prices for it. Whichever is paid,
 * the same steps follow with another buy option.
 */
#pragma once

#include <string>

#include "ui/popups/AbstractNotification.h"
#include "ui/popups/Popups.h"

namespace Verantis::Pavilo {

class GuildLanguageSelection;

// Founds a guild, for coins or for diamonds.
class GuildCreateNotification : public AbstractNotification<> {
public:
    void Bind(Bindings& bind) override;

protected:
    void OnAwake() override;
    void ProcessData(INotificationData& data) override;

private:
    void OnNameChanged();
    void OnOpenLanguageSelection();
    void OnLanguageSelected(const std::string& language);
    void OnMoney();
    void OnPremium();
    void Found(const std::string& buyOption);

    Ref<TextInput> name;
    Ref<Label> languageLabel;
    Ref<Image> languageFlag;
    Ref<GuildLanguageSelection> languages;
    Ref<CurrencyLabel> priceMoney, pricePremium;
    Ref<Button> moneyButton, premiumButton;
    // Changes only in OnLanguageSelected, together with the label and the flag. Setting it
    // elsewhere would found a guild in a language that the window doesn't show.
    std::string selectedLanguage;
};

}  // namespace Verantis::Pavilo
