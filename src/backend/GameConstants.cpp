/*
 * Loads the table of constants and answers lookups by key. A complete table in the file cache is
 * used without asking the back end; otherwise the answer is processed and, if complete, stored.
 * Process sorts the entries into numbers and texts, which the getters then search.
 */
#include "backend/GameConstants.h"

#include <algorithm>
#include <utility>

#include "core/DBCache.h"
#include "core/Logger.h"
#include "core/ServiceLocator.h"
#include "core/ServiceManager.h"
#include "engine/data/Text.h"

namespace Verantis::Core {

static const Offer<IGameConstants, GameConstants> offerGameConstants;

namespace {

// With or without separators for thousands.
std::optional<double> ParseConstant(const std::string& text) { return ParseNumber(Replace(text, ",", "")); }

// An empty table needs its own check, because all_of holds for no entries.
bool IsComplete(const GetGameConstantsTableResponse& table) {
    return !table.Empty() && std::ranges::all_of(table, [](const auto& entry) { return entry.second.Size() > 0; });
}

}  // namespace

template <class Table>
const auto& GameConstants::Find(const Table& table, const std::string& key) const {
    const auto found = table.find(key);
    if (found != table.end()) return found->second;
    // The stored table may be outdated if a key is missing, so it is dropped before the exception
    // leaves.
    DoubtStored();
    throw std::out_of_range("Game Constant not found " + key);
}

float GameConstants::GetNumber(const std::string& key) const { return Find(numbers, key); }
std::string GameConstants::GetString(const std::string& key) const { return Find(texts, key); }

void GameConstants::DoubtStored() const {
    // The exchange lets only the first doubt clear the cache. The constants in memory stay usable.
    if (std::exchange(areStored, false)) DBCache::Instance().Clear(DBCache::Table::GameConstants);
}

void GameConstants::InitializeSelf() {
    DBCache& cache = DBCache::Instance();
    if (cache.CheckVersion()) {
        const auto tables = cache.Fetch<GetGameConstantsTableResponse>(DBCache::Table::GameConstants);
        areStored = !tables.empty() && IsComplete(tables.front());
        if (areStored) return Process(tables.front());
    }
    Listen(utilService->getGameConstantsTable.OnComplete, [this](const GetGameConstantsTableResponse& table) {
        if (table.Empty()) throw JsonError("the back end has no constants");
        // An incomplete table still serves this run but isn't stored, so the next start asks
        // again.
        areStored = IsComplete(table);
        if (areStored) DBCache::Instance().Insert(DBCache::Table::GameConstants, table);
        Process(table);
    });
    StartedWith(utilService->getGameConstantsTable.OnComplete);  // Its failure ends the game.
    utilService->getGameConstantsTable();
}

void GameConstants::Process(const GetGameConstantsTableResponse& table) {
    numbers.clear();
    texts.clear();
    for (const auto& [key, values] : table) {
        if (values.Size() > 0) {
            Add(key, values[0]);
        } else {
            Logger::Log("[Constants]" + key + " has no value", LogLevel::Warning);
        }
    }
}

void GameConstants::Add(const std::string& key, const Json& value) {
    const bool isText = value.GetType() == Json::Type::Text;
    // The text "1,500" becomes the number 1500, and GetString won't find it. Numbers are kept as
    // float, which is exact for whole numbers only up to 16,777,216.
    const std::optional<double> number = isText ? ParseConstant(value.Text()) : value.Number();
    if (number) {
        numbers[key] = static_cast<float>(*number);
    } else {
        texts[key] = value.Text();
    }
}

}  // namespace Verantis::Core
