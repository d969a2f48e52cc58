#pragma once

#include <optional>
#include <string>
#include <vector>

#include "park/view/menu/ContextMenu.h"
#include "ui/ViewModelBehavior.h"
#include "ui/parts/ListProvider.h"
#include "ui/parts/MoveToGameObject.h"

namespace Verantis::Pavilo {

class CardImage;
class VOCard;

// A round button of the menu. A ring around it shows how far something has got.
class ContextMenuButton : public ViewModelBehavior {
public:
    const ContextMenuButtonConfig& Config() const { return config; }
    void SetData(const ContextMenuButtonConfig& value);
    void Beckon();  // Says what it does.
    // A button that can't be used tells why: its tool tip in a popup. Without a title that of the tool tip.
    void ExplainInPopup(const std::string& icon, const std::string& title = "");

    Event<> Done;  // After the click's own work.

    void Bind(Bindings& bind) override;

private:
    void Clicked();
    void ClickedWhileDisabled();

    ContextMenuButtonConfig config;
    Ref<SceneObject> body;
    Ref<Button> button;
    Ref<Image> icon;
    Ref<SceneObject> progress;
    Ref<Image> progressFill;
};

// The menu around the object that the player has tapped: what it is, how it feels, and what can be done with it. The
// first three buttons are those that every object has; its modules bring the others.
class ContextMenuBase : public MoveToGameObject {
public:
    void Show(const GameEntityPointer& shown, Cell tapped);
    void Hide();
    bool IsOpen() const;
    std::optional<Vector3> GetWorldPosition() const override;

    void Bind(Bindings& bind) override;
    void OnCreated() override;
    void OnLateFrame() override;

private:
    using BaseButton = ContextMenuBaseButtonConfig::BaseButtonType;

    void PointAt(const std::string& icon);
    void Refresh();
    void ShowButtons();
    void ShowPicture(const std::shared_ptr<VOCard>& card);
    void ShowGender(const std::shared_ptr<VOCard>& card);
    std::string BabyToolTip(const std::string& gender, const std::shared_ptr<VOCard>& card) const;
    ContextMenuButtonConfig MakeBaseButton(BaseButton type, const std::vector<ContextMenuBaseButtonConfig>& settings);
    void Confirm(const std::string& text, const ContextMenuButtonClicked& action, ContextMenuButton& button);
    void ActionDone(const ContextMenuButton& button);
    void StayOnScreen();
    void BringObjectIntoRing();

    void Move(bool flip);
    void OnNameClicked();
    std::shared_ptr<VOCard> Card() const;

    GameEntityPointer Entity() const { return entity.lock(); }
    std::weak_ptr<GameEntity> entity;
    Cell cell;
    double looksThereAt = HUGE_VAL;  // Then a ring that has no room around its object brings it nearer, once.

    static constexpr int AboveWindow = 50;  // Of a vivarium.
    Ref<Panel> content;
    Ref<Label> nameLabel;
    Ref<Widget> pictureFrame, lacksPath;
    Ref<CardImage> picture;
    Ref<Image> smiley, gender;
    ListProvider<ContextMenuButton, ContextMenuButtonConfig> buttons;
};

}  // namespace Verantis::Pavilo
