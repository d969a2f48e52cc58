#include "ui/parts/CurrencyLabel.h"

#include "core/StringUtils.h"
#include "engine/widgets/Label.h"

namespace Verantis::Core {

static const Views<CurrencyLabel> known;

void CurrencyLabel::Bind(Bindings& bind) {
    bind("Value", value)("IconDefault", iconDefault)("IconPremium", iconPremium);
}

void CurrencyLabel::SetPrice(const VOPrice& price) {
    value->SetText(StringUtils::FormatNumber(price.Price));
    iconDefault->SetActive(price.Kind == Currency::Default);
    iconPremium->SetActive(price.Kind != Currency::Default);
}

}  // namespace Verantis::Core
