/*
 * Checks what the cache keeps on disk between runs of the client. A Run is one life of the
 * application on a shared temporary folder, and Fill makes the first one, which writes two texts
 * and a picture. Later runs with other versions, damaged files or a blocked folder show what is
 * still found. Texts and constants belong to one version and assets to another, and both are
 * looked at before anything is inserted or fetched.
 */
#include "core/DBCache.h"

#include <gmock/gmock.h>

#include "engine/app/Application.h"
#include "engine/base/Log.h"
#include "engine/data/Files.h"
#include "engine/data/Hash.h"
#include "engine/data/Settings.h"
#include "tests/TemporaryFolder.h"

namespace Verantis::Core {
namespace {

namespace fs = std::filesystem;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::UnorderedElementsAre;
using Table = DBCache::Table;
using Content = DBCache::Content;

class DBCacheTest : public testing::Test {
protected:
    // One run of the client after the other, on the same device.
    class Run {
    public:
        Run(const fs::path& folder, int version, const std::string& location)
            : application({.DataFolder = folder}), cache(application.Scene.Add("Start").Add<DBCache>()) {
            // Both keys are set before the checks, which compare them with what the folder holds.
            cache.CacheVersionKey = version;
            cache.AssetBundleCacheVersionKey = location;
        }
        void WriteAll() {
            bool written = false;
            // Connected before writing starts, so the signal can't be missed. An incomplete write
            // leaves the flag false and fails below.
            const Engine::Connection connection =
                cache.CacheWritten.Connect([&](bool complete) { written = complete; });
            cache.WriteCache();
            // Writing may take several frames. A hundred of them, 3 seconds of game time, are the
            // limit.
            for (int frame = 0; frame < 100 && !written; ++frame) application.Step(0.03);
            ASSERT_TRUE(written);
        }
        // Declared before the reference, because the cache is a component in this application's
        // scene and lives no longer than it.
        Engine::Application application;
        DBCache& cache;
    };

