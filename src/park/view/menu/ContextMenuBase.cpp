/*
 * Shows a ring of buttons around a tapped park object and keeps it current while it is open. Bus
 * messages drive it: Show stores a weak reference to the entity, Refresh fills name, picture,
 * signs and buttons from the entity's modules, and Hide undoes the opening. Each button keeps its
 * own copy of a config; a click runs that config's delegate and then raises Done, on which the
 * menu closes or refreshes. OnLateFrame places the ring, keeps it within the free part of the
 * screen and may ask the camera to glide once per opening. No flag tells whether the menu is open:
 * the visibility of content is that state.
 */
#include "park/view/menu/ContextMenuBase.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>

#include "cards/CardImage.h"
#include "cards/CardUtils.h"
#include "cards/ShopWindowAction.h"
#include "core/DateUtils.h"
#include "core/ILocalization.h"
#include "core/Initializer.h"
#include "engine/app/Application.h"
#include "engine/base/Contains.h"
#include "engine/draw/Camera.h"
#include "engine/scene/Tween.h"
#include "engine/widgets/Button.h"
#include "engine/widgets/Containers.h"
#include "engine/widgets/Image.h"
#include "engine/widgets/Input.h"
#include "engine/widgets/Interface.h"
#include "engine/widgets/Label.h"
#include "park/model/CameraMessages.h"
#include "park/model/EffectMessages.h"
#include "park/model/EntityMessages.h"
#include "park/model/ModuleOf.h"
#include "park/model/ParkMessages.h"
#include "park/model/ParkObjectDataProvider.h"
#include "park/placement/EntityRemoval.h"
#include "park/placement/MissingPath.h"
#include "park/placement/MoveEntityInputMode.h"
#include "park/view/InputManager.h"
#include "park/view/pins/PinLayer.h"
#include "ui/parts/FirstTaps.h"
#include "ui/parts/ToolTip.h"
#include "ui/popups/Popups.h"
#include "ui/popups/StandardPopup.h"
#include "vivarium/IVivariumView.h"

