/*
 * Gives manifests to a ContentClient and checks which sprites, textures, sounds and prefabs end up
 * in the repositories. A manifest defines resources; one is loaded when it is marked for
 * preloading or when LoadResource asks for it. Built-in content is there at once, while content of
 * the loader "cdn" needs frames, so those tests wait with Until. The rest concerns failure: how
 * often a download is repeated, who is told, and how loading recovers.
 */
#include <gmock/gmock.h>

#include "core/TerminateGameMessage.h"
#include "core/content/DownloadQueue.h"
#include "devserver/Server.h"
#include "engine/data/Files.h"
#include "tests/Folders.h"
#include "tests/core/content/Content.h"

namespace Verantis::Core {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::SizeIs;

std::string RealBundle() { return Engine::ReadFile(ContentFolder("cdn/bundles/lion_and.data")).value(); }

// With preload="true" the manifest alone starts the download, and IsPreloadDone stays false until
// the sheet has arrived.
constexpr const char* LionSheet =
    R"(<resources><resource name="lions" loader="cdn" type="spritesheet" url="sheets/lion" assetbundle="true"
        preload="true"/></resources>)";
// The address that LionSheet leads to: the client's base address, then the url "sheets/lion", then
// "_and.data".
constexpr const char* LionUrl = "http://content/sheets/lion_and.data";

// Everything that the build's manifest declares can be loaded, from a real server and then from the cache.
TEST_F(ContentClientTest, LoadsTheRealContentAndKeepsIt) {
    // One server serves both passes. Its address is part of the cache's version key and of each
    // file's address, so a new address would make the second pass miss the cache.
    const DevServer::Server server({.Content = ContentFolder("cdn")});
    const std::string manifest = Engine::ReadFile(ContentFolder("cdn/manifest.xml")).value();
    for (const bool fromCache : {false, true}) {
        ContentClient client(data, server.Address() + "/assets/");
        std::vector<std::string> atlases;
        auto& resources = client.Get<IResourceManager>();
        // The handler stands in for the game's own code for atlases, so it has to be known before
        // such a resource is loaded.
        resources.AddResourceTypeHandler("textureAtlas", [&](const auto& definition, const auto& content) {
            EXPECT_THAT(content.template As<AssetBundlePointer>()->Sprites, testing::Not(IsEmpty()));
            atlases.push_back(definition.name);
        });
        client.Get<IManifestLoader>().LoadManifest(manifest);
        // No frame has run since LoadManifest, so nothing that this manifest preloads may depend
        // on a download.
        EXPECT_TRUE(resources.IsPreloadDone());
        EXPECT_TRUE(client.Get<SoundRepository>().Contains("button_01_sound"));
        resources.LoadResource("grounds.base");
        EXPECT_EQ(client.Get<TextureRepository>().GetEntry("grounds.base").meshType, MeshType::GroundTile);

        resources.LoadResource("lion");
        resources.LoadResource("buildings");
        // The lion was already asked for. The handler must not run a third time, nor may a third
        // download start.
        resources.LoadResource("lion");
        client.Until([&] { return atlases.size() == 2; });
        EXPECT_THAT(atlases, ElementsAre("lion", "buildings"));
        EXPECT_THAT(client.Downloads, SizeIs(fromCache ? 0 : 2));
        if (!fromCache) client.WriteCache();
    }
}

TEST_F(ContentClientTest, AWrongManifestIsAnError) {
    ContentClient client(data);
    // Well-formed XML with the wrong root is refused just like text that is no XML at all.
    EXPECT_THROW(client.Get<IManifestLoader>().LoadManifest("<html/>"), Engine::XmlError);
    EXPECT_THROW(client.Get<IManifestLoader>().LoadManifest("no XML"), Engine::XmlError);
    EXPECT_THROW(client.Load(R"(<resources><resource name="a" preload="maybe"/></resources>)"), Engine::XmlError);
    // An animation needs a range such as 3-11; a single number is not enough.
    EXPECT_THROW(client.Load(R"(<spritesheets><spritesheet><animations><run>4</run></animations></spritesheet>
                                </spritesheets>)"),
                 Engine::XmlError);
    // The type is looked up when the resource is loaded, so preload="true" brings the error out at
    // once. It is another exception than that for a malformed manifest.
    EXPECT_THROW(client.Load(R"(<resources><resource name="a" type="odd" preload="true"/></resources>)"),
                 std::out_of_range);
    // Unknown sections and empty lists are no error; the test would fail if this threw.
    client.Load("<unknown/><resources/>");
}

