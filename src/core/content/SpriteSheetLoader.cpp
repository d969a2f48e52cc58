/*
 * Gets sprite sheets by name, either at once from the shipped files or by a task from the content
 * server, and keeps the cut sprites for GetSprites. Configure has to come before LoadAnimalType,
 * because the address of a download begins with baseUrl. Loading counts the downloads under way
 * and does not tell whether they succeeded.
 */
#include "core/content/SpriteSheetLoader.h"

#include "core/Logger.h"
#include "core/ServiceManager.h"
#include "core/content/ContentFile.h"
#include "core/content/SpriteSheet.h"
#include "engine/app/Application.h"
#include "engine/app/Library.h"

namespace Verantis::Core {

static const Offer<SpriteSheetLoader> offerSpriteSheetLoader;

namespace {

std::string ReadBuiltin(const std::string& path) {
    const auto file = Application::Current().GetLibrary().ReadFile(path);
    if (!file) throw std::runtime_error("there is no " + path);
    return *file;
}

// The last of each kind are the sheet and what tells its frames.
std::vector<SpritePointer> CutSheet(const Bundle& bundle) {
    // Both checks come before back() and rbegin(), which need at least one element.
    if (bundle.Textures.empty()) throw std::runtime_error("No Texture found");
    if (bundle.Texts.empty()) throw std::runtime_error("No Metadata found");
    return SpriteSheet::Load(bundle.Texts.rbegin()->second).Cut(bundle.Textures.back());
}

}  // namespace

void SpriteSheetLoader::Configure(const IConfig& config) { baseUrl = config.GetValue("cdn/baseurl"); }

void SpriteSheetLoader::LoadSpritesFromResources(const std::string& typeName) {
    const std::string path = "Spritesheets/" + typeName + "/" + typeName;
    const auto texture = std::make_shared<Texture>(typeName, ReadBuiltin(path + ".png"));
    // The right side is evaluated first: when a file is missing or broken, the exception leaves
    // the sprites of this name as they were.
    sprites[typeName] = SpriteSheet::Load(ReadBuiltin(path + ".txa")).Cut(texture);
}

void SpriteSheetLoader::LoadAnimalType(const std::string& name) {
    // Counted before the task starts, so that Loading() is true as soon as this returns.
    ++underWay;
    Application::Current().Tasks.Start(this, Download(name));
}

// The name is taken by value, since the caller's string may be gone while the task waits.
Task SpriteSheetLoader::Download(std::string name) {
    const bool isPhone = Application::Current().Device.Kind == DeviceKind::Phone;
    // "lion" becomes "lion.data" on a phone and "lion_web.data" elsewhere.
    const ContentFile file{.Url = baseUrl + name + (isPhone ? "" : "_web") + ".data",
                           .Table = DBCache::Table::AssetBundles,
                           .Kind = DBCache::Content::AssetBundle};
    const auto read = [this, name](const std::string& content) {
        sprites[name] = CutSheet(*Bundle::Read(content, name));
    };
    std::string problem;
    co_await FetchContent(file, read, problem, &progress);
    // A failure ends here in the log, and the count goes down all the same. GetSprites then
    // throws, unless an earlier load has left sprites under this name.
    if (!problem.empty()) Logger::Log("[Spritesheet]WWW download:" + problem, LogLevel::Warning);
    --underWay;
}

const std::vector<SpritePointer>& SpriteSheetLoader::GetSprites(const std::string& animalType) const {
    return sprites.at(animalType);
}

}  // namespace Verantis::Core
