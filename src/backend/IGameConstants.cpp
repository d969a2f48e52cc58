/*
 * Gives short access to the constants and compares the player's level with them. The service is
 * looked up anew for each question, and must exist by then.
 */
#include "backend/IGameConstants.h"

#include "backend/ILevel.h"
#include "core/ServiceLocator.h"

namespace Verantis::Core {

namespace {
const IGameConstants& Constants() { return *Service<IGameConstants>(); }
}  // namespace

float Const::GetNumber(const std::string& key) { return Constants().GetNumber(key); }
float Const::GetNumberOr(const std::string& key, float otherwise) {
    return Constants().HasConstant(key) ? GetNumber(key) : otherwise;
}
// The fraction is cut off, not rounded: 4.9 gives 4.
int Const::GetWhole(const std::string& key) { return static_cast<int>(GetNumber(key)); }
int Const::GetWholeOr(const std::string& key, int otherwise) {
    return Constants().HasConstant(key) ? GetWhole(key) : otherwise;
}
std::string Const::GetString(const std::string& key) { return Constants().GetString(key); }
bool Const::Has(const std::string& key) { return Constants().HasConstant(key) || HasString(key); }
bool Const::HasString(const std::string& key) { return Constants().HasStringConstant(key); }

// Without a level provider or the constant the answer is no. A constant of 12 is reached at level
// 12, not at 11.
bool Const::HasReachedLevel(const std::string& key) {
    const Service<IUserLevelProvider> levels;
    if (levels && !Has(key)) Constants().DoubtStored();
    return levels && Has(key) && static_cast<float>(levels->Level().Level) >= GetNumber(key);
}

// Here a missing constant means no requirement, so the answer is yes.
bool Const::HasReachedLevelIfAny(const std::string& key) { return !Has(key) || HasReachedLevel(key); }

}  // namespace Verantis::Core
