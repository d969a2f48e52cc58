#pragma once

#include <optional>
#include <string>
#include <vector>

#include "core/Namespace.h"

namespace Verantis::Core {

// The name and password that this device logs in with. There are none while it uses the account that it began with.
struct StoredLogin {
    std::string Name;
    std::string Password;

    bool operator==(const StoredLogin&) const = default;

    static std::optional<StoredLogin> Read();
    void Write() const;  // The only one from now on.
    static void Delete();

    // The player changes it. When the answer gets lost, nobody knows which of them counts: the next login tries all.
    void Propose() const;
    void Prefer() const;
    static void Withdraw(const std::string& name);  // It is somebody else's.
    static std::vector<StoredLogin> ReadAll();      // The likeliest first.
};

// The next login begins a new account, unless the device still has one of its own.
void ForgetDeletedAccount(int userId);

// How the switch back to the account of this device is labelled: its id, or the player's name.
std::string ReadOriginalAccount();
void WriteOriginalAccount(const std::string& label);

}  // namespace Verantis::Core
