#pragma once

#include <optional>
#include <string>

#include "core/Namespace.h"

namespace Verantis::Core {

// The name and password that this device logs in with. There are none while it uses the account that it began with.
struct StoredLogin {
    std::string Name;
    std::string Password;

    static std::optional<StoredLogin> Read();
    void Write() const;
    static void Delete();

    // The player changes it. Until the back end has answered, nobody knows which of the two counts.
    void Propose() const;
    static std::optional<StoredLogin> ReadProposed();
    static void Withdraw();
    static bool UseProposed();  // In place of the refused one. False: there is none.
};

// How the switch back to the account of this device is labelled: its id, or the player's name.
std::string ReadOriginalAccount();
void WriteOriginalAccount(const std::string& label);

}  // namespace Verantis::Core
