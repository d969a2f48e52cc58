/*
 * Checks that desktop reminders appear when due and can be withdrawn, by playing the notification
 * service itself. Desktop opens a socket, points the session bus address at it and answers the
 * calls that arrive, noting each in Heard. The test steps application and desktop in turn on one
 * thread, so neither side may block while it waits for the other.
 */
#include "engine/device/DesktopReminders.h"

#include <SDL.h>
#include <gmock/gmock.h>
#include <sys/socket.h>
#include <sys/un.h>
#include <systemd/sd-bus.h>
#include <unistd.h>

#include "engine/app/Application.h"
#include "engine/base/Log.h"
#include "tests/Folders.h"
#include "tests/TemporaryFolder.h"

namespace Engine {
namespace {

// The end of the session's message bus where notifications are shown.
class Desktop {
public:
    // Must run before the reminders connect, since the environment variable is what leads them to
    // this socket.
    explicit Desktop(const std::filesystem::path& address) {
        sockaddr_un place{AF_UNIX, {}};
        // sun_path has a fixed size; one byte stays free for the closing zero, which the
        // initializer has already set.
        address.string().copy(place.sun_path, sizeof(place.sun_path) - 1);
        listener = socket(AF_UNIX, SOCK_STREAM | SOCK_NONBLOCK, 0);
        if (bind(listener, reinterpret_cast<sockaddr*>(&place), sizeof(place)) != 0 || listen(listener, 1) != 0) {
            throw std::runtime_error("no socket");
        }
        setenv("DBUS_SESSION_BUS_ADDRESS", ("unix:path=" + address.string()).c_str(), 1);
    }
    ~Desktop() {
        sd_bus_close_unref(bus);
        close(listener);
        unsetenv("DBUS_SESSION_BUS_ADDRESS");
    }
    // A copy would close the same socket and bus twice, and the bus keeps a pointer to this
    // object.
    Desktop(const Desktop&) = delete;

    void Step() {
        if (!bus) Accept();
        while (bus && sd_bus_process(bus, nullptr) > 0) continue;
    }
    std::vector<std::string> Heard;

private:
    void Accept() {
        const int client = accept4(listener, nullptr, nullptr, SOCK_NONBLOCK);
        // Nobody has connected yet; the next Step tries again.
        if (client < 0) return;
        sd_bus_new(&bus);
        // From here the bus owns the descriptor, so the destructor closes only the bus and the
        // listener.
        sd_bus_set_fd(bus, client, client);
        // Takes the server's part in the handshake, as the other end expects a bus and not a
        // second client.
        sd_bus_set_server(bus, 1, sd_id128_t{.bytes = {1}});
        // Added before the start, so that the very first call is answered too.
        sd_bus_add_filter(bus, nullptr, Answer, this);
        sd_bus_start(bus);
    }
    static int Answer(sd_bus_message* message, void* self, sd_bus_error* /*error*/) {
        auto& heard = static_cast<Desktop*>(self)->Heard;
        // A client opens with this call and needs the unique name in the reply before it can go
        // on.
        if (sd_bus_message_is_method_call(message, nullptr, "Hello")) {
            return sd_bus_reply_method_return(message, "s", ":1.1");
        }
        uint32_t id = 0;
        if (sd_bus_message_is_method_call(message, nullptr, "CloseNotification")) {
            sd_bus_message_read(message, "u", &id);
            heard.push_back("close " + std::to_string(id));
            return sd_bus_reply_method_return(message, "");
        }
        // Whatever is neither of the two calls above is taken for a notification, and the
        // signature verifies that.
        EXPECT_STREQ(sd_bus_message_get_signature(message, 1), "susssasa{sv}i");
        const char *app = nullptr, *icon = nullptr, *title = nullptr, *text = nullptr;
        // Reads only the first five arguments; actions, hints and timeout are left alone.
        sd_bus_message_read(message, "susss", &app, &id, &icon, &title, &text);
        heard.push_back(std::string(title) + ": " + text);
        // The id given to the notification, which must come back when it is closed, as "close 7".
        return sd_bus_reply_method_return(message, "u", 7);
    }

    int listener;
    sd_bus* bus = nullptr;
};

TEST(DesktopReminders, AreShownInTheirTimeAndTakenAway) {
    SetLogSilent(true);
    const TemporaryFolder folder;
    Application application({.ContentFolder = ContentFolder("builtin"), .DataFolder = folder.Path});
    SDL_InitSubSystem(SDL_INIT_VIDEO);
    Desktop desktop(folder.Path / "bus");
    DesktopReminders reminders;
    // Each frame is 0.1 seconds. The application goes first, so what it sends can be handled in
    // the same frame.
    const auto wait = [&](int frames) {
        for (int frame = 0; frame < frames; ++frame) {
            application.Step(0.1);
            desktop.Step();
        }
    };
    reminders.Add({.Title = "Ready", .Text = "Come in", .Delay = 5, .LargeIcon = "icon_large"});
    reminders.Add({.Title = "Later", .Text = "Too late", .Delay = 10});
    // 4 seconds, before the first delay of 5. The next wait leads to 7, when only "Ready" is due.
    wait(40);
    EXPECT_THAT(desktop.Heard, testing::IsEmpty());
    wait(30);
    EXPECT_THAT(desktop.Heard, testing::ElementsAre("Ready: Come in"));
    reminders.RemoveAll();
    // Leads to 12 seconds, past the 10 of "Later", which must not appear after RemoveAll, while
    // the one already shown is closed.
    wait(50);
    EXPECT_THAT(desktop.Heard, testing::ElementsAre("Ready: Come in", "close 7"));
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
    SetLogSilent(false);
}

}  // namespace
}  // namespace Engine
