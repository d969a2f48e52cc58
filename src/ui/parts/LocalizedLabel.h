#pragma once

#include "core/ILocalization.h"
#include "engine/base/Event.h"
#include "engine/widgets/View.h"

namespace Verantis::Core {

// Fills in the placeholders of a label's text, which may change while it is shown:
//
//     <Label text="offer_price" view="LocalizedLabel" parameters="price=250,name=Zoo"/>
class LocalizedLabel : public View {
public:
    void UpdateParams(const std::string& name, const std::string& value);
    Event<> OnComplete;  // The text is there.

    void Bind(Bindings& bind) override;
    void OnCreated() override;

private:
    void RefreshTranslation();

    std::string given;
    std::string key;
    TextTokens parameters;
};

}  // namespace Verantis::Core
