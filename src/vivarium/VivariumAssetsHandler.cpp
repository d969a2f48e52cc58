/*
 * Loads pictures and skeletons for animals, tank layers and tank objects and keeps them in sets by
 * name. Each request gets its set from Find, starts the downloads if that set is new, and hands
 * its callback to Answer, which runs it at once or queues it. A download ends in FinishOne whether
 * it succeeds or fails, and the last one releases the queue. LoadingsInProgress must therefore
 * match the number of downloads that a request starts.
 */
#include "vivarium/VivariumAssetsHandler.h"

#include <algorithm>

#include "backend/IGameConstants.h"
#include "core/Launch.h"
#include "core/Logger.h"
#include "core/ServiceManager.h"
#include "core/content/DownloadQueue.h"
#include "engine/app/Application.h"
#include "engine/base/Log.h"
#include "engine/data/Text.h"

namespace Verantis::Pavilo {

static const Offer<VivariumAssetsHandler> offerVivariumAssetsHandler;

VivariumAssetsHandler::VivariumAssetsHandler(IMessageBus* bus) : InitializableService(bus) {}

// --- Requests

namespace {

using Figures = std::vector<SkeletonPointer>;

Figures All(const Figures& figures, const std::string&) { return figures; }

SkeletonPointer Named(const Figures& figures, const std::string& name) {
    const auto found = std::ranges::find_if(figures, [&](const auto& figure) { return figure->Name == name; });
    return found == figures.end() ? nullptr : *found;
}
// A name that the bundle lacks gives a null entry, not an empty list.
Figures Same(const Figures& figures, const std::string& name) { return {Named(figures, name)}; }
// The figure is always first and its preview second; either may be null without moving the other.
Figures WithPreview(const Figures& figures, const std::string& name) {
    return {Named(figures, name), Named(figures, name + "_preview")};
}

}  // namespace

void VivariumAssetsHandler::LoadAnimal(const Object* owner, const std::string& name, Callback callback) {
    // "crab_male" and "crab_female" both become "crab". The order of the two replacements doesn't
    // matter, as "_female" doesn't contain "_male".
    const std::string species = Replace(Replace(name, "_male", ""), "_female", "");
    const auto [set, isNew] = Find(animals, species);
    if (isNew) {
        // Three pictures and one bundle. The count is set before the first download starts, so
        // that an early answer can't complete the set too soon.
        set->LoadingsInProgress = 4;
        for (const char* ending : {"", "_0", "_1"}) LoadImage(set, "cursor/" + species + ending + ".png");
        LoadBundle(set, "animals/", species, All);
    }
    Answer(set, owner, std::move(callback));
}

void VivariumAssetsHandler::LoadEnclosureLayer(const Object* owner, const std::string& name,
                                               const std::string& category, Callback callback) {
    const std::string folder = "enclosures/" + category;
    const auto [set, isNew] = Find(layers, name, folder);  // Each kind of house has a "base_viva_normal" of its own.
    if (isNew) {
        set->LoadingsInProgress = 2;
        LoadImage(set, folder + "/images/" + name + "_1.png");
        LoadBundle(set, folder + "/bundles/", name + "_1", Same);
    }
    Answer(set, owner, std::move(callback));
}

void VivariumAssetsHandler::LoadEnclosureObject(const Object* owner, const std::string& name, Callback callback) {
    const auto [set, isNew] = Find(objects, name);
    if (isNew) {
        set->LoadingsInProgress = 1;
        LoadBundle(set, "enclosureobjects/", name, WithPreview);
    }
    Answer(set, owner, std::move(callback));
}

std::pair<VivariumAssetsHandler::Set, bool> VivariumAssetsHandler::Find(SetsByName& sets, const std::string& name,
                                                                        const std::string& folder) {
    // A reference into the map: an unknown key gets an empty pointer here, and the assignment
    // below fills that entry.
    Set& set = sets[{folder, name}];
    const bool isStill = &sets == &layers && set && !set->Images.empty();  // Some layers don't move.
    // Complete, but without a single template: such a set is asked for again, unless it is a layer
    // that has its picture. A set that is still loading is shared, not started twice.
    const bool isLost = set && set->IsComplete() && set->Templates.empty() && !isStill;
    if (set && !isLost) return {set, false};
    // A fresh set takes the place of the lost one, so whoever still holds the old one sees no
    // change in it.
    set = std::make_shared<VivariumResourceDataSet>(VivariumResourceDataSet{.Name = name});
    return {set, true};
}

// --- Downloads

const std::string& VivariumAssetsHandler::BaseUrl() {
    constexpr const char* Version = "vivarium_download_version_key";
    if (baseUrl.empty()) {
        baseUrl =
            Launch::CdnUrl + "misc/vivarium/" + (Const::HasString(Version) ? Const::GetString(Version) : "v1") + "/";
    }
    return baseUrl;
}

static bool IsUncounted() { return !Application::Current().Device.DebugBuild; }

void VivariumAssetsHandler::LoadImage(const Set& set, const std::string& path) {
    const auto add = [set](const TexturePointer& image) {
        // Pictures are added as they arrive, so their order need not be that of the requests.
        set->Images.push_back(image);
        FinishOne(set);
    };
    Service<ImageLoader>()->Load(
        this, BaseUrl() + path, add, [set](const std::string&) { FinishOne(set); }, IsUncounted());
}

void VivariumAssetsHandler::LoadBundle(const Set& set, const std::string& folder, const std::string& name,
                                       Choose choose) {
    const auto add = [set, name, choose](const AssetBundlePointer& bundle) {
        // An exception must not get past this point, or FinishOne would be skipped and the queued
        // callbacks would wait forever.
        try {
            set->Templates = choose(Skeleton::ReadAll(*bundle), name);
        } catch (const std::exception& error) {
            Logger::Log("[Vivarium]" + name + ": " + error.what(), LogLevel::Warning);
        }
        FinishOne(set);
    };
    const std::string url = BaseUrl() + folder + AssetbundleLoader::AssetBundlePlatform() + "/" + name;
    Service<AssetbundleLoader>()->Load(
        this, url, add, [set](const std::string&) { FinishOne(set); }, IsUncounted());
}

// --- Answers

void VivariumAssetsHandler::Answer(const Set& set, const Object* owner, Callback callback) {
    auto careful = [held = Reference(owner), callback = std::move(callback)](VivariumResourceDataSet& complete) {
        // Asked at the moment of the answer, since the owner may have died during the download.
        if (held.Alive()) callback(complete);
    };
    if (set->IsComplete()) return careful(*set);
    set->QueuedCallbacks.emplace_back(std::move(careful));
}

void VivariumAssetsHandler::FinishOne(const Set& set) {
    --set->LoadingsInProgress;
    if (!set->IsComplete()) return;
    // The queue is emptied before the first callback runs, so a callback that makes a new request
    // can't alter the list being walked.
    for (const auto& callback : std::exchange(set->QueuedCallbacks, {})) {
        try {
            callback(*set);
        } catch (...) {
            LogException("VivariumAssetsHandler");  // The others get theirs.
        }
    }
}

}  // namespace Verantis::Pavilo
