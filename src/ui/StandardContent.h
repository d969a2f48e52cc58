/*
 * Declares the inside of the standard popup: a content part and the value rows it can show.
 * StandardNotification hands its data to StandardContent::SetData, and each PopupDisplayData
 * describes one row for a PopupDisplay. Controls are held as references that Bind connects to the
 * layout, so data may be set only after binding.
 */
#pragma once

#include "ui/StandardNotificationData.h"
#include "ui/ViewModelBehavior.h"

namespace Engine {
// Declared only, so that users of this header need not include the widgets.
class Image;
class Label;
}  // namespace Engine

namespace Verantis::Core {

class CurrencyLabel;

// One value row: what it is, how much, and its icon.
class PopupDisplay : public ViewModelBehavior {
public:
    void SetData(const PopupDisplayData& data);
    void Bind(Engine::Bindings& bind) override;

private:
    Engine::Ref<Engine::Image> icon;
    Engine::Ref<Engine::Label> value;
    Engine::Ref<Engine::Label> description;
};

// What StandardNotificationData describes, as a part of a popup: <StandardContent/>.
class StandardContent : public ViewModelBehavior {
public:
    static constexpr const char* Frame = "Row";
    // Takes the data by constant reference: the popup's data stays unchanged and can be shown
    // again.
    void SetData(const StandardNotificationData& data);
    void Bind(Engine::Bindings& bind) override;

private:
    void ShowIcon(const StandardNotificationData& data);
    void ShowPrices(const StandardNotificationData& data);

    Engine::Ref<Engine::Label> subTitle;
    Engine::Ref<Engine::Label> textLabel;
    Engine::Ref<Engine::Image> icon;
    Engine::Ref<Engine::Image> iconOverlay;
    Engine::Ref<CurrencyLabel> price;
    Engine::Ref<CurrencyLabel> exchangePrice;
    Engine::Ref<Engine::SceneObject> priceDisplay;
    Engine::Ref<Engine::SceneObject> exchangeDisplay;
    Engine::Ref<Engine::SceneObject> dataDisplayGrid;
    Engine::Template dataDisplayPrefab;
};

}  // namespace Verantis::Core
