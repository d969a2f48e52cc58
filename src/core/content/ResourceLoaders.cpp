/*
 * Fetches the data of resources, from the built-in content or from the content server, and hands
 * it to the type handler of each definition. Built-in resources are finished inside the call.
 * Downloads wait in a queue and run through FetchContent, with the handler as part of the reader,
 * so a file that the handler refuses counts as a failed download. The state of the definition
 * guides both ways: only an Unloaded one is started, and a failed download returns to Unloaded so
 * that AskAgain can start it once more.
 */
#include "core/content/ResourceLoaders.h"

#include "core/Logger.h"
#include "core/ServiceLocator.h"
#include "core/ServiceManager.h"
#include "core/TerminateGameMessage.h"
#include "core/content/ContentFile.h"
#include "core/content/IErrorLogger.h"
#include "core/content/ResourceManager.h"
#include "engine/app/Application.h"
#include "engine/app/Library.h"
#include "engine/base/Log.h"
#include "engine/device/Audio.h"
#include "engine/device/Http.h"
#include "engine/layout/Layouts.h"

namespace Verantis::Core {

static const Offer<WWWResourceLoader> offerWWWResourceLoader;

namespace {

constexpr int LongestPause = 60;

Library& BuiltinContent() { return Application::Current().GetLibrary(); }

// A null pointer becomes empty data. Stored as it is, it would still count as a texture or sound,
// and As would hand it to the handler.
template <class T>
ResourceData DataOf(T found) {
    return found ? ResourceData(std::move(found)) : ResourceData();
}

// The first folder tells what lies there. Pictures, sounds and layouts are named without their ending.
ResourceData FindBuiltin(const std::string& path) {
    // "textures/ui/button" gives the folder "textures" and the name "ui/button". Without a slash
    // the whole path is the folder and the name is empty.
    const size_t slash = path.find('/');
    const std::string folder = path.substr(0, slash);
    const std::string name = slash == std::string::npos ? "" : path.substr(slash + 1);
    if (folder == "textures") return DataOf(BuiltinContent().FindTexture(name));
    if (folder == "sounds") return DataOf(BuiltinContent().FindSound(name));
    if (folder == "sprites") return DataOf(BuiltinContent().FindSprite(name));
    if (folder == "layouts") return DataOf(Application::Current().GetLayouts().Find(name));
    // Any other folder holds plain files, which are read by their full path.
    const auto text = BuiltinContent().ReadFile(path);
    return text ? ResourceData(*text) : ResourceData();
}

AssetBundlePointer OpenBundle(const std::string& file, const std::string& name) {
    const auto bundle = Bundle::Read(file, name);
    bundle->Name = name;
    return bundle;
}

ResourceData FindBuiltin(const ResourceDefinition& definition) {
    if (!definition.isAssetBundle) return FindBuiltin(definition.location);
    // A location "/farm" becomes "Bundles_and/farm_and".
    const auto file = BuiltinContent().ReadFile("Bundles_and" + definition.location + "_and");
    return file ? ResourceData(OpenBundle(*file, definition.name)) : ResourceData();
}

void AddAll(const std::string& path, std::vector<ResourceData>& all) {
    if (path.ends_with(".zip")) {
        const auto sheet = OpenBundle(BuiltinContent().ReadFile(path).value_or(""), path);
        // The sprites of an archive join the list one by one, next to those of single files.
        all.insert(all.end(), sheet->Sprites.begin(), sheet->Sprites.end());
    } else {
        all.push_back(FindBuiltin(path.substr(0, path.rfind('.'))));
    }
}

// The data as their handlers expect them.
ResourceData ReadDownload(const ResourceDefinition& definition, const std::string& file) {
    if (definition.isAssetBundle) return OpenBundle(file, definition.name);
    // Only bundles and sounds are decoded here; every other type gets the raw bytes.
    if (definition.type != "sound") return FileBytes{file};
    return Application::Current().GetAudio().Decode(definition.name, std::as_bytes(std::span(file)));
}

template <class Find>
void LoadAtOnce(ResourceDefinition& definition, Find&& find) {
    if (definition.state != ResourceState::Unloaded) return;
    // Set before the handler runs, so a request for the same resource from inside it returns at
    // once.
    definition.state = ResourceState::Loading;
    try {
        definition.typeHandler(definition, find());
    } catch (const std::exception& error) {
        Logger::Log("[Resource]" + definition.name + ": " + error.what(), LogLevel::Warning);
    }
    // Also after an error: built-in content would not change on a second try, and a preload that
    // stayed unfinished would hold up IsPreloadDone.
    definition.state = ResourceState::Loaded;
}

}  // namespace

void LoadBuiltinResource(const ResourceDefinitionPointer& definition) {
    LoadAtOnce(*definition, [&] { return FindBuiltin(*definition); });
}

void LoadBuiltinFolder(const ResourceDefinitionPointer& definition) {
    LoadAtOnce(*definition, [&] {
        std::vector<ResourceData> all;
        for (const std::string& path : BuiltinContent().Files(definition->location)) AddAll(path, all);
        return ResourceData(std::move(all));
    });
}

void WWWResourceLoader::Configure(const IConfig& config) {
    baseUrl = config.GetValue("cdn/baseurl");
    Logger::Log("[CDN:g]Baseurl set to " + baseUrl);
}

std::string WWWResourceLoader::BuildUrl(const ResourceDefinition& definition) const {
    // A bundle at "a/b" is fetched as "a/b_and.data". The slash after the base address is added
    // only if it lacks one.
    const std::string path = definition.location + (definition.isAssetBundle ? "_and.data" : "");
    return baseUrl + (baseUrl.ends_with('/') ? "" : "/") + path;
}

void WWWResourceLoader::LoadResource(const ResourceDefinitionPointer& definition, int attempts) {
    if (definition->state != ResourceState::Unloaded) return;
    // Already Loading while it waits in the queue, so further requests do not add it twice.
    definition->state = ResourceState::Loading;
    queue.Add([this, definition, attempts] { return Load(definition, attempts); });
}

// Takes the pointer by value: the definition must outlive the download even if the manifest
// declares the name anew meanwhile.
Task WWWResourceLoader::Load(ResourceDefinitionPointer definition, int attempts) {
    Logger::Log("[Resource] Load " + definition->name + " from " + definition->location);
    ContentFile file{.Url = BuildUrl(*definition), .Cached = definition->type != "sound", .Attempts = attempts};
    if (definition->isAssetBundle) {
        file.Table = DBCache::Table::AssetBundles;
        file.Kind = DBCache::Content::AssetBundle;
    }
    const auto read = [definition](const std::string& content) {
        definition->typeHandler(*definition, ReadDownload(*definition, content));
    };
    std::string problem;
    co_await FetchContent(file, read, problem);
    // By now the handler has stored the content, or the problem is set and GiveUp takes the state
    // back.
    definition->state = ResourceState::Loaded;
    if (!problem.empty()) GiveUp(*definition, file.Url, problem);
}

void WWWResourceLoader::GiveUp(ResourceDefinition& definition, const std::string& url, const std::string& problem) {
    definition.state = ResourceState::Unloaded;
    Logger::Log("[Resource]" + definition.name + ": " + url + ": " + problem, LogLevel::Warning);
    // Only the first failure of a definition is reported to the back end; later ones are just
    // logged.
    if (++definition.failures == 1) errors->LogAssetLoadingError(definition.name, url + "\n" + problem);
    if (definition.preload) {
        bus->Publish(TerminateGameMessage(this, TerminateError::CriticalCommunicationFault, {.message = problem}));
    } else {
        Application::Current().Tasks.Start(this, AskAgain(definition.name, definition.failures));
    }
}

// At first without delay. By its name, because a restart may have declared it anew. A single attempt does: otherwise
// one broken file would hold up all others.
Task WWWResourceLoader::AskAgain(std::string name, int failures) {
    const HttpClient& http = Application::Current().GetHttp();
    // Counted before the pause, so whatever arrives during it already ends the wait below.
    const int before = http.Arrivals();
    // No pause after the first failure, 10 seconds after the second, 20 after the third, and 60
    // from the seventh on.
    co_await RealSeconds(std::min(10 * (failures - 1), LongestPause));
    co_await Until([&http, before] { return http.Arrivals() != before; });
    LoadResource(resources->GetResourceDefinition(name), 1);
}

}  // namespace Verantis::Core
