/*
 * Turns the command line options into a running application and builds the scene in it. RunClient
 * checks the options against content and disk, constructs the Client, runs it up to the given
 * limits and may then save a picture. The constructor takes one of two ways: a bare layout
 * preview, or the game with Bootstrap, park and interface. In the game, the start-up begins at
 * once or waits for the developer start panel.
 */
#include "client/Client.h"

#include <SDL.h>

#include "client/AdminLogin.h"
#include "client/Bootstrap.h"
#include "core/ServiceLocator.h"
#include "engine/app/Library.h"
#include "engine/data/Files.h"
#include "engine/draw/Renderer.h"
#include "engine/draw/Window.h"
#include "engine/layout/LayoutPreview.h"
#include "engine/layout/Layouts.h"
#include "engine/widgets/Interface.h"
#include "park/view/GameEntityEditorComponent.h"
#include "park/view/ParkScreen.h"
#include "ui/OpenView.h"
#include "ui/hud/LoadingScreenMessages.h"

namespace Verantis::Core {

namespace {

ApplicationOptions ToApplicationOptions(const ClientOptions& options, const std::filesystem::path& content) {
    ApplicationOptions result;
    result.Window = !options.Headless;
    // Without a window and without --size both stay 0 in the options, so the defaults of
    // ApplicationOptions are kept. With a window the 0 is passed on and stands for the usual or
    // the previous size.
    if (options.Width > 0 || result.Window) {
        result.Width = options.Width;
        result.Height = options.Height;
    }
    result.Title = options.Title.empty() ? "Zoo" : "Zoo: " + options.Title;
    result.ContentFolder = content;
    result.DataFolder = options.Data;
    result.Device = Platform::Detect();
    // Replaces the detected kind, so the constructor adds the editor component and skips the start
    // panel even on a desktop.
    if (!options.Editor.empty()) result.Device.Kind = DeviceKind::Editor;
    return result;
}

std::filesystem::path ContentBesideProgram() {
    // SDL hands over ownership of this string, hence SDL_free as deleter. It may be null; the path
    // is then relative to the working directory.
    const std::unique_ptr<char, decltype(&SDL_free)> folder(SDL_GetBasePath(), &SDL_free);
    return std::filesystem::path(folder ? folder.get() : "") / "content/builtin";
}

void WriteScreenshot(Client& client, const std::filesystem::path& file) {
    WriteFile(file, client.Application.GetRenderer().Screenshot().EncodePng());
}

// What can be checked only with the content and the disk at hand.
void CheckValues(const ClientOptions& options, const std::filesystem::path& content) {
    if (!options.Show.empty() && !Layouts(content / "layouts").Has(options.Show)) {
        throw BadOption("--show wants the name of a layout, not \"" + options.Show + "\"");
    }
    if (!options.Editor.empty() && !std::filesystem::is_directory(options.Editor)) {
        throw BadOption("--editor wants the folder of the definitions, not \"" + options.Editor.string() + "\"");
    }
    // A folder that already exists is no error, and missing parents are made as well.
    std::error_code error;
    std::filesystem::create_directories(options.Data, error);
    if (error) throw BadOption("--data wants a folder, not \"" + options.Data.string() + "\": " + error.message());
}

}  // namespace

Client::Client(const ClientOptions& options, const std::filesystem::path& contentFolder, Player player)
    : Application(ToApplicationOptions(options, contentFolder)) {
    if (Window* window = Application.GetRenderer().GetWindow()) {
        if (const auto icon = Application.GetLibrary().FindTexture("icon_large")) window->SetIcon(*icon);
        if (!options.Title.empty()) window->StepAside();
    }
    if (options.Server.empty() && !options.Show.empty()) {  // Without a game.
        Application.GetInterface().Host().Add<LayoutPreview>(contentFolder, options.Show,
                                                             options.Language.empty() ? "English" : options.Language);
        return;
    }
    auto& bootstrap = Application.Scene.Add("Bootstrap").Add<Bootstrap>();
    // Has to be set before InitStartup, which reads it. The false is Live: from the command line,
    // a development server is chosen by its address only.
    bootstrap.Chosen = {options.Server, false, options.Device, options.Language, player == Player::Absent};
    Application.Scene.Add("Park").Add<Pavilo::ParkScreen>();
    Application.GetLayouts().Find("Screen").Instantiate(Application.GetInterface());
    const Platform& device = Application.Device;
    if (device.Kind == DeviceKind::Editor) {
        Application.Scene.Add("Editor").Add<Pavilo::GameEntityEditorComponent>(options.Editor);
    }
    const bool isDebugPhone = device.Kind == DeviceKind::Phone && device.DebugBuild;
    // With --server, in the editor or in a phone's release build nobody is asked, and the start-up
    // begins here. Otherwise AdminLogin::OnClick begins it later.
    if (options.Server.empty() && (isDebugPhone || device.Kind == DeviceKind::Desktop)) {
        Need(Application.GetInterface().Host().GetBelow<AdminLogin>(true)).Host().SetActive(true);
    } else {
        bootstrap.InitStartup();
    }
    // Reached with a layout only if there is a server too, since the preview has returned above.
    if (!options.Show.empty()) ShowWhenStarted(options.Show);
}

void Client::ShowWhenStarted(const std::string& name) {
    IMessageBus& bus = *Service<IMessageBus>();
    // The subscription ends with the first message, so a loading screen that closes later, as
    // after a restart, does not open the view again.
    started = bus.Subscribe<HideLoadingScreenMessage>(&Application, [this, &bus, name](const auto&) {
        started.Dispose();
        OpenView(bus, name);
    });
}

int RunClient(const ClientOptions& options) {
    // Comes before the Client, so that a bad value throws BadOption before a window opens.
    CheckValues(options, ContentBesideProgram());
    Client client(options, ContentBesideProgram(), options.Headless ? Client::Player::Absent : Client::Player::Present);
    client.Application.Run(options.Seconds, options.Frames);
    if (!options.Screenshot.empty()) WriteScreenshot(client, options.Screenshot);
    return 0;
}

}  // namespace Verantis::Core
