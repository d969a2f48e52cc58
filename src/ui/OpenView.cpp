/*
 * Opens a layout by name, going by the class of view registered for that name. A window or popup
 * is asked for by a message on the bus, while a layout with neither is put straight into the
 * interface.
 */
#include "ui/OpenView.h"

#include "engine/app/Application.h"
#include "engine/layout/Layouts.h"
#include "engine/layout/Views.h"
#include "engine/widgets/Interface.h"
#include "ui/popups/AbstractNotification.h"
#include "ui/windows/BaseWindow.h"

namespace Verantis::Core {

void OpenView(IMessageBus& bus, const std::string& nameAndWords, bool fadeIn) {
    // Without a blank, end is npos and substr takes the whole string. "ShopWindow library" gives
    // the name "ShopWindow" and the words "library".
    const size_t end = nameAndWords.find(' ');
    const std::string name = nameAndWords.substr(0, end);
    Application& application = Application::Current();
    Layouts& layouts = application.GetLayouts();
    if (!layouts.Has(name)) {
        const std::vector<std::string> names = layouts.Names();
        throw std::runtime_error("there is no layout " + name + DidYouMean(name, {names.begin(), names.end()}));
    }
    // The view is added to a scratch object first, because only an instance can tell by
    // dynamic_cast whether it is a window or a popup, and supply its action or example data.
    SceneObject& probe = application.Scene.Add("probe", false);
    const ViewClass* known = FindViewClass(name);
    View* view = known ? &known->Add(probe) : nullptr;
    if (auto* window = dynamic_cast<BaseWindow*>(view)) {
        const auto action = end == std::string::npos ? nullptr : window->ActionFor(nameAndWords.substr(end + 1));
        bus.Publish(Navigate(window, TypeId::OfObject(*view), NavigateAction::Show, action, fadeIn));
    } else if (auto* popup = dynamic_cast<NotificationView*>(view)) {
        bus.Publish(ShowPopupMessage(
            popup, {TypeId::OfObject(*view), {{TextButton("alert_button_ok")}}, popup->ExampleData()}));
    } else {
        layouts.Find(name).Instantiate(application.GetInterface());
    }
    // Only after publishing, since the messages name the probe's view as their sender.
    probe.Destroy();
}

}  // namespace Verantis::Core
