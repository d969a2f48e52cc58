#pragma once

#include <functional>
#include <set>
#include <string>
#include <unordered_map>
#include <vector>

#include "core/ILocalization.h"
#include "core/Initializer.h"

namespace Verantis::Core {

struct GetLocalizationTableResponse;
class UtilService;

// Loads the texts part by part, from the file cache or the back end. One load runs at a time: a new one takes the place
// of the one before, whose late answers are dropped. The texts of before serve until the new ones are complete.
class Localization : public InitializableService, public ILocalization {
public:
    Localization(UtilService* utilService, IMessageBus* bus);

    InitPriority Priority() const override { return InitPriority::PreInit; }

    const std::string& GetString(const std::string& key) const override;
    std::string GetString(const std::string& key, const TextTokens& tokens) const override;
    void GetStringLazyInit(const Object* owner, std::function<void(const std::string&)> show, const std::string& key,
                           const TextTokens& tokens) override;
    bool HasKey(const std::string& key) const override;
    bool LocaIsLoaded() const override { return isLoaded; }
    // A version check follows every load that ends.
    void LoadLoca(const std::string& language) override;
    const std::string& Language() const override { return deviceLanguage; }

private:
    using Table = std::unordered_map<std::string, std::string>;
    struct TranslationReference {
        Reference owner;
        std::function<void(const std::string&)> show;
        std::string key;
        TextTokens tokens;
    };

    void InitializeSelf() override;
    void DeInitializeSelf() override;

    bool LoadFromCache();
    void RequestPart();
    void ReceivePart(const GetLocalizationTableResponse& response);
    int AddTexts(const GetLocalizationTableResponse& part);  // Gives their number.
    void FinishLoading();
    void RememberLanguage();
    const std::string* Find(const std::string& key) const;
    void NoteMissing(const std::string& key) const;

    UtilService* utilService;
    Table locaTable;
    bool isCurrent = false;  // No load runs or is about to.
    bool isLoaded = false;
    mutable std::set<std::string> missing;  // Keys that were asked for in vain.
    Table incoming;                         // Of the load that runs.
    int nextChunk = 0;                      // How many texts it has received, which is where the next part begins.
    int generation = 0;                     // Of the load.
    std::string deviceLanguage;
    Connection cacheWritten;  // While texts of this language wait to be written to the file cache.
    std::vector<TranslationReference> translationStack;
};

}  // namespace Verantis::Core