TEST_F(ContentClientTest, AResourceIsLoadedOnceItIsKnownAndWanted) {
    ContentClient client(data);
    // The wish comes before the definition and must be remembered. Without a name attribute the
    // url serves as the name. The second texture is known but not wanted, so it stays unloaded.
    client.Get<IResourceManager>().LoadResource("textures/grounds.base");
    client.Load(R"(<resources><resource url="textures/grounds.base" loader="resources" type="texture"/>
                              <resource url="textures/grounds.sand" loader="resources" type="texture"/></resources>)");
    EXPECT_THAT(client.Get<TextureRepository>().GetKeys(), ElementsAre("textures/grounds.base"));
}

TEST_F(ContentClientTest, BuiltInContentStaysInItsFolderAndMayBeMissing) {
    Engine::WriteFile(data / "secret.xml", "<manifest><resources><resource name='leaked'/></resources></manifest>");
    ContentClient client(data);
    // The url of "a" climbs out of the content folder to a file that does exist and would define
    // "leaked". It must not be read. "b" simply does not exist. Neither may keep the preloading
    // from finishing.
    client.Load(R"(<resources>
        <resource name="a" url="../../../..)" +
                (data / "secret.xml").string() +
                R"(" loader="resources" type="manifest" preload="true"/>
        <resource name="b" url="textures/missing" loader="resources" type="texture" preload="true"/></resources>)");
    EXPECT_TRUE(client.Get<IResourceManager>().IsPreloadDone());
    EXPECT_FALSE(client.Get<IResourceManager>().GetResourceDefinition("leaked"));
    EXPECT_FALSE(client.Get<TextureRepository>().Contains("b"));
}

TEST_F(ContentClientTest, BrokenDownloadsAreRepeatedAndNeverKept) {
    // A network error, a page instead of a bundle, and a bundle without its first byte: each must
    // be treated as a failed attempt.
    for (const std::string& broken :
         {std::string(), std::string("<html>Please log in</html>"), RealBundle().substr(1)}) {
        ContentClient client(data);
        client.Files[LionUrl] = broken;
        std::vector<std::string> ends;
        client.Get<IMessageBus>().Subscribe<TerminateGameMessage>(
            &client.cache, [&](const auto& message) { ends.push_back(message.Error.message); });
        client.Load(LionSheet);
        client.Until([&] { return !ends.empty(); });
        // Further frames would show a second message or an eleventh attempt.
        client.Step(10);
        // After ten attempts the game is ended by one message and the back end gets one report,
        // not one for each attempt.
        EXPECT_THAT(ends, SizeIs(1));
        EXPECT_THAT(client.Downloads, SizeIs(10));
        EXPECT_THAT(client.Reports, ElementsAre(HasSubstr("failed to load asset: lions")));
        EXPECT_FALSE(client.Get<IResourceManager>().IsPreloadDone());

        // Asked for again, it gets another chance. Nobody waits for what is not there.
        client.Files[LionUrl] = RealBundle();
        // The definition is still known, so its name is enough to start over. Success now also
        // completes the preloading.
        client.Get<IResourceManager>().LoadResource("lions");
        client.Until([&] { return client.Get<IResourceManager>().IsPreloadDone(); });
        EXPECT_TRUE(client.Get<SpriteArrayRepository>().Contains("lion_1"));
    }
}

TEST_F(ContentClientTest, ABrokenFileHardlyHoldsUpTheOthers) {
    ContentClient client(data);
    client.Files = {{"http://content/sheets/bear_and.data", "no bundle"}, {LionUrl, RealBundle()}};
    client.Load(R"(<resources>
        <resource name="bears" loader="cdn" type="spritesheet" url="sheets/bear" assetbundle="true"/>
        <resource name="lions" loader="cdn" type="spritesheet" url="sheets/lion" assetbundle="true"/></resources>)");
    const double begin = Engine::RealTime();
    for (const char* sheet : {"bears", "lions"}) client.Get<IResourceManager>().LoadResource(sheet);
    client.Until([&] { return client.Get<SpriteArrayRepository>().Contains("lion_1"); });
    // The bears are repeated with pauses that add up to more than 20 seconds, as the next test
    // shows. The lions must not wait behind them.
    EXPECT_LT(Engine::RealTime() - begin, 2);
}

