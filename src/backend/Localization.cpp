#include "backend/Localization.h"

#include <algorithm>

#include "backend/IUserManager.h"
#include "backend/UtilService.h"
#include "core/DBCache.h"
#include "core/Logger.h"
#include "core/ServiceLocator.h"
#include "core/ServiceManager.h"
#include "engine/app/Application.h"
#include "engine/data/Settings.h"
#include "engine/data/Text.h"
#include "engine/widgets/Services.h"

namespace Verantis::Core {

static const Offer<ILocalization, Localization> offerLocalization;

namespace {

constexpr int LocaChunkSize = 1000;
constexpr size_t ManyMissing = 10;
constexpr const char* LanguageKey = "devicelanguage";  // Of the texts in the file cache.
constexpr const char* CountKey = "empty_count";        // Stands among the texts and is none.

std::string CacheIdentifier(int offset) { return std::to_string(LocaChunkSize) + "_" + std::to_string(offset); }

// Keys are looked up very often, nearly always as they stand in the table.
bool IsPlainKey(const std::string& key) {
    return std::ranges::all_of(
        key, [](unsigned char letter) { return letter > ' ' && letter < 0x80 && (letter < 'A' || letter > 'Z'); });
}

}  // namespace

// What may have to be said before the texts are there: the back end is closed, or the player leaves at once.
Localization::Localization(UtilService* utilService, IMessageBus* bus)
    : InitializableService(bus),
      utilService(utilService),
      locaTable{{"popup_maintenance_title", "Closed for a moment"},
                {"popup_maintenance_retry", "Try again"},
                {"title_quit_confirm", "Closing time?"},
                {"text_quit_confirm", "Do you want to leave your zoo?"},
                {"alert_button_ok", "OK"},
                {"alert_button_yes", "Yes"},
                {"alert_button_no", "No"}} {
    Services().Localize = [](const std::string& key) { return Loca::Get(key); };
    utilService->getLocalization.OnComplete.Connect(this, [this](const GetLocalizationResponse& text) {
        locaTable[text.Hash] = text.Value;
        Logger::Log("[Loca]Loca-key received from server: " + text.Hash + ", " + text.Value);
    });
}

// --- Texts by key

// Much that is shown is no key at all, such as numbers and names.
static bool LooksLikeKey(const std::string& text) {
    constexpr std::string_view Allowed = "abcdefghijklmnopqrstuvwxyz0123456789_";
    return text.find('_') != std::string::npos && text.find_first_not_of(Allowed) == std::string::npos;
}

// Each is told once. Some may be names. Where many are missing, a part of the texts got lost on its way: the next start
// asks for all of them, whatever is stored.
void Localization::NoteMissing(const std::string& key) const {
    if (!isCurrent || !LooksLikeKey(key) || !missing.insert(key).second) return;
    Logger::Log("[Loca]Nobody has written the text " + key);
    if (missing.size() == ManyMissing) DBCache::Instance().Clear(DBCache::Table::LocaParts);
}

const std::string* Localization::Find(const std::string& key) const {
    const auto found = locaTable.find(key);
    return found == locaTable.end() ? nullptr : &found->second;
}

const std::string& Localization::GetString(const std::string& key) const {
    if (const std::string* text = IsPlainKey(key) ? Find(key) : nullptr) return *text;
    const std::string& trimmed = KeyAsText(key);
    const std::string* text = Find(LowerCase(trimmed));
    if (!text) text = Find(trimmed);
    if (text && !trimmed.empty()) return *text;
    NoteMissing(trimmed);
    return trimmed;
}

std::string Localization::GetString(const std::string& key, const TextTokens& tokens) const {
    return ReplaceTokens(GetString(key), tokens);
}

bool Localization::HasKey(const std::string& key) const { return Find(LowerCase(Trim(key))) != nullptr; }

void Localization::GetStringLazyInit(const Object* owner, std::function<void(const std::string&)> show,
                                     const std::string& key, const TextTokens& tokens) {
    if (isCurrent) return show(GetString(key, tokens));
    translationStack.push_back({Reference(owner), std::move(show), key, tokens});
}

// The start-up loads the texts; there is only their end to wait for.
void Localization::InitializeSelf() {
    if (!isCurrent) StartedWith(Services().LanguageChanged);
}

void Localization::DeInitializeSelf() {
    ++generation;
    isCurrent = false;
}

// --- Loading them

void Localization::LoadLoca(const std::string& language) {
    deviceLanguage = Loca::LanguageFor(language);
    ++generation;
    isCurrent = false;
    cacheWritten.Disconnect();
    if (LoadFromCache()) return FinishLoading();
    incoming.clear();
    nextChunk = 0;
    RequestPart();
}

// Only a complete table counts: parts that follow each other up to one that is not full.
bool Localization::LoadFromCache() {
    DBCache& cache = DBCache::Instance();
    if (Settings& settings = Application::Current().GetSettings(); settings.Text(LanguageKey) != deviceLanguage) {
        settings.Remove(LanguageKey);  // What takes their place may not get as far as to be noted.
        settings.TrySave();
        cache.Clear(DBCache::Table::LocaParts);
    }
    if (!cache.CheckVersion()) return false;
    incoming.clear();
    for (int offset = 0, size = LocaChunkSize; size >= LocaChunkSize; offset += size) {
        const auto parts =
            cache.Fetch<GetLocalizationTableResponse>(DBCache::Table::LocaParts, CacheIdentifier(offset));
        if (parts.empty()) return false;
        size = AddTexts(parts.front());
    }
    return !incoming.empty();
}

void Localization::RequestPart() {
    const auto receive = [this, load = generation](const GetLocalizationTableResponse& response) {
        if (load == generation) ReceivePart(response);
    };
    utilService->getLocalizationPart.Call(this, receive, {}, LocaChunkSize, nextChunk, nullptr, deviceLanguage);
}

void Localization::ReceivePart(const GetLocalizationTableResponse& response) {
    const int size = AddTexts(response);
    if (incoming.empty()) throw JsonError("the back end has no texts in " + deviceLanguage);
    DBCache::Instance().Insert(DBCache::Table::LocaParts, response, CacheIdentifier(nextChunk));
    nextChunk += size;
    if (size >= LocaChunkSize) return RequestPart();
    RememberLanguage();
    FinishLoading();
}

// A broken text counts too: the part is as full with it.
int Localization::AddTexts(const GetLocalizationTableResponse& part) {
    int size = 0;
    for (const auto& [key, text] : part.Loca) {
        if (key == CountKey) continue;
        ++size;
        if (text.IsList() || text.IsObject()) {
            Logger::Log("[Localization]" + key + " is no text", LogLevel::Warning);
        } else {
            incoming[key] = text.Text();
        }
    }
    return size;
}

// The parts on the disk don't tell their language, so it is noted only once all of them lie there.
void Localization::RememberLanguage() {
    cacheWritten = DBCache::Instance().CacheWritten.Connect(this, [this](bool complete) {
        if (!complete) return;
        cacheWritten.Disconnect();
        Settings& settings = Application::Current().GetSettings();
        settings.SetText(LanguageKey, deviceLanguage);
        settings.TrySave();
    });
}

void Localization::FinishLoading() {
    locaTable = std::exchange(incoming, {});
    missing.clear();
    isLoaded = true;
    isCurrent = true;
    Services().LanguageChanged();
    for (const TranslationReference& waiting : std::exchange(translationStack, {})) {
        if (waiting.owner.Alive()) waiting.show(GetString(waiting.key, waiting.tokens));
    }
    if (const Service<IUserManager> users; users) {
        users->ValidateVersion(Application::Current().Device.Version);
    }
}

}  // namespace Verantis::Core
