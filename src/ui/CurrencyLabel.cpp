/*
 * Shows a price as a formatted number beside one of two currency icons.
 */
#include "ui/CurrencyLabel.h"

#include "core/StringUtils.h"
#include "engine/widgets/Label.h"

namespace Verantis::Core {

namespace {
[[maybe_unused]] const bool known = Engine::RegisterView<CurrencyLabel>();
}

void CurrencyLabel::Bind(Engine::Bindings& bind) {
    ViewModelBehavior::Bind(bind);
    bind("Value", value)("IconDefault", iconDefault)("IconPremium", iconPremium);
}

void CurrencyLabel::SetPrice(const VOPrice& price) {
    value->SetText(StringUtils::FormatNumber(price.Price));
    iconDefault->SetActive(price.Kind == Currency::Default);
    // The exact opposite of the line above, so one icon shows at a time; every currency other than
    // Default gets the premium one.
    iconPremium->SetActive(price.Kind != Currency::Default);
}

}  // namespace Verantis::Core