// The first bundle uses up its attempts, then the network is back.
TEST_F(ContentClientTest, WhatFailedComesWithTheNextAnswer) {
    ContentClient client(data);
    client.Files = {{LionUrl, ""}, {"http://content/cat.txt", "a cat"}};
    client.Load(R"(<resources><resource name="lions" loader="cdn" type="spritesheet" url="sheets/lion"
                       assetbundle="true"/></resources>)");
    client.Get<IResourceManager>().LoadResource("lions");
    const double begin = Engine::RealTime();
    client.Until([&] { return !client.Reports.empty(); });
    // Ten attempts have nine pauses between them. The report is sent only after the last attempt,
    // so the time covers all of them.
    EXPECT_GT(Engine::RealTime() - begin, 20) << "pauses between the attempts";
    EXPECT_THAT(client.Downloads, SizeIs(10));
    // After the last attempt nothing is requested any more, however many frames pass.
    client.Step(100);
    client.Files[LionUrl] = RealBundle();
    // Nobody asks for the lions again. The successful answer for another file is what makes the
    // client try them once more.
    client.Get<TextLoader>().Load(&client.cache, "http://content/cat.txt");
    client.Until([&] { return client.Get<SpriteArrayRepository>().Contains("lion_1"); });
}

TEST_F(ContentClientTest, AnUnusableCachedFileIsDownloadedAnew) {
    {
        ContentClient client(data);
        client.cache.CheckAssetBundleVersion();
        // Puts bytes that are no bundle under the right address, so that the next client finds an
        // entry that it cannot use.
        client.cache.InsertFile(DBCache::Table::AssetBundles, DBCache::Content::AssetBundle, "no bundle", LionUrl);
        client.WriteCache();
    }
    ContentClient client(data);
    client.Files[LionUrl] = RealBundle();
    client.Load(LionSheet);
    client.Until([&] { return client.Get<IResourceManager>().IsPreloadDone(); });
    // One request, and without the query that pictures carry.
    EXPECT_THAT(client.Downloads, ElementsAre(LionUrl));
}

TEST_F(ContentClientTest, AManifestMayNameFurtherOnes) {
    ContentClient client(data);
    const std::string itself = R"(<resources><resource name="more" loader="cdn" type="manifest" url="more.xml"
                                      preload="true"/></resources>)";
    // A reference into the map, so that assigning to it later changes the next answer. The first
    // answer is no manifest and has to be repeated.
    std::string& more = client.Files["http://content/more.xml"] = "<html>Please log in</html>";
    client.Load(itself);
    client.Until([&] { return !client.Downloads.empty(); });
    // The manifest that arrives declares itself again. It must not be loaded in an endless circle,
    // or the preloading would never be done.
    more = "<manifest><spritesheets><spritesheet id='Zo\xC3\xAB'/></spritesheets>" + itself + "</manifest>";
    client.Until([&] { return client.Get<IResourceManager>().IsPreloadDone(); });
    // The two bytes of the letter outside ASCII become one question mark in the key.
    EXPECT_TRUE(client.Get<SpriteArrayRepository>().Contains("Zo?"));
}

TEST_F(ContentClientTest, SpriteSheetsKeepTheirAnimations) {
    ContentClient client(data);
    std::vector<std::string> announced;
    client.Get<IMessageBus>().Subscribe<ResourceMessage>(
        &client.cache, [&](const ResourceMessage& message) { announced.push_back(message.SpriteName); });
    auto& sprites = client.Get<SpriteArrayRepository>();
    sprites.SetSprites("lion", {nullptr, nullptr});
    // Without a declared animation there is one over all frames: two sprites, so the end is 2.
    EXPECT_EQ(sprites.GetEntry("lion").animations.at(0).EndFrame, 2);
    // The lion has its sprites before its animations, the bear the other way round. Both orders
    // must give the same result, and a range beyond the existing frames, 3-11 of two, leaves the
    // frames alone.
    client.Load(R"(<spritesheets><spritesheet id="lion"><animations><run>3-11</run></animations></spritesheet>
                                 <spritesheet id="bear"><animations><sit>0-1</sit></animations></spritesheet>
                   </spritesheets>)");
    sprites.SetSprites("bear", {nullptr});
    SpriteRepository(&client.Get<IMessageBus>()).Add("coin", nullptr);
    // The lion is announced once: new animations for sprites that are already there send no
    // message.
    EXPECT_THAT(announced, ElementsAre("lion", "bear", "coin"));
    EXPECT_EQ(sprites.GetEntry("lion").animations.at(0).Name, "run");
    EXPECT_EQ(sprites.GetEntry("lion").frames.size(), 2);
    EXPECT_EQ(sprites.GetEntry("bear").animations.at(0).Name, "sit");
    EXPECT_THROW(sprites.GetEntry("tiger"), std::out_of_range);
}

