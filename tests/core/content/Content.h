#pragma once

#include <gtest/gtest.h>

#include <ctime>
#include <filesystem>
#include <functional>
#include <map>
#include <string>
#include <vector>

#include "backend/SkeinMessageQueue.h"
#include "client/ServiceConfig.h"
#include "core/DBCache.h"
#include "core/Updater.h"
#include "core/content/ManifestLoader.h"
#include "core/content/Repositories.h"
#include "core/content/ResourceManager.h"
#include "engine/app/Application.h"
#include "engine/base/Contains.h"
#include "engine/base/Log.h"
#include "engine/data/Hash.h"
#include "engine/device/Http.h"
#include "tests/Folders.h"
#include "tests/TemporaryFolder.h"

// The services that load content, in a client without start-up. Files of the content server are made up by the test;
// what it has not made up comes from the address that the client was given.
class ContentClient {
public:
    explicit ContentClient(const std::filesystem::path& data, const std::string& address = "http://content/")
        : application({.ContentFolder = ContentFolder("builtin"), .DataFolder = data}),
          cache(application.Scene.Add("Start").Add<Verantis::Core::DBCache>()) {
        cache.AssetBundleCacheVersionKey = address + " | 1";
        application.GetHttp().Answerer = [this](const Engine::HttpCall& call) { return Answer(call); };
        config.LoadConfig("<config><cdn><baseurl>" + address + "</baseurl></cdn><remote><endpoint>" + BackEnd +
                          "</endpoint><credentials/></remote></config>");
        services.RegisterInstance<Verantis::Core::IWebMessageQueue>(
            &cache.Host().Add<Verantis::Core::SkeinMessageQueue>(), "WebMessageQueue");
        services.Activated.Connect([this](Engine::Object& service) {
            if (auto* configurable = dynamic_cast<Verantis::Core::IConfigurable*>(&service)) {
                configurable->Configure(config);
            }
        });
        config.ConfigureServiceLocator(services);
        config.RegisterManifestLoaders(services);
    }

    template <class T>
    T& Get() {
        return Engine::Need(services.GetService<T>());
    }
    void Load(const std::string& sections) {
        Get<Verantis::Core::IManifestLoader>().LoadManifest("<manifest>" + sections + "</manifest>");
    }
    void Step(int frames = 1) {
        for (int frame = 0; frame < frames; ++frame) application.Step(0.03);
    }
    void Until(const std::function<bool()>& condition) {
        const auto end = std::clock() + 20 * CLOCKS_PER_SEC;  // Of the processor: a busy machine fails nobody.
        while (!condition() && std::clock() < end) Step();
        ASSERT_TRUE(condition());
    }
    void WriteCache() {
        bool written = false;
        const Engine::Connection connection = cache.CacheWritten.Connect([&](bool) { written = true; });
        cache.WriteCache();
        Until([&] { return written; });
    }

    Engine::Application application;
    Verantis::Core::DBCache& cache;
    Verantis::Core::ServiceConfig config;
    Verantis::Core::ServiceManager services;

    std::map<std::string, std::string> Files;  // By their full address. An empty one is an error of the network.
    std::vector<std::string> Downloads;        // Addresses with their query. Not of those that the client had already.
    std::vector<std::string> Reports;          // What was sent to the back end.

private:
    static constexpr const char* BackEnd = "http://backend/";
    std::unique_ptr<Engine::HttpAnswer> Answer(const Engine::HttpCall& call) {
        if (call.Url.starts_with(BackEnd)) {
            Reports.push_back(call.Body);
            return std::make_unique<Engine::HttpAnswer>(Engine::HttpAnswer{.Status = 200, .Body = "{}"});
        }
        Downloads.push_back(call.Url);
        const auto file = Files.find(call.Url.substr(0, call.Url.find('?')));
        if (file == Files.end()) return nullptr;
        const std::string tag = '"' + Engine::Hex(Engine::Sha256(file->second)) + '"';
        if (Engine::Contains(call.Headers, std::pair<std::string, std::string>("If-None-Match", tag))) {
            Downloads.pop_back();
            return std::make_unique<Engine::HttpAnswer>(Engine::HttpAnswer{.Status = 304});
        }
        const std::string error = file->second.empty() ? "no connection" : "";
        return std::make_unique<Engine::HttpAnswer>(
            Engine::HttpAnswer{.Status = 200, .Body = file->second, .NetworkError = error});
    }
};

// Several clients of a test use the data folder one after the other.
class ContentClientTest : public testing::Test {
protected:
    ContentClientTest() { Engine::SetLogSilent(true); }
    ~ContentClientTest() override { Engine::SetLogSilent(false); }

    const TemporaryFolder folder;
    const std::filesystem::path& data = folder.Path;
};
