#pragma once

#include <string>

#include "core/Namespace.h"

namespace Verantis::Core {

// The tuning values of the back end. Asking for a constant that does not exist is a mistake and throws.
class IGameConstants {
public:
    virtual ~IGameConstants() = default;
    virtual float GetNumber(const std::string& key) const = 0;
    virtual std::string GetString(const std::string& key) const = 0;
    virtual bool HasConstant(const std::string& key) const = 0;
    virtual bool HasStringConstant(const std::string& key) const = 0;
    // One is missing that should be there: the next start asks the back end for all of them, whatever is stored.
    virtual void DoubtStored() const = 0;
};

// The same for code without constructor parameters: Const::GetNumber("guild_min_level").
class Const {
public:
    static float GetNumber(const std::string& key);
    static float GetNumberOr(const std::string& key, float otherwise);
    static int GetWhole(const std::string& key);  // Without its fraction.
    static int GetWholeOr(const std::string& key, int otherwise);
    static std::string GetString(const std::string& key);
    static bool Has(const std::string& key);  // As a number or a text.
    static bool HasString(const std::string& key);
    // For what begins at a level that a constant names. While there is no such constant, nobody has reached it.
    static bool HasReachedLevel(const std::string& key);
    static bool HasReachedLevelIfAny(const std::string& key);  // Without the constant, everybody has.
};

}  // namespace Verantis::Core
