/*
 * Checks how the texts of a language are loaded in parts, kept on the disk between runs and found
 * by their keys. Runs that share a folder are the same device, started again, and a run ends with
 * its scope. Where a TextServer is set up, it takes the place of the network, so a test can choose
 * how many texts there are and see from the offsets what was requested. The other runs talk to the
 * development server.
 */
#include "core/ILocalization.h"

#include "backend/UserMessages.h"
#include "backend/UtilService.h"
#include "engine/data/Files.h"
#include "engine/device/Http.h"
#include "engine/widgets/Services.h"
#include "tests/TemporaryFolder.h"
#include "tests/backend/BackendRun.h"

using namespace Verantis::Core;
using testing::ElementsAre;

namespace {

// Answers calls for texts: as many as the test wants, "key7" in German is "German 7", and "key5" is broken.
class TextServer {
public:
    // Has to live as long as the run is stepped, because the answerer keeps a pointer to it.
    explicit TextServer(BackendRun& run) {
        run.Application.GetHttp().Answerer = [this](const Engine::HttpCall& call) { return Answer(call); };
    }
    int Count = 0;
    std::vector<int> Offsets;  // That were asked for.

private:
    std::unique_ptr<Engine::HttpAnswer> Answer(const Engine::HttpCall& call) {
        const Engine::Json request = Engine::Json::Parse(call.Body);
        // Calls for anything else succeed with a plain true.
        Engine::Json result = true;
        if (request["method"].Text() == "getLocalizationPart") result = Part(request["params"]);
        const Engine::Json answer = Engine::Json::Object({{"result", result}, {"id", request["id"]}});
        return std::make_unique<Engine::HttpAnswer>(Engine::HttpAnswer{.Status = 200, .Body = answer.Compact()});
    }
    Engine::Json Part(const Engine::Json& parameters) {
        // The second parameter is the offset and the fourth the language. A part holds up to 1000
        // texts: of 2345, the one at 2000 has 345.
        Offsets.push_back(static_cast<int>(parameters[1].Whole()));
        // Sent among the texts but not one of them; Load checks that it can't be found as a text.
        Engine::Json texts = Engine::Json::Object({{"empty_count", "3"}});
        for (int i = Offsets.back(); i < std::min(Count, Offsets.back() + 1000); ++i) {
            const Engine::Json text = parameters[3].Text() + " " + std::to_string(i);
            // A list where a text belongs. The texts after it must be loaded all the same.
            texts.Set("key" + std::to_string(i), i == 5 ? Engine::Json::List({text}) : text);
        }
        return Engine::Json::Object({{"Loca", texts}});
    }
};

class LocalizationTest : public testing::Test {
protected:
    // One run of the client after the other on this device. Gives the offsets that were asked for.
    std::vector<int> Load(const std::string& language, int count, bool writesCache = true) {
        // An empty list of offsets in the end means that all texts came from the disk.
        BackendRun run(server, folder.Path);
        TextServer texts(run);
        texts.Count = count;
        run.Cache.CacheVersionKey = 1200;
        Load(run, language);
        EXPECT_EQ(Loca::Get("key0"), language + " 0");
        EXPECT_EQ(Loca::Has("key" + std::to_string(count - 1)), true);
        EXPECT_FALSE(Loca::Has("empty_count"));
        if (writesCache) run.Cache.WriteCache();
        run.Step(50);
        return texts.Offsets;
    }
    // Loads a language and waits until it is announced. The ten frames after that would reveal a
    // second announcement, as there must be exactly one.
    static void Load(BackendRun& run, const std::string& language) {
        int checks = 0;
        auto token =
            run.Get<IMessageBus>().Subscribe<GameVersionValidatedMessage>(&run, [&](const auto&) { ++checks; });
        run.Get<ILocalization>().LoadLoca(language);
        run.Until([&] { return checks > 0; });
        run.Step(10);
        EXPECT_EQ(checks, 1);
        // The subscription refers to the local counter, so it has to end before this function
        // does.
        token.Dispose();
    }