    // Silence holds for the whole process, so the destructor has to end it for the tests that
    // follow.
    DBCacheTest() { Engine::SetLogSilent(true); }
    ~DBCacheTest() override { Engine::SetLogSilent(false); }
    // A run that stores two texts and a picture.
    void Fill(int version, const std::string& location) const {
        Run run(folder, version, location);
        run.cache.CheckVersion();
        run.cache.CheckAssetBundleVersion();
        run.cache.Insert<std::string>(Table::LocaParts, "a longer text", "1000_0");
        // The same identifier again replaces the text. The new one is shorter, so a rest of the
        // old one would show when it is read.
        run.cache.Insert<std::string>(Table::LocaParts, "first", "1000_0");
        run.cache.Insert<std::string>(Table::LocaParts, "second", "1000_1000");
        // The length is given because the text starts with a zero byte, which would otherwise end
        // it at once. Zero and line break show that the bytes are kept as they are.
        run.cache.InsertFile(Table::Assets, Content::Picture, std::string("\0png\n", 5), "http://a/b.png");
        // What was inserted is not found before it has been written.
        EXPECT_THAT(run.cache.Fetch<std::string>(Table::LocaParts), IsEmpty());
        run.WriteAll();
    }
    fs::path FileOf(const std::string& table, const std::string& identifier) const {
        // The file is named after the MD5 of the identifier in upper-case hex, so addresses with
        // slashes make valid names too.
        return folder / "DataCache" / table / Engine::UpperHex(Engine::Md5(identifier));
    }
    // Must stay above the reference to its path, as members are initialised in this order.
    const TemporaryFolder temporary;
    const fs::path& folder = temporary.Path;
};

TEST_F(DBCacheTest, KeepsWhatWasWrittenForTheNextRun) {
    Fill(1000, "http://a/ | 1");
    // 1119 still counts as the version that wrote 1000, while the next test shows that 1120 does
    // not.
    Run run(folder, 1119, "http://a/ | 1");
    EXPECT_TRUE(run.cache.CheckVersion());
    EXPECT_TRUE(run.cache.CheckAssetBundleVersion());
    EXPECT_THAT(run.cache.Fetch<std::string>(Table::LocaParts, "1000_0"), ElementsAre("first"));
    EXPECT_THAT(run.cache.Fetch<std::string>(Table::LocaParts), UnorderedElementsAre("first", "second"));
    EXPECT_THAT(run.cache.Fetch<std::string>(Table::LocaParts, "1000_2000"), IsEmpty());
    EXPECT_EQ(run.cache.FetchFile(Table::Assets, Content::Picture, "http://a/b.png"), std::string("\0png\n", 5));
    // The kind of content is part of the question: a picture asked for as text is not found.
    EXPECT_EQ(run.cache.FetchFile(Table::Assets, Content::Text, "http://a/b.png"), std::nullopt);
    // Texts depend on the version of the client as well. Files such as the picture don't.
    run.application.Device.Version = "99.0";
    EXPECT_THAT(run.cache.Fetch<std::string>(Table::LocaParts), IsEmpty()) << "a newer client may read more of it";
    EXPECT_TRUE(run.cache.FetchFile(Table::Assets, Content::Picture, "http://a/b.png"));
}

TEST_F(DBCacheTest, DropsEachGroupOfTablesWithItsVersion) {
    Fill(1000, "http://a/ | 1");
    {
        Run run(folder, 1120, "http://a/ | 1");
        // Only the texts go with this version. The picture belongs to the other one, which still
        // matches.
        EXPECT_FALSE(run.cache.CheckVersion());
        EXPECT_TRUE(run.cache.CheckAssetBundleVersion());
        EXPECT_THAT(run.cache.Fetch<std::string>(Table::LocaParts), IsEmpty());
        EXPECT_TRUE(run.cache.FetchFile(Table::Assets, Content::Picture, "http://a/b.png"));
        // The client restarts in this process, and meanwhile the content has changed.
        run.cache.AssetBundleCacheVersionKey = "http://a/ | 2";
        EXPECT_FALSE(run.cache.CheckAssetBundleVersion());
        EXPECT_FALSE(run.cache.FetchFile(Table::Assets, Content::Picture, "http://a/b.png"));
        run.cache.Insert<std::string>(Table::GameConstants, "constants");
        run.WriteAll();
        // The verdict stays for the whole start, even though the new content has been written by
        // now. BeginStart allows a fresh look.
        EXPECT_FALSE(run.cache.CheckVersion());
        run.cache.BeginStart();
        EXPECT_TRUE(run.cache.CheckVersion());
        EXPECT_TRUE(run.cache.CheckAssetBundleVersion());
    }
    // The new versions also have to be on disk, not just in the memory of the run before.
    Run next(folder, 1120, "http://a/ | 2");
    EXPECT_TRUE(next.cache.CheckVersion());
    EXPECT_TRUE(next.cache.CheckAssetBundleVersion());
}

// The game ended before all of the new version was there, and the back end has returned to the old one.
TEST_F(DBCacheTest, MixesNoVersions) {
    Fill(1000, "http://a/ | 1");
    {
        Run run(folder, 2000, "http://a/ | 2");
        // This run drops the old content and ends without writing. The old version must not be
        // found again afterwards, or its remains would pass for a complete set.
        EXPECT_FALSE(run.cache.CheckVersion());
        EXPECT_FALSE(run.cache.CheckAssetBundleVersion());
    }
    Run run(folder, 1000, "http://a/ | 1");
    EXPECT_FALSE(run.cache.CheckVersion());
    EXPECT_FALSE(run.cache.CheckAssetBundleVersion());
}

// Texts are written before the client knows where its content lies.
TEST_F(DBCacheTest, LeavesTheVersionAloneThatWasNotLookedAt) {
    Fill(1000, "http://a/ | 1");
    {
        Run run(folder, 1000, "");
        run.cache.CheckVersion();
        // The location is not known yet, so this is no match. It must not drop the pictures
        // either: the next run still finds them and their version.
        EXPECT_FALSE(run.cache.CheckAssetBundleVersion());
        run.cache.Insert<std::string>(Table::GameConstants, "constants");
        run.WriteAll();
    }
    Run run(folder, 1000, "http://a/ | 1");
    EXPECT_TRUE(run.cache.CheckAssetBundleVersion());
    EXPECT_TRUE(run.cache.FetchFile(Table::Assets, Content::Picture, "http://a/b.png"));
}

TEST_F(DBCacheTest, SkipsAndDeletesBrokenFiles) {
    Fill(1000, "http://a/ | 1");
    const fs::path broken = FileOf("LocaParts", "1000_0");
    // One byte less is enough to make the file broken, although nearly all of its text is there.
    fs::resize_file(broken, fs::file_size(broken) - 1);
    Engine::WriteFile(FileOf("LocaParts", "empty"), "");
    // Stands for what a write that was cut short leaves beside the real file.
    Engine::WriteFile(FileOf("LocaParts", "1000_0").string() + ".crash1", "half a fi");

    Run run(folder, 1000, "http://a/ | 1");
    // Reading the whole table meets all three damaged files and still returns the good text.
    EXPECT_THAT(run.cache.Fetch<std::string>(Table::LocaParts), ElementsAre("second"));
    EXPECT_FALSE(fs::exists(broken));
}

// Until the client begins anew, when there may be room again.
TEST_F(DBCacheTest, DoesNotTrustWhatCouldNotBeWritten) {
    // A plain file in the place of the table's folder makes writing fail without a full disk or
    // changed permissions.
    const fs::path obstacle = folder / "DataCache" / "GameConstants";
    for (const bool beginsAnew : {false, true}) {
        {
            Run run(folder, 1000, "http://a/ | 1");
            run.cache.CheckVersion();
            Engine::WriteFile(obstacle, "a file where the folder should be");
            run.cache.Insert<std::string>(Table::GameConstants, "constants");
            // This table can be written, yet one failed table makes the whole write incomplete.
            run.cache.Insert<std::string>(Table::LocaParts, "first", "1000_0");
            // Empty until the signal comes, so a signal that never came differs from one that said
            // false.
            std::optional<bool> complete;
            run.cache.CacheWritten.Connect([&](bool value) { complete = value; });
            // No frame is stepped before the result is checked, so with true the write has to end
            // within the call.
            run.cache.WriteCache(true);
            EXPECT_EQ(complete, false);
            if (beginsAnew) {
                // The obstacle goes first, then the start begins anew, and the constants are
                // inserted again before writing.
                fs::remove(obstacle);
                run.cache.BeginStart();
                run.cache.CheckVersion();
                run.cache.Insert<std::string>(Table::GameConstants, "constants");
                run.WriteAll();
            }
        }
        // The run before has ended with its block, so this one judges by the files alone. They
        // count only if the second attempt was made.
        EXPECT_EQ(Run(folder, 1000, "http://a/ | 1").cache.CheckVersion(), beginsAnew);
    }
}

}  // namespace
}  // namespace Verantis::Core
