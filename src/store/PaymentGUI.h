#pragma once

#include "store/PaymentCards.h"
#include "store/PaymentItems.h"
#include "ui/windows/CoveringWindow.h"

namespace Verantis::Pavilo {

// A message over the packages, with one button.
class PaymentInfoGUI : public ViewModelBehavior {
public:
    static PaymentInfoGUI* Instance();  // Null while there is no store.
    void Setup(const std::string& text, const std::string& buttonText, std::function<void()> onClose = {});
    bool IsOpen() const { return background->Active(); }
    void OnClose();
    void Bind(Bindings& bind) override;

protected:
    void OnAwake() override;

private:
    Ref<SceneObject> background;
    Ref<Label> textLabel, buttonLabel;
    std::function<void()> callback;
};

// The window of the store. Its layout says where which package stands; those that the back end doesn't sell are left
// out.
class PaymentGUI : public CoveringWindow {
public:
    WindowMode Mode() const override { return WindowMode::ResourcesUsable; }
    void OnCloseClicked() override;
    void Bind(Bindings& bind) override;

protected:
    void Init() override;

private:
    void Greet();
    void ShowPackages();
    void ShowOffer(bool hasPaidBefore);

    Ref<ScrollView> packages;
    std::vector<Ref<PaymentItem>> items;
    Ref<PaymentItemFlatrate> flatrateItem;
    Ref<PaymentItemAction> actionItem;
    Ref<SceneObject> videoItem;
    Ref<SceneObject> rabbit;       // Greets those who have never paid,
    Ref<SceneObject> diamond;      // and stands there for the others.
    Ref<Label> greeting, welcome;  // What the two say.
};

}  // namespace Verantis::Pavilo
