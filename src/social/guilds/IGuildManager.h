#pragma once

namespace Verantis::Pavilo {

// What others ask about the player's guild.
class IGuildManager {
public:
    virtual ~IGuildManager() = default;
    virtual int GetLevel() const = 0;
    virtual int GetCardAmount(int cardId) const = 0;  // In its store.
};

}  // namespace Verantis::Pavilo