namespace Verantis::Pavilo {

class ShopWindow;

static const Views<ContextMenuBase, ContextMenuButton> knownContextMenuBase;

// --- One button

void ContextMenuButton::Bind(Bindings& bind) {
    bind("Body", body)("Button", button)("Icon", icon)("Progress", progress)("ProgressFill", progressFill);
    bind("Clicked", &ContextMenuButton::Clicked)("ClickedWhileDisabled", &ContextMenuButton::ClickedWhileDisabled);
}

static const char* RingFor(float progress) {
    if (progress >= 0.85F) return "circle_full";
    if (progress > 0.5F) return "circle_full_yellow";
    return progress > 0.1F ? "circle_full_orange" : "circle_full_red";
}

// Runs again for the same button at each refresh, so it sets every part anew, also those that the
// former config had switched off. A negative progress means that there is no ring.
void ContextMenuButton::SetData(const ContextMenuButtonConfig& value) {
    config = value;
    body->SetActive(!config.Hidden);
    icon->SetSpriteName(config.Icon);
    icon->SetAlpha(config.Enabled ? 1 : 0.5F);
    button->SetUsable(config.Enabled);
    progress->SetActive(config.Progress >= 0);
    progressFill->SetSpriteName(RingFor(config.Progress));
    progressFill->FillAmount = std::max(0.0F, config.Progress);
    ToolTip::FindOrCreateToolTip(button->Host()).Text = config.ToolTip;
}

void ContextMenuButton::Beckon() {
    TweenFrom(*body, TweenProperty::Scale, {1.5F, 1.5F, 1}, {.Duration = 0.8F, .Shape = Ease::ElasticOut});
    const Camera& eye = Application::Current().GetInterface().GetCamera();
    // Nobody has touched the button here, so the tip is placed at its middle, converted from the
    // interface's space to the screen's.
    ToolTip::FindOrCreateToolTip(button->Host()).Tell({.Position = eye.WorldToScreen(button->WorldBounds().center)});
}

void ContextMenuButton::Clicked() {
    // The delegate is copied before the call. An action that refreshes the menu gets to SetData,
    // which overwrites config and with it the function that is still running.
    if (config.ClickDelegate) ContextMenuButtonClicked(config.ClickDelegate)(*this);  // It may change the button.
    Done();
}
void ContextMenuButton::ClickedWhileDisabled() {
    // Neither way raises Done, so a tap at a disabled button doesn't by itself close or refresh
    // the menu.
    if (config.ClickWhileDisabledDelegate) return ContextMenuButtonClicked(config.ClickWhileDisabledDelegate)(*this);
    ToolTip::FindOrCreateToolTip(button->Host()).Tell(Input::Current()->Main());
}

void ContextMenuButton::ExplainInPopup(const std::string& picture, const std::string& title) {
    const ToolTip::Parts texts = ToolTip::FindOrCreateToolTip(button->Host()).GetTexts();
    // A tool tip that has only a header still fills the popup: without a given title, the header
    // then serves as both title and text.
    ShowPopup(texts.Body.empty() ? texts.Header : texts.Body, title.empty() ? texts.Header : title, picture);
}

// --- The menu

void ContextMenuBase::Bind(Bindings& bind) {
    bind("Content", content)("Name", nameLabel)("PictureFrame", pictureFrame)("Picture", picture);
    bind("LacksPath", lacksPath)("Smiley", smiley)("Gender", gender)("Buttons", buttons);
    bind("OnNameClicked", &ContextMenuBase::OnNameClicked);
}

void ContextMenuBase::OnCreated() {
    buttons.UpdateDelegate = [this](ContextMenuButton& button, const ContextMenuButtonConfig& config, int) {
        button.SetData(config);
        // The list may hand over the same button at every refresh. Connecting only while Done has
        // no listener keeps one click from reaching ActionDone several times.
        if (button.Done.Empty()) button.Done.Connect(this, [this, &button] { ActionDone(button); });
    };
    const Service<IMessageBus> bus;
    if (!bus) return;  // A preview.
    bus->Subscribe<ShowContextMenuMessage>(this, [this](const ShowContextMenuMessage& message) {
        Show(message.Entity, message.TappedCell);
        constexpr float Opened = 0.4F;
        // The pointing waits until the opening tween of 0.18 seconds is over. The icon is copied
        // because the message is gone by then, and PointAt checks again whether the menu is still
        // open.
        if (!message.Sought.empty()) After(Opened, [this, icon = message.Sought] { PointAt(icon); });
    });
    const auto hide = [this](const auto&) { Hide(); };
    bus->Subscribe<HideContextMenuMessage>(this, hide);
    bus->Subscribe<WindowOpenedMessage>(this, hide);
    bus->Subscribe<PopupOpenedMessage>(this, hide);
    bus->Subscribe<DeInitializeApplicationMessage>(this, hide);
    bus->Subscribe<EntityStateChangedMessage>(this, [this](const EntityStateChangedMessage& message) {
        // The first check keeps a message without an entity from matching a menu whose own entity
        // has expired, as both would be null.
        if (message.Entity && message.Entity == Entity()) Refresh();  // It has just been finished.
    });
    bus->Subscribe<GameTickMessage>(this, [this](const auto&) {
        if (IsOpen()) Refresh();  // Time goes on, and so does the staff.
    });
    bus->Subscribe<EntitiesRemovedMessage>(this, [this](const EntitiesRemovedMessage& message) {
        // Whoever else holds the entity may keep it alive after its removal, so the menu can't
        // wait for its weak reference to expire.
        if (Contains(message.Entities, Entity())) Hide();
    });
    if (const Service<InputManager> input; input) {
        input->OnInputModeChanged.Connect(this, &ContextMenuBase::Hide);
    }
}

bool ContextMenuBase::IsOpen() const { return content->Shown(); }

void ContextMenuBase::Show(const GameEntityPointer& shown, Cell tapped) {
    // Must come before entity is overwritten: it tells the listener of the former object that its
    // menu has closed.
    Hide();
    entity = shown;
    cell = tapped;
    content->SetSortingOrder(IVivariumView::Instance ? AboveWindow : 0);
    // Told before Refresh, so that whatever the listener changes is in the menu from the start.
    if (auto* listener = shown->GetModule<IContextMenuListener>()) listener->OnContextMenu(true);
    Refresh();
    content->SetShown(true);
    content->LayoutNow();
    constexpr double DoubleTap = 0.5;
    constexpr double PauseInRow = 1.2;  // The next tap may be for another sign, which stays where it is.
    const auto* signs = Application::Current().Scene.FindComponent<PinLayer>();
    const bool isInRow = signs && signs->IsInUse();
    // The earliest moment for the camera to glide. Opened at second 10, the menu waits until 10.5,
    // or until 11.2 if a sign was tapped within the last few seconds, since a moving park would
    // spoil the next tap.
    looksThereAt = RealTime() + (isInRow ? PauseInRow : DoubleTap);
    if (isInRow) IgnoreFirstTaps(content->Host());
    Service<IMessageBus>()->Publish(HighlightEntityMessage(this, shown));
    TweenFrom(content->Host(), TweenProperty::Scale, {0.6F, 0.6F, 1}, {.Duration = 0.18F, .Shape = Ease::BackOut});
}

void ContextMenuBase::PointAt(const std::string& icon) {
    if (!IsOpen()) return;
    for (ContextMenuButton* button : buttons.GetComponents()) {
        if (button->Config().Icon == icon) button->Beckon();
    }
}

void ContextMenuBase::Hide() {
    // Many messages end here whether or not the menu is open. Returning early keeps a closed menu
    // from clearing a highlight or telling a listener twice.
    if (!IsOpen()) return;
    // Comes first, so that a Hide set off by the message or the listener below ends at once. The
    // entity is kept: an action that waits for a confirmation still needs it.
    content->SetShown(false);
    Service<IMessageBus>()->Publish(HighlightEntityMessage(this, nullptr));
    const GameEntityPointer shown = Entity();
    if (auto* listener = ModuleOf<IContextMenuListener>(shown)) listener->OnContextMenu(false);
}

std::optional<Vector3> ContextMenuBase::GetWorldPosition() const {
    if (!IsOpen() || entity.expired()) return {};
    // The tapped cell, not the middle of the object: on a large one the menu opens where the
    // finger was.
    return cell.ToVector3();
}

void ContextMenuBase::OnLateFrame() {
    if (!IsOpen()) return;
    if (entity.expired()) return Hide();
    // The base class puts the menu at its object first; StayOnScreen then corrects that place, so
    // the order matters.
    MoveToGameObject::OnLateFrame();
    StayOnScreen();
}

// It follows the park as far as where praise comes up, the menus and the cards, which a tank hides.
void ContextMenuBase::StayOnScreen() {
    constexpr float Praise = 165;
    const float menus = IVivariumView::Instance ? 0 : 270;
    const float cards = IVivariumView::Instance ? 0 : 150;
    const auto& screen = Need(Host().Parent()->Get<Widget>());
    const Vector3 place = Host().LocalPosition();
    // How far the menu's middle may go from the screen's middle. With a screen of 1280 by 800 and
    // a content of 400 by 400 it is 440 and 200; in the park, menus and cards leave x from -170 to
    // 170 and y from -50 to 35.
    const Vector2 room = (screen.Size() - content->Size()) * 0.5F;
    // Not below 0, even on a narrow screen, as std::clamp needs a lower bound that isn't above the
    // upper one.
    const float width = std::max(0.0F, room.x - menus);
    if (std::abs(place.x) > screen.Width() || std::abs(place.y) > screen.Height()) return;  // Its cell is out of sight.
    const Vector3 kept{std::clamp(place.x, -width, width), std::clamp(place.y, cards - room.y, room.y - Praise), 0};
    Host().SetLocalPosition(kept);
    constexpr float StillAroundIt = 60;
    // With the numbers above, an object at x 250 and y 0 gets its menu at x 170. That is 80 away,
    // more than 60, so the ring no longer surrounds it.
    const bool isBeside = (kept - place).Length() > StillAroundIt && !IVivariumView::Instance;
    if (!isBeside || RealTime() < looksThereAt) return;
    // Set before the glide, so that it happens once per opening. Afterwards the player can move
    // the park without the camera pulling back.
    looksThereAt = HUGE_VAL;
    BringObjectIntoRing();
}

// Finds the ground cell under the ring's present place and moves the view by the difference to the
// tapped cell. With the view at (20, 20), the tapped cell (30, 20) and (27, 20) under the ring, it
// glides to (23, 20). It relies on StayOnScreen having set the position just before.
void ContextMenuBase::BringObjectIntoRing() {
    const Camera& eye = Application::Current().GetInterface().GetCamera();
    const Ray sight = Need(Camera::Watching(Layer::Park)).ScreenRay(eye.WorldToScreen(Host().Position()));
    const Cell inRing = Cell::At(sight.OnGround());
    const Cell middle = Service<InputManager>()->WorldView->GetCurrentWorldViewCell();
    Service<IMessageBus>()->Publish(GlideMessage(this, middle + (cell - inRing)));
}

void ContextMenuBase::Refresh() {
    const GameEntityPointer shown = Entity();
    if (!shown) return Hide();
    const CardPointer card = Card();
    // A module made for the menu's name goes before the general data of the object.
    if (const auto* name = shown->GetModule<IContextMenuNameProvider>()) {
        nameLabel->SetText(name->GetName());
    } else if (const auto* provider = shown->GetModule<ParkObjectDataProvider>()) {
        nameLabel->SetText(provider->GetName());
    }
    // Also decides what a tap at the name does: see OnNameClicked.
    lacksPath->SetShown(LacksPath(*shown));
    ShowPicture(card);
    const auto* mood = shown->GetModule<IContextMenuSmileyProvider>();
    smiley->SetShown(mood);
    if (mood) smiley->SetSpriteName(GetSmiley(mood->GetHappiness()));
    ShowGender(card);
    ShowButtons();
}

// Null for an object without a data provider, so callers have to check.
CardPointer ContextMenuBase::Card() const {
    const GameEntityPointer shown = Entity();
    const auto* provider = ModuleOf<ParkObjectDataProvider>(shown);
    return provider ? provider->Card() : nullptr;
}

void ContextMenuBase::ShowPicture(const CardPointer& card) {
    const auto* image = Entity()->GetModule<IContextMenuImageProvider>();
    pictureFrame->SetShown(card || image);
    const std::string female = card ? card->Name + "_female_card" : "";
    const auto* gender = Entity()->GetModule<IContextMenuGenderProvider>();
    // A card named "lion" looks for "lion_female_card". Where no such sprite exists, a female gets
    // the common picture of her card.
    if (gender && gender->GetGender() == AnimalGender::Female && CardUtils::GetImageSpriteByName(female)) {
        picture->SetImageName(female);  // A lioness has no mane.
    } else if (card) {
        picture->SetCard(card);
    } else if (image) {
        picture->SetImageName(image->ImageName());
    }
}

void ContextMenuBase::ShowGender(const CardPointer& card) {
    const auto* provider = Entity()->GetModule<IContextMenuGenderProvider>();
    gender->SetShown(provider && provider->GetGender() != AnimalGender::None);
    if (!provider) return;
    gender->SetSpriteName(GenderIcon(provider->GetGender(), provider->IsBaby()));
    const std::string text = Loca::Get("tt_context_menu_gender_" + EnumName(provider->GetGender()));
    ToolTip::FindOrCreateToolTip(gender->Host()).Text = provider->IsBaby() ? BabyToolTip(text, card) : text;
}

std::string ContextMenuBase::BabyToolTip(const std::string& genderText, const CardPointer& card) const {
    const auto* provider = Entity()->GetModule<KindDataProvider<VOAnimalsTemplate, VOAnimal>>();
    const std::optional<DeltaTime> grown = provider ? provider->Data().AdultTime : std::nullopt;
    // A time that has already passed, or none at all, counts as 0, so the tool tip doesn't show a
    // negative rest.
    const TimeSpan left{grown ? std::max(0.0, grown->Remaining()) : 0};
    return Loca::Get("tt_context_menu_gender_baby", {{"gender", genderText},
                                                     {"animal_name", card ? card->Translation() : ""},
                                                     {"time", DateUtils::TimeSpanString(left.TotalSeconds)},
                                                     {"days", static_cast<int>(left.Days())},
                                                     {"hours", left.Hours()},
                                                     {"minutes", left.Minutes()},
                                                     {"seconds", left.Seconds()}});
}

// --- Buttons

void ContextMenuBase::ShowButtons() {
    const GameEntityPointer shown = Entity();
    const std::vector<IContextMenuButtonProvider*> providers = shown->GetModules<IContextMenuButtonProvider>();
    // Only the first provider decides about the three base buttons; the settings of further ones
    // are not asked for, though their own buttons are added below.
    const std::vector<ContextMenuBaseButtonConfig> settings =
        providers.empty() ? std::vector<ContextMenuBaseButtonConfig>() : providers.front()->GetBaseButtonConfigs();
    std::vector<ContextMenuButtonConfig> configs;
    for (const BaseButton type : {BaseButton::Remove, BaseButton::Move, BaseButton::Flip}) {
        configs.push_back(MakeBaseButton(type, settings));
    }
    for (IContextMenuButtonProvider* provider : providers) {
        for (ContextMenuButtonConfig& config : provider->GetButtonConfig()) configs.push_back(std::move(config));
    }
    if (auto* special = shown->GetModule<IContextMenuSpecialButtonProvider>()) {
        configs.push_back(special->GetSpecialButton());
    }
    // Has to run before the placing, which reads from each button whether its new config hides it.
    buttons.UpdateData(configs);

    // Below the object, in an arc that grows with the number of those that are shown.
    constexpr float Radius = 184;
    constexpr float Distance = 116 / Radius;
    constexpr float Below = -std::numbers::pi_v<float> / 2;
    std::vector<ContextMenuButton*> places = buttons.GetComponents();
    // Hidden buttons take no place, so the others close the gap.
    std::erase_if(places, [](const ContextMenuButton* button) { return button->Config().Hidden; });
    for (size_t index = 0; index < places.size(); ++index) {
        // Steps are counted from the middle of the row: three buttons get -1, 0 and 1, which puts
        // them at about (-108, -149), (0, -184) and (108, -149); two get -0.5 and 0.5. With none
        // the loop doesn't run, so the unsigned subtraction can't wrap.
        const float steps = static_cast<float>(index) - static_cast<float>(places.size() - 1) / 2;
        const float angle = Below + steps * Distance;
        places[index]->Host().SetLocalPosition({std::cos(angle) * Radius, std::sin(angle) * Radius, 0});
    }
}

ContextMenuButtonConfig ContextMenuBase::MakeBaseButton(BaseButton type,
                                                        const std::vector<ContextMenuBaseButtonConfig>& settings) {
    // Icons and actions are both indexed by the enum's value, so their order has to follow that of
    // BaseButtonType.
    static constexpr std::array Icons{ContextMenuIcons::Remove, ContextMenuIcons::Move, ContextMenuIcons::Flip};
    const std::array<ContextMenuButtonClicked, 3> actions{
        [this](auto&) {
            // The entity is looked up at the click, not when the button is made, for it may have
            // gone in between.
            if (const GameEntityPointer shown = Entity()) RemoveFromPark(shown);
        },
        [this](auto&) { Move(false); },
        [this](auto&) { Move(true); },
    };
    const auto index = static_cast<size_t>(type);
    ContextMenuButtonConfig button{.Icon = Icons.at(index), .ClickDelegate = actions.at(index)};
    const auto setting = std::ranges::find(settings, type, &ContextMenuBaseButtonConfig::Type);
    // Without a setting for its type, the button keeps the config's defaults and acts without
    // asking.
    if (setting == settings.end()) return button;
    button.Hidden = setting->Hide;
    button.Enabled = setting->Enabled;
    button.ToolTip = setting->ToolTip.empty() ? "" : Loca::Get(setting->ToolTip);
    button.ClickWhileDisabledDelegate = setting->ClickWhileDisabledDelegate;
    if (setting->ShowConfirm) {
        // Takes the place of the plain action, which now runs only after the player has agreed.
        // Text and action are copied, as the settings don't outlive ShowButtons.
        button.ClickDelegate = [this, text = setting->ConfirmText, action = actions.at(index)](auto& clicked) {
            Confirm(text, action, clicked);
        };
    }
    return button;
}

void ContextMenuBase::Confirm(const std::string& text, const ContextMenuButtonClicked& action,
                              ContextMenuButton& button) {
    // The popup may outlast the button, so it is held by a Ref and checked; if it has gone, the
    // action is dropped.
    const auto confirmed = [action, clicked = Ref<ContextMenuButton>(&button)](auto&) {
        if (clicked) action(*clicked);
    };
    Service<IMessageBus>()->Publish(
        Popup(this, {.Content = text, .Icon = "error", .Closes = true}, {TextButton("alert_button_ok", confirmed)}));
}

void ContextMenuBase::ActionDone(const ContextMenuButton& button) {
    if (!IsOpen()) return;  // The action has closed it.
    button.Config().CloseOnClick ? Hide() : Refresh();
}

void ContextMenuBase::Move(bool flip) {
    const GameEntityPointer shown = Entity();
    if (!shown || shown->CurrentState() == GameEntityState::Placing) return;  // It is in the player's hand already.
    const auto mode = std::make_shared<MoveEntityInputMode>(shown);
    // Hide listens to changes of the input mode, so this closes the menu, and ActionDone then
    // finds nothing left to do. The flip comes after the start and acts on the running mode.
    Service<InputManager>()->StartInputMode(mode);
    if (flip) mode->Flip();
}

// Leads to its card: in the shop, or else among the player's.
void ContextMenuBase::OnNameClicked() {
    if (lacksPath->Shown()) return BeginPath(Entity());
    const CardPointer card = Card();
    // A card that is neither in the shop nor owned by the player has no place to lead to.
    if (!card || (!card->InShop && card->Count() < 1)) return;
    auto action = std::make_shared<ShopWindowAction>();
    action->CardId = card->Id;
    action->IsOpenLibrary = !card->InShop;
    if (card->InShop) {
        // The shop is filtered by Animal for a baby's card, while other cards use their own type.
        action->Filter = CardFilter(card->Type == CardType::Baby ? CardType::Animal : card->Type, card->Category);
    }
    Service<IMessageBus>()->Publish(OpenWindow<ShopWindow>(this, action));
}

}  // namespace Verantis::Pavilo
