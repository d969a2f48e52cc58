#include "ui/popups/AbstractNotification.h"

#include "engine/app/Application.h"
#include "engine/base/Log.h"
#include "engine/widgets/Button.h"
#include "engine/widgets/Image.h"
#include "engine/widgets/Input.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/PlayAnimation.h"
#include "engine/widgets/TextInput.h"
#include "ui/parts/Fireworks.h"
#include "ui/popups/PopupManager.h"
#include "ui/popups/TapShield.h"

namespace Verantis::Core {

void NotificationView::BindFrame(Bindings& bind) {
    bind("TitleLabel", titleLabel)("TitleBanner", titleBanner)("ButtonContainer", buttonContainer);
    bind.Optional("ButtonPrefab", buttonPrefab).Optional("TitlePlate", titlePlate);
    bind("Close", &NotificationView::Close)("Confirm", &NotificationView::Confirm);
}

void NotificationView::FrameAwake() {
    layoutTitle = titleLabel->Key();
    if (titlePlate) layoutPlate = titlePlate->SpriteName();
    if (auto* animation = Host().Get<PlayAnimation>()) {
        animation->Finished.Connect(this, &NotificationView::OnAnimFinished);
    }
}

void NotificationView::FrameInit() {
    Listen(Application::Current().Updating, [this] {
        const Input& input = Need(Input::Current());
        const auto* field = dynamic_cast<const TextInput*>(input.Focus());
        const bool isForPopup = CoversPark() && !(field && field->TakesReturn());
        if (data && input.PressedNow(Key::Return) && isForPopup) Confirm();
    });
    Listen<CloseCurrentPopupMessage>([this](const CloseCurrentPopupMessage& message) {
        if (!CanBeDismissed()) return;
        const auto* sender = dynamic_cast<const Component*>(message.Sender());
        if (!sender || !sender->Host().IsBelow(&Host())) return OnCloseMessage();
        Close();  // Whoever follows what it shows has read it.
        CloseInstant();
    });
}

void NotificationView::FrameDeInit() {
    ++showing;
    data = nullptr;
    closing = false;
    buttons.clear();
    if (buttonPrefab && buttonContainer) buttonContainer->Host().DestroyChildren();
}

// --- Showing

// The queue hands over the buttons first, then the data.
void NotificationView::AddButtons(const NotificationButtons& added) {
    const bool opens = added && buttonPrefab;
    if (opens) {
        for (const auto& button : *added) AddButton(button);
    }
    auto* animation = Host().Get<PlayAnimation>();
    if (!animation) return;
    animation->Sample(opens ? 0 : 1);
    animation->Play();
}

void NotificationView::SetData(std::shared_ptr<INotificationData> newData) {
    data = newData;
    closing = false;
    const int shown = ++showing;
    ShowTitle(Need(newData.get()).Title);
    if (titlePlate) titlePlate->SetSpriteName(newData->ShowFireworks ? "title_banner_gold" : layoutPlate);
    ShowData(*newData);
    if (shown != showing || newData->ClosesAfter <= 0) return;  // What it tells of may be over: then it has closed.
    CloseAfter(SecondsToStand(*newData));
}

void NotificationView::CloseAfter(float seconds) {
    constexpr float Moment = 0.5;
    After(seconds, [this, shown = showing] {
        if (shown != showing) return;
        if (IsBeingRead()) return CloseAfter(Moment);
        Close();
        constexpr double WayToButton = 1;  // Of whoever was about to press it.
        bus->Publish(ShieldTapsMessage(this, WayToButton, Place()));
    });
}

void NotificationView::ShowTitle(const std::string& title) {
    title.empty() ? titleLabel->SetKey(layoutTitle) : titleLabel->SetText(title);
    titleBanner->SetActive(!titleLabel->Text().empty());
}

void NotificationView::AddButton(const std::shared_ptr<NotificationButton>& button) {
    auto& widget = Need(buttonPrefab.Instantiate(*buttonContainer).GetBelow<Button>(true));
    if (button->Removes || !buttons.empty()) widget.SetSpriteName(button->Removes ? "button_red" : "button_blue");
    button->Register(widget);
    widget.Clicked.Connect(this, [this, button] { Press(button); });
    buttons.push_back(button);
}

void NotificationView::SetButtonsShown(bool shown) {
    for (const auto& button : buttons) button->SetShown(shown);
}

// --- Closing

// Once a popup is about to close its buttons are dead: a second tap must not buy twice.
void NotificationView::Press(const std::shared_ptr<NotificationButton>& button) {
    if (closing || !data) return;
    Need(Input::Current()).IgnoreSecondClick();
    answered = true;
    const bool isShown = StillShownAfter([&] { button->OnClickHandler(*this); });
    answered = false;
    if (isShown) Close();
}

// The green button. What removes something is red and wants a tap, and so do two that are alike on purpose.
void NotificationView::Confirm() {
    const SceneObject& lowerEdge = buttonContainer->Host();
    const SceneObject& place = lowerEdge.Children().empty() ? Host() : lowerEdge;  // Some have theirs in the middle.
    std::vector<Button*> green = place.GetAllBelow<Button>();
    std::erase_if(green, [](const Button* button) {
        const SpritePointer& look = button->GetLooks().Normal;
        return !look || look->Name != "button_green";
    });
    if (green.size() == 1 && green.front()->InReach()) Need(Input::Current()).ClickOn(green.front()->Host());
}

void NotificationView::Close() {
    if (closing || !data || !RunCloseCallback()) return;
    if (auto* animation = Host().Get<PlayAnimation>()) return animation->Play(false);
    Finish();
}

void NotificationView::OnCloseMessage() { data && data->NeedsOnClose ? Close() : Finish(); }

void NotificationView::CloseInstant() {
    if (!data || (!closing && !RunCloseCallback())) return;
    Finish();
}

bool NotificationView::RunCloseCallback() {
    closing = true;
    return !data->OnClose || StillShownAfter([callback = data->OnClose, this] { callback(*this); });
}

// Callbacks belong to features. One that fails must not keep the popup open, and one that restarts the client has
// closed it already; the same view may even show the next popup then.
bool NotificationView::StillShownAfter(const std::function<void()>& callback) {
    const int before = showing;
    try {
        callback();
    } catch (...) {
        LogException(Host().Name());
    }
    return showing == before;
}

void NotificationView::OnAnimFinished() {
    if (!data) return;
    if (closing) {
        Finish();
    } else {
        if (data->ShowFireworks) LaunchFireworks(Host());
        OnShown();
    }
}

void NotificationView::Finish() {
    EndFireworks(Host());
    OnClosed();
    Need(PopupManager::Instance()).CloseCurrentPopup();
}

}  // namespace Verantis::Core
