#pragma once

#include "ui/ViewModelBehavior.h"
#include "ui/popups/Popups.h"

namespace Verantis::Core {

// One value row: what it is, how much, and its icon.
class PopupDisplay : public ViewModelBehavior {
public:
    void SetData(const PopupDisplayData& data);
    void Bind(Bindings& bind) override;

private:
    Ref<Image> icon;
    Ref<Label> value;
    Ref<Label> description;
};

// What PopupData describe, as a part of a popup: <StandardContent/>.
class StandardContent : public ViewModelBehavior {
public:
    static constexpr const char* Frame = "Row";
    void SetData(const PopupData& data);
    void Bind(Bindings& bind) override;

private:
    void ShowIcon(const PopupData& data);
    void ShowPrices(const PopupData& data);

    Ref<Label> subTitle;
    Ref<Label> textLabel;
    Ref<Image> icon;
    Vector2 iconOffset;
    Ref<Image> iconOverlay;
    Ref<SceneObject> iconBackground;
    Ref<CurrencyLabel> price;
    Ref<CurrencyLabel> exchangePrice;
    Ref<SceneObject> priceDisplay;
    Ref<SceneObject> exchangeDisplay;
    Ref<SceneObject> dataDisplayGrid;
    Template dataDisplayPrefab;
};

}  // namespace Verantis::Core
