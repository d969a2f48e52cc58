/*
 * Turns each reminder into a task that waits out its delay, logs it and then asks the desktop's
 * notification service over D-Bus to show it. The connection is opened by the first reminder that
 * falls due and shared by later ones, until an error drops it. The ids that the service answers
 * with are collected, so that RemoveAll can close what is on screen as well as stop what still
 * waits.
 */
#include "engine/device/DesktopReminders.h"

#include <SDL.h>
#include <systemd/sd-bus.h>

#include "engine/app/Application.h"
#include "engine/app/Library.h"
#include "engine/base/Log.h"

namespace Engine {

namespace {

// D-Bus wants a destination and an interface; this service uses one name for both.
constexpr const char* Service = "org.freedesktop.Notifications";
constexpr const char* Place = "/org/freedesktop/Notifications";

struct Answer {
    bool Arrived = false;
    uint32_t Id = 0;  // Of the notification; 0: it is not shown.

    // An error, a timeout included, also counts as an answer: it ends the waiting and leaves Id at
    // 0.
    static int Receive(sd_bus_message* message, void* receiver, sd_bus_error* /*error*/) {
        auto& answer = *static_cast<Answer*>(receiver);
        answer.Arrived = true;
        if (!sd_bus_message_is_method_error(message, nullptr)) sd_bus_message_read(message, "u", &answer.Id);
        return 0;
    }
};

// Width, height, bytes in a row, whether it is transparent, bits of a colour, colours, pixels.
void AddPicture(sd_bus_message* message, const Picture& picture) {
    // Needs the "a{sv}" array of the message to be open. Entry, variant and structure nest in this
    // order, hence three closings.
    sd_bus_message_open_container(message, 'e', "sv");
    sd_bus_message_append(message, "s", "image-data");
    sd_bus_message_open_container(message, 'v', "(iiibiiay)");
    sd_bus_message_open_container(message, 'r', "iiibiiay");
    sd_bus_message_append(message, "iiibii", picture.Width, picture.Height, picture.Width * 4, 1, 8, 4);
    sd_bus_message_append_array(message, 'y', picture.Pixels.data(), picture.Pixels.size());
    for (int opened = 0; opened < 3; ++opened) sd_bus_message_close_container(message);
}

}  // namespace

void DesktopReminders::Add(const Reminder& reminder) {
    Application::Current().Tasks.Start(this, Show(reminder), "DesktopReminders");
}

void DesktopReminders::RemoveAll() {
    // The waiting tasks go first, so that none can show something after the list was emptied.
    Application::Current().Tasks.StopAll(this);
    for (const uint32_t id : std::exchange(shown, {})) {
        sd_bus_call_method_async(bus.get(), nullptr, Service, Place, Service, "CloseNotification", nullptr, nullptr,
                                 "u", id);
    }
}

bool DesktopReminders::Connect() {
    if (bus) return true;
    sd_bus* opened = nullptr;
    // A failure isn't remembered: the next reminder tries again.
    if (SDL_WasInit(SDL_INIT_VIDEO) == 0 || sd_bus_open_user(&opened) < 0) return false;
    bus = {opened, sd_bus_close_unref};
    return true;
}

// A part that can't be added makes the message as a whole invalid: it is refused when it is sent.
std::shared_ptr<sd_bus_message> DesktopReminders::Describe(const Reminder& reminder) const {
    sd_bus_message* created = nullptr;
    sd_bus_message_new_method_call(bus.get(), &created, Service, Place, Service, "Notify");
    std::shared_ptr<sd_bus_message> message(created, sd_bus_message_unref);
    const uint32_t replaces = 0, buttons = 0;
    sd_bus_message_append(created, "susssas", "Zoo", replaces, "", reminder.Title.c_str(), reminder.Text.c_str(),
                          buttons);
    // The array must be there even when no icon is found, or the message wouldn't fit its
    // signature.
    sd_bus_message_open_container(created, 'a', "{sv}");
    if (const auto icon = Application::Current().GetLibrary().FindTexture(reminder.LargeIcon)) {
        AddPicture(created, icon->Pixels());
    }
    sd_bus_message_close_container(created);
    const int32_t usualTime = -1;
    sd_bus_message_append(created, "i", usualTime);
    return message;
}

// Takes the reminder by value, since the task outlives the reference that Add was given.
Task DesktopReminders::Show(Reminder reminder) {
    co_await RealSeconds(reminder.Delay);
    Log("[Reminder] " + reminder.Title + ": " + reminder.Text);
    if (!Connect()) co_return;

    Answer answer;
    sd_bus_slot* call = nullptr;
    const int problem = sd_bus_call_async(bus.get(), &call, Describe(reminder).get(), &Answer::Receive, &answer, 0);
    // Declared after answer and so released before it: a task stopped midway cancels the call, and
    // Receive can't write into an Answer that is gone.
    const std::shared_ptr<sd_bus_slot> untilAnswered(call, sd_bus_slot_unref);
    int state = problem;
    co_await Until([&] {
        while (state >= 0 && !answer.Arrived && (state = sd_bus_process(bus.get(), nullptr)) > 0) continue;
        return state < 0 || answer.Arrived;
    });
    if (answer.Id != 0) shown.push_back(answer.Id);
    if (state < 0) bus.reset();  // The next one connects anew.
}

}  // namespace Engine
