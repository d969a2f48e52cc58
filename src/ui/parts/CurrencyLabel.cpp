/*
 * Writes a formatted price into a label and switches the icons to its currency.
 */
#include "ui/parts/CurrencyLabel.h"

#include "core/StringUtils.h"
#include "engine/widgets/Label.h"

namespace Verantis::Core {

static const Views<CurrencyLabel> knownCurrencyLabel;

void CurrencyLabel::Bind(Bindings& bind) {
    bind("Value", first.Value)("IconDefault", first.IconDefault)("IconPremium", first.IconPremium);
    bind.Optional("SecondValue", second.Value).Optional("SecondIconDefault", second.IconDefault);
    bind.Optional("SecondIconPremium", second.IconPremium);
}

void CurrencyLabel::Amount::Show(const VOPrice& price) const {
    // The label must be there, so a second price needs a layout with "SecondValue". Icons may be
    // missing; any currency but the default one shows the premium icon.
    Value->SetText(StringUtils::FormatNumber(price.Price));
    if (IconDefault) IconDefault->SetActive(price.Kind == Currency::Default);
    if (IconPremium) IconPremium->SetActive(price.Kind != Currency::Default);
}

}  // namespace Verantis::Core
