/*
 * Checks how data is kept on disk: files replaced whole, paths held below a folder, settings that
 * survive damage, and the digests and sealing of secrets. The settings tests act out several runs
 * of a program: one Settings object saves, the files are then changed or removed by hand, and a
 * new object on the same path shows what could be recovered. The file and settings tests use a
 * temporary folder, with the log silenced while each one runs.
 */
#include <gmock/gmock.h>

#include "engine/base/Log.h"
#include "engine/data/Files.h"
#include "engine/data/Hash.h"
#include "engine/data/Seal.h"
#include "engine/data/Settings.h"
#include "tests/TemporaryFolder.h"

namespace Engine {
namespace {

namespace fs = std::filesystem;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;

class StorageTest : public testing::Test {
protected:
    StorageTest() { SetLogSilent(true); }
    ~StorageTest() override { SetLogSilent(false); }
    // Must stay the first of the three members, because folder and file are built from it in the
    // order of declaration.
    const TemporaryFolder temporary;
    const fs::path& folder = temporary.Path;
    const fs::path file = folder / "settings.json";
};

using Files = StorageTest;
using SettingsTest = StorageTest;

TEST_F(Files, AreReplacedWhole) {
    const fs::path inner = folder / "a" / "b.txt";
    WriteFile(inner, "a longer text");
    // Shorter than the first text and with a zero byte inside: leftovers of the old content or a
    // stop at the zero would both show. The explicit length is needed, as a plain literal would
    // end at the zero.
    WriteFile(inner, std::string("x\0y", 3));
    // Must neither hinder the next write of a.txt nor turn up in the list of files below.
    WriteFile(folder / "a.txt.new", "what a killed program left");
    WriteFile(folder / "a.txt", "", FileKind::Precious);
    EXPECT_EQ(ReadFile(inner), std::string("x\0y", 3));
    EXPECT_EQ(ReadFile(folder), std::nullopt);
    EXPECT_THAT(ListFiles(folder), ElementsAre(inner, folder / "a.txt"));
    // FileKind::Precious leaves the file readable and writable for its owner alone.
    EXPECT_EQ(fs::status(folder / "a.txt").permissions(), fs::perms::owner_read | fs::perms::owner_write);
    EXPECT_THROW(WriteFile(folder, "text"), std::system_error);
}

TEST_F(Files, PathsFromOutsideStayInTheirFolder) {
    fs::create_directories(folder / "content");
    // Leads out of the folder although "away/etc" contains no "..", so a check of the text alone
    // would not notice it. The other link stays inside and is allowed.
    fs::create_directory_symlink("/", folder / "content" / "away");
    fs::create_symlink("inner.txt", folder / "content" / "link");
    // Two dots matter only as a whole part of the path: "..a/b.." is an ordinary name. Backslashes
    // count as separators too, and an empty path or one with a zero byte is refused.
    const std::pair<std::string, bool> cases[] = {
        {"a.txt", true},
        {"a/./b.txt", true},
        {"link", true},
        {"..a/b..", true},
        {"", false},
        {"..", false},
        {"a/../../b", false},
        {"/etc/passwd", false},
        {"away/etc", false},
        {"a\\..\\..\\b", false},
        {std::string("a\0b", 3), false},
    };
    for (const auto& [path, allowed] : cases) {
        EXPECT_EQ(ResolveBelow(folder / "content", path).has_value(), allowed) << path;
    }
    // The result is based on the folder with its links resolved, and the file need not exist:
    // a.txt is never created here.
    EXPECT_EQ(ResolveBelow(folder / "content", "a.txt"), fs::canonical(folder / "content") / "a.txt");
}

TEST_F(SettingsTest, KeepTheKindOfEachValue) {
    Settings settings(file);
    settings.SetText("text", "5");
    settings.SetWhole("whole", -5);
    settings.SetNumber("number", 5);
    settings.SetText("list", "[1,2]");
    settings.SetText("broken list", "[1,");
    settings.SetWhole("gone", 1);
    settings.Remove("gone");
    settings.Save();

    const Settings again(file);
    EXPECT_EQ(again.Text("text"), "5");
    EXPECT_EQ(again.Whole("whole"), -5);
    EXPECT_EQ(again.Number("number"), 5);
    // A value of another kind gives the fallback and is not converted, not even from whole to
    // number on the next line.
    EXPECT_EQ(again.Whole("text", 3), 3);
    EXPECT_EQ(again.Number("whole", 3), 3);
    EXPECT_EQ(again.Text("number", "none"), "none");
    // Lists are stored as text and parsed only when asked for as a record; text that does not
    // parse gives an empty one.
    EXPECT_EQ(again.Record<std::vector<int>>("list"), (std::vector{1, 2}));
    EXPECT_EQ(again.Record<std::vector<int>>("broken list"), std::vector<int>());
    EXPECT_FALSE(again.Has("gone"));
}

TEST_F(SettingsTest, TheLastGoodFileOutlivesACrash) {
    Settings settings(file);
    // Two saves are needed: the file then holds 2, and the save before it, with 1, is what remains
    // once the file is broken.
    for (int i = 1; i <= 2; ++i) {
        settings.SetWhole("save", i);
        settings.Save();
    }
    for (const char* broken : {"{\"save\": 3", ""}) {
        WriteFile(file, broken);
        Settings recovered(file);
        EXPECT_EQ(recovered.Whole("save"), 1);
        // Saving twice after a recovery must not push the broken text into the place of the good
        // copy. The second round, with an empty file, relies on that too.
        recovered.Save();
        recovered.Save();
        EXPECT_EQ(Settings(file).Whole("save"), 1);
    }
}

TEST_F(SettingsTest, SecretsAreSealedOnTheDisk) {
    Settings settings(file);
    settings.SetText("old", "plain password");
    settings.SetSecret("new", "s3cret");
    // A value stored as plain text can still be read as a secret, and the file saved afterwards no
    // longer shows it.
    EXPECT_EQ(settings.Secret("old"), "plain password");
    EXPECT_EQ(settings.Secret("none", "-"), "-");
    settings.Save();
    EXPECT_THAT(ReadFile(file).value_or(""), Not(testing::AnyOf(HasSubstr("plain"), HasSubstr("s3cret"))));

    Settings again(file);
    EXPECT_EQ(again.Secret("old"), "plain password");
    EXPECT_EQ(again.Secret("new"), "s3cret");
    // Text hands out the sealed form, and the name is part of the seal, so a copy under another
    // name does not open.
    again.SetText("moved", again.Text("new"));
    EXPECT_EQ(again.Secret("moved"), "");  // Sealed for another key.
}

TEST_F(SettingsTest, ASecretOutlivesDamageAndWaitsForALostKey) {
    const fs::path first = file.string() + ".key";
    const fs::path second = file.string() + ".key2";
    Settings settings(file);
    settings.SetSecret("id", "s3cret");
    settings.Save();
    const std::string key = ReadFile(first).value_or("");
    // Random bytes of the right size look like a key but do not open the secret. The second key
    // file has to help, and the next save puts the right key back into the first.
    WriteFile(first, SecureBytes(SealKeySize));
    Settings repaired(file);
    EXPECT_EQ(repaired.Secret("id"), "s3cret");
    repaired.Save();
    EXPECT_EQ(ReadFile(first), key);

    std::string damaged = ReadFile(file).value_or("");
    // "sealed:" takes 7 characters, so this changes one letter inside the sealed text behind it.
    // Choosing between x and y guarantees a real change.
    char& letter = damaged.at(damaged.find("sealed:") + 20);
    letter = letter == 'x' ? 'y' : 'x';
    WriteFile(file, damaged);
    // The damaged text cannot be unsealed any more, so the secret has to come from elsewhere than
    // this entry.
    Settings healed(file);
    EXPECT_EQ(healed.Secret("id"), "s3cret");
    healed.Save();

    fs::remove(first);
    fs::remove(second);
    Settings robbed(file);
    EXPECT_EQ(robbed.Secret("id", "lost"), "lost");
    // With both key files gone the old secret cannot be read, yet a new one must not erase it: the
    // sealed text moves to "id_unreadable" and waits there for the key.
    robbed.SetSecret("id", "another");
    EXPECT_EQ(robbed.Secret("id"), "another");
    const std::string kept = robbed.Text("id_unreadable").substr(std::string("sealed:").size());
    // Opened with the key noted at the start and under the old name "id", since the seal was made
    // for that name.
    EXPECT_EQ(Unseal(key, "id", FromBase64(kept).value_or("")), "s3cret");
}

TEST_F(SettingsTest, WhatCouldNotBeSavedIsSavedAsSoonAsItCan) {
    // A folder with something in it cannot simply be replaced by a file.
    fs::create_directories(file / "in the way");  // At the start: it is moved aside.
    {
        Settings settings(file);
        settings.SetWhole("save", 1);
        settings.Save();
        fs::remove(file);
        fs::create_directories(file / "in the way");
        settings.SetWhole("save", 2);
        // Unlike Save it does not throw here, but remembers that the values still have to be
        // written.
        settings.TrySave();
        EXPECT_TRUE(settings.MustSaveAgain());
        // Clears the way before settings goes out of scope; no further save is called, and still
        // the 2 is found in the file afterwards.
        fs::remove_all(file);
    }
    EXPECT_EQ(Settings(file).Whole("save"), 2);
}

// On a full disk the game goes on, and what it cannot read again is never stored.
TEST_F(SettingsTest, NothingIsSealedWithAKeyThatCouldNotBeStored) {
    const fs::path key = file.string() + ".key";
    // Blocks the place of the key file. Save must then fail before it writes any settings, while
    // the secret stays readable in memory and is saved once the way is free.
    fs::create_directories(key / "in the way");
    Settings settings(file);
    settings.SetSecret("new", "s3cret");
    EXPECT_THROW(settings.Save(), std::exception);
    EXPECT_EQ(settings.Secret("new"), "s3cret");
    EXPECT_FALSE(fs::exists(file));
    fs::remove_all(key);
    settings.Save();
    EXPECT_EQ(Settings(file).Secret("new"), "s3cret");
}

TEST(Hash, GivesTheKnownDigests) {
    EXPECT_EQ(Hex(Md5("abc")), "900150983cd24fb0d6963f7d28e17f72");
    EXPECT_EQ(UpperHex(Md5("")), "D41D8CD98F00B204E9800998ECF8427E");
    EXPECT_EQ(Hex(Sha1("abc")), "a9993e364706816aba3e25717850c26c9cd0d89d");
    EXPECT_EQ(Hex(Sha256("abc")), "ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad");
    EXPECT_EQ(Hex(Sha512("abc")).substr(0, 16), "ddaf35a193617aba");
    // Both bounds belong to the range, and the lower one may be negative.
    for (int i = 0; i < 50; ++i) EXPECT_THAT(SecureNumber(-1, 1), testing::AllOf(testing::Ge(-1), testing::Le(1)));
}

TEST(Hash, Base64GoesBothWays) {
    const std::pair<std::string, std::string> cases[] = {
        {"", ""}, {"a:b", "YTpi"}, {"a", "YQ=="}, {std::string("\0\xff", 2), "AP8="}};
    for (const auto& [bytes, text] : cases) {
        EXPECT_EQ(Base64(bytes), text);
        EXPECT_EQ(FromBase64(text), bytes);
    }
    EXPECT_EQ(FromBase64("YT\r\npi\n"), "a:b");
    // Padding must complete a group of four and stand only at the end, after at least two letters.
    // Line breaks, as above, are skipped, but other foreign characters are refused.
    for (const char* broken : {"YQ=", "Y===", "Y=Q=", "YQ==YQ==", "Y?Q=", "===="}) {
        EXPECT_EQ(FromBase64(broken), std::nullopt) << broken;
    }
}

TEST(Seal, OpensOnlyWhatIsUntouched) {
    const std::string key = SecureBytes(SealKeySize);
    const std::string sealed = Seal(key, "name", "text");
    EXPECT_EQ(Unseal(key, "name", sealed), "text");
    EXPECT_EQ(Unseal(key, "other", sealed), std::nullopt);
    EXPECT_EQ(Unseal(SecureBytes(SealKeySize), "name", sealed), std::nullopt);
    std::string changed = sealed;
    // One flipped bit in the last byte is enough to keep the whole text shut.
    changed.back() ^= 1;
    EXPECT_EQ(Unseal(key, "name", changed), std::nullopt);
    EXPECT_EQ(Unseal(key, "name", sealed.substr(0, 20)), std::nullopt);
}

}  // namespace
}  // namespace Engine
