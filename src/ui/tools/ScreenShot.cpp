/*
 * Saves the rendered picture as a PNG when the trigger key goes down, provided that debug access
 * is on.
 */
#include "ui/tools/ScreenShot.h"

#include "core/Launch.h"
#include "core/Logger.h"
#include "engine/app/Application.h"
#include "engine/data/Files.h"
#include "engine/draw/Renderer.h"

namespace Verantis::Core {

void ScreenShot::OnCreated() { Path = Application::Current().DataFolder / "screenshots"; }

void ScreenShot::OnFrame(float) {
    if (!Launch::DebugAccess || !Application::Current().GetInput().PressedNow(Trigger)) return;
    std::filesystem::path file;
    do {
        // The counter starts at 0 for each instance and passes over numbers already taken: after 0
        // and 1 comes 2.
        file = Path / ("Screenshot_" + std::to_string(counter++) + ".png");
    } while (std::filesystem::exists(file));
    Logger::Log("Saving " + file.filename().string());
    WriteFile(file, Application::Current().GetRenderer().Screenshot().EncodePng());
}

}  // namespace Verantis::Core