TEST_F(ContentClientTest, EachSpriteOfSomeSheetsStandsForItself) {
    ContentClient client(data);
    client.Files[LionUrl] = RealBundle();
    // Both resources use the same bundle. Here the sprites are stored under names of their own and
    // not under that of the resource; placeholders get a suffix, so the two kinds do not collide.
    client.Load(R"(<resources>
        <resource name="scatter" loader="cdn" type="sprite" url="sheets/lion" assetbundle="true" preload="true"/>
        <resource name="places" loader="cdn" type="placeholderSpritesheet" url="sheets/lion" assetbundle="true"
            preload="true"/></resources>)");
    client.Until([&] { return client.Get<IResourceManager>().IsPreloadDone(); });
    EXPECT_TRUE(client.Get<SpriteArrayRepository>().Contains("lion_idle_0"));
    EXPECT_TRUE(client.Get<SpriteArrayRepository>().Contains("lion_idle_0_1.placeholder"));
}

TEST_F(ContentClientTest, OtherBuiltInKinds) {
    ContentClient client(data);
    // Everything is built in, so the results are there without a single frame. A folder makes one
    // entry under the resource's name, a folder without textures makes none, and a prefab's key is
    // the resource's name, a dot and the file's name.
    client.Load(R"(<resources>
        <resource name="coin" loader="resources" type="sprite" url="sprites/button_blue" preload="true"/>
        <resource name="all" loader="allresources" type="sprites" url="sheets" preload="true"/>
        <resource name="grounds" loader="allresources" type="textures" url="textures" preload="true"/>
        <resource name="none" loader="allresources" type="textures" url="layouts" preload="true"/>
        <resource name="fx" loader="resources" type="prefab" url="layouts/Gallery" preload="true"/></resources>)");
    EXPECT_EQ(client.Get<SpriteArrayRepository>().GetEntry("coin").frames.at(0)->Name, "button_blue");
    EXPECT_GT(client.Get<SpriteArrayRepository>().GetEntry("all").frames.size(), 100);
    EXPECT_GT(client.Get<TextureRepository>().GetEntry("grounds").Textures.size(), 5);
    EXPECT_FALSE(client.Get<TextureRepository>().Contains("none"));
    EXPECT_TRUE(client.Get<PrefabRepository>().Contains("fx.Gallery"));
}

TEST_F(ContentClientTest, TheNameOfATextureDecidesItsShape) {
    ContentClient client(data);
    auto& textures = client.Get<TextureRepository>();
    // The numbers are the mesh type, the size of the box in x, y and z, and the texture offset in
    // u and v. An edge to the north-west is thin and long, 0.1 by 4, where other enclosures are 2
    // by 2; an outer corner to the west keeps that size but shifts u by 0.4.
    const std::pair<const char*, std::vector<float>> cases[] = {
        {"groundsand", {0, 0, 0, 0, 0, 0}},
        {"roofs", {1, 0, 0, 0, 0, 0}},
        {"enclosures.other", {1, 2, 1, 2, 0, 0}},
        {"enclosures.enc_gras_edge_nw", {1, 0.1F, 1, 4, 0, 0}},
        {"enclosures.enc_gras_outer_corner_w", {1, 2, 1, 2, 0.4F, 0}},
    };
    for (const auto& [name, expected] : cases) {
        // The texture is null, so the shape can come from the name alone.
        textures.Add(name, {nullptr});
        const SpriteDefinition& tile = textures.GetEntry(name);
        // The fields of the tile serve as matchers for the row, so the floats are compared
        // exactly.
        EXPECT_THAT(expected, ElementsAre(static_cast<float>(tile.meshType), tile.RenderBoxSizeX, tile.RenderBoxSizeY,
                                          tile.RenderBoxSizeZ, tile.uvOffsetX, tile.uvOffsetY))
            << name;
    }
}

}  // namespace
}  // namespace Verantis::Core
