/*
 * Keeps a table of commands by their first word and runs what is typed: Draw reads the line, Run
 * splits it and calls the function, and an exception from it becomes a warning in the log and a
 * message in the text field.
 */
#include "ui/tools/TestConsole.h"

#include "core/Logger.h"
#include "core/MessageBus.h"
#include "core/ServiceLocator.h"
#include "engine/data/Text.h"
#include "engine/widgets/DeveloperGui.h"

namespace Verantis::Core {

std::map<std::string, std::function<void(const TestConsole::Words&)>>& TestConsole::Commands() {
    static std::map<std::string, std::function<void(const Words&)>> commands{
        {"subscriptions", [](const Words&) { Logger::Log(Service<IMessageBus>()->GetSubscriptionLog()); }}};
    return commands;
}

void TestConsole::Draw(DeveloperGui& gui) {
    static std::string text;
    gui.TextField(text);
    if (gui.Button("Okay", 60)) text = Run(text) ? "" : "!!! Invalide Arguments !!!";
}

bool TestConsole::Run(const std::string& input) {
    // The whole line becomes lower case, arguments included, so commands never see the capitals
    // typed.
    const Words words = Split(LowerCase(Trim(input)), ' ');
    const auto command = Commands().find(words.front());
    if (command == Commands().end()) return true;
    try {
        command->second(words);
        return true;
    } catch (const std::exception& error) {
        Logger::Log("[Console]" + input + ": " + error.what(), LogLevel::Warning);
        return false;
    }
}

}  // namespace Verantis::Core