    TemporaryFolder folder;
    DevServer::Server server{{}};
};

TEST_F(LocalizationTest, LoadsPartByPartAndKeepsTheTexts) {
    EXPECT_THAT(Load("German", 2345), ElementsAre(0, 1000, 2000));
    EXPECT_THAT(Load("German", 2345), ElementsAre()) << "they lie on the disk";
    // A full part may have a successor, so exactly 1000 texts cost a second request, which brings
    // none. This run doesn't write its cache, so the next one finds no English texts on the disk
    // and asks again.
    EXPECT_THAT(Load("English", 1000, false), ElementsAre(0, 1000));
    EXPECT_THAT(Load("English", 10), ElementsAre(0)) << "nothing of the other language is left";
}

// A part of them got lost on its way to the device.
TEST_F(LocalizationTest, AsksAnewAtTheNextStartWhereManyAreMissing) {
    Load("German", 10);
    {
        // The texts are on the disk, so nothing seems to be missing at the start. Ten lookups that
        // find nothing make the next run load from offset 0 instead of using the disk.
        BackendRun run(server, folder.Path);
        run.Cache.CacheVersionKey = 1200;
        Load(run, "German");
        for (int i = 10; i < 20; ++i) Loca::Get("lost_text_" + std::to_string(i));
    }
    EXPECT_THAT(Load("German", 20), ElementsAre(0));
}

TEST_F(LocalizationTest, KeepsNoTextsOfAnotherLanguage) {
    Load("German", 10);
    // A file in the place of another table makes writing that table fail in the next run. Even so,
    // the German texts of the first run must not be used after English was loaded.
    Engine::WriteFile(folder.Path / "DataCache/GameConstants", "in the way");
    {
        BackendRun run(server, folder.Path);
        TextServer texts(run);
        texts.Count = 10;
        run.Cache.CacheVersionKey = 1200;
        Load(run, "English");
        run.Cache.Insert(DBCache::Table::GameConstants, Engine::Json("can't be written"));
        run.Cache.WriteCache();
        run.Step(50);
    }
    EXPECT_THAT(Load("German", 10), ElementsAre(0));
}

TEST_F(LocalizationTest, ANewLoadTakesThePlaceOfTheOneBefore) {
    BackendRun run(server);
    TextServer texts(run);
    texts.Count = 1500;
    std::vector<std::string> shown;
    auto& localization = run.Get<ILocalization>();
    // The text is in the second part, so the callback has to wait for it. It must hear the English
    // text and not the German one from the load that was replaced.
    localization.GetStringLazyInit(
        &run, [&](const std::string& text) { shown.push_back(text); }, "key1400");
    localization.LoadLoca("German");
    // The German load has asked for both parts but has not finished when the English one begins.
    run.Until([&] { return texts.Offsets.size() == 2; });
    Load(run, "English");
    EXPECT_THAT(texts.Offsets, ElementsAre(0, 1000, 0, 1000));
    EXPECT_THAT(shown, ElementsAre("English 1400"));
    EXPECT_EQ(Engine::Localize("key1"), "English 1");
}

TEST(Localization, FillsPlaceholdersInTheirOrder) {
    // Tokens are tried in the order of the list: in "$ab" the token "a" comes before "ab", which
    // gives "xb". A "$5" or a single percent sign is no placeholder and stays.
    const std::pair<const char*, const char*> cases[] = {
        {"$amount, [amount] and %%amount%%", "3, 3 and 3"}, {"$ab", "xb"}, {"5 % of $5", "5 % of $5"}, {"", ""}};
    for (const auto& [text, expected] : cases) {
        EXPECT_EQ(ReplaceTokens(text, {{"amount", "3"}, {"a", "x"}, {"ab", "y"}}), expected);
    }
    // What was filled in is not searched again, so the "[what]" that came from "who" remains.
    EXPECT_EQ(ReplaceTokens("$who: $what", {{"who", "[what]"}, {"what", "Hello"}}), "[what]: Hello");
}

TEST_F(LocalizationTest, FindsKeysAsPeopleWriteThem) {
    // With nothing loaded, the key itself is the text, without the spaces around it but with its
    // capitals.
    EXPECT_EQ(Loca::Get(" unknown Key "), "unknown Key");
    BackendRun run(server);
    Load(run, "German");
    // Spaces around a key and its capitals don't matter when a text is looked up.
    EXPECT_EQ(Loca::Get(" Alert_Button_YES "), "Ja");
    EXPECT_EQ(&Loca::Get("alert_button_yes"), &Loca::Get("alert_button_yes")) << "plain texts are not copied";
    EXPECT_EQ(Loca::Get("unknown Key"), "unknown Key");
    EXPECT_EQ(Loca::Get(""), "");
    // Asks for a single text in another language. Its answer takes the place of the loaded "Ja".
    run.Get<UtilService>().getLocalization("alert_button_yes", "English");
    run.Until([] { return Loca::Get("alert_button_yes") == "Yes"; });
}

}  // namespace
