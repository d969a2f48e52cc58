/*
 * Keeps a label's text key together with its parameters, and sets the translated text anew
 * whenever a parameter or the language changes. OnCreated takes the key from the label and the
 * first parameters from the layout; from then on all changes end in RefreshTranslation, which
 * raises OnComplete each time.
 */
#include "ui/parts/LocalizedLabel.h"

#include <algorithm>

#include "engine/data/Text.h"
#include "engine/layout/Bindings.h"
#include "engine/layout/Views.h"
#include "engine/widgets/Label.h"

namespace Verantis::Core {

static const Views<LocalizedLabel> knownLocalizedLabel;

void LocalizedLabel::Bind(Bindings& bind) { bind.Setting("parameters", given).Setting("complete", OnComplete); }

void LocalizedLabel::OnCreated() {
    key = Need(Host().Get<Label>()).Key();
    for (const std::string& parameter : Split(given, ',')) {
        // Without "=" the end is the whole length and the part is dropped; "price=250" is cut at 5
        // into "price" and "250".
        const size_t end = std::min(parameter.find('='), parameter.size());
        if (end < parameter.size()) parameters.emplace_back(parameter.substr(0, end), parameter.substr(end + 1));
    }
    Services().LanguageChanged.Connect(this, &LocalizedLabel::RefreshTranslation);  // Also when the texts come.
    RefreshTranslation();
}

void LocalizedLabel::UpdateParams(const std::string& name, const std::string& value) {
    const auto known = std::ranges::find(parameters, name, &TextTokens::value_type::first);
    // A known name gets the new value, so no name is added twice here.
    known == parameters.end() ? void(parameters.emplace_back(name, value)) : void(known->second = value);
    RefreshTranslation();
}

void LocalizedLabel::RefreshTranslation() {
    Need(Host().Get<Label>()).SetText(Loca::Get(key, parameters));
    OnComplete();
}

}  // namespace Verantis::Core
