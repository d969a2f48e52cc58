#pragma once

#include <string>
#include <unordered_map>

#include "backend/IGameConstants.h"
#include "backend/UtilService.h"
#include "core/Initializer.h"

namespace Verantis::Core {

// Reads the constants once after each login, from the file cache or the back end.
class GameConstants : public InitializableService, public IGameConstants {
public:
    GameConstants(UtilService* utilService, IMessageBus* bus) : InitializableService(bus), utilService(utilService) {}

    InitPriority Priority() const override { return InitPriority::PreInit; }

    float GetNumber(const std::string& key) const override;
    std::string GetString(const std::string& key) const override;
    bool HasConstant(const std::string& key) const override { return numbers.contains(key); }
    bool HasStringConstant(const std::string& key) const override { return texts.contains(key); }
    void DoubtStored() const override;

private:
    void InitializeSelf() override;
    void DeInitializeSelf() override {
        numbers.clear();
        texts.clear();
        areStored = false;
    }
    template <class Table>
    const auto& Find(const Table& table, const std::string& key) const;
    void Process(const GetGameConstantsTableResponse& table);
    void Add(const std::string& key, const Json& value);

    UtilService* utilService;
    mutable bool areStored = false;  // On the disk. Before they are known, all are missing.
    // A constant stands in one of the two: texts that read as a number count as numbers.
    std::unordered_map<std::string, float> numbers;
    std::unordered_map<std::string, std::string> texts;
};

}  // namespace Verantis::Core
