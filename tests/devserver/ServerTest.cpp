/*
 * Starts a real server for each test and talks to it over HTTP, so that answers, files and
 * failures are seen as a client sees them. The fixture lays out a content folder and a state
 * folder, runs the server on both and keeps a client at its address. Tests then steer the server
 * past HTTP, with faults, shifts of time and direct changes to its world. Those about keeping data
 * end the server or copy its state folder and start another one there, so what counts is what had
 * reached the disk. A few need no HTTP and use the world or the sessions alone.
 */
#include "devserver/Server.h"

#include <gmock/gmock.h>
#include <sys/resource.h>
#include <zlib.h>

#include <csignal>
#include <fstream>

#include "devserver/Life.h"
#include "devserver/Players.h"
#include "devserver/Sessions.h"
#include "devserver/World.h"
#include "tests/TemporaryFolder.h"
#include "tests/devserver/Caller.h"

namespace DevServer {
using testing::ElementsAre;
using testing::HasSubstr;
namespace fs = std::filesystem;

namespace {

class ServerTest : public testing::Test {
protected:
    ServerTest() {
        // The folder has to exist before the file is written, for a stream creates no folders and
        // would fail in silence.
        fs::create_directories(folder / "content");
        std::ofstream(folder / "content/manifest.xml") << "<manifest><resources/></manifest>";
        // Lies beside the content folder and not in it, so that requests which climb out of the
        // content have something to find.
        std::ofstream(folder / "secret.txt") << "secret";
        server = std::make_unique<Server>(Options());
        client = std::make_unique<Caller>(server->Address());
    }
    // Names the same two folders at each call, so a second server made from it goes on with the
    // state of the first.
    ServerOptions Options() const { return {.Content = folder / "content", .State = folder / "state"}; }

    // Changes the name, which a second execution would refuse.
    Json ChangeName(int id, bool resend) { return client->Post(id, "user", "changeUserName", {"Ada"}, resend); }

    // The order of these members matters. The reference below needs the folder to exist, and
    // destruction runs backwards: first the client goes, then the server, and the folder under its
    // files last.
    const TemporaryFolder temporary;
    const fs::path& folder = temporary.Path;
    std::unique_ptr<Server> server;
    std::unique_ptr<Caller> client;
};

TEST_F(ServerTest, AnswersARepeatedRequestWithoutExecutingItTwice) {
    client->LogIn();
    // The call is executed and only its answer gets lost. That is the case in which a client can't
    // know whether to send again.
    server->AddFault({.Kind = FaultKind::Lose, .Call = "user.changeUserName"});
    EXPECT_TRUE(ChangeName(50, false).is_null());
    const Json answer = ChangeName(50, true);
    EXPECT_EQ(answer.at("result").at("success"), true);
    // The id comes back as a text, although it was given as a number.
    EXPECT_EQ(answer.at("id"), "50");
    // A new id makes this a new request, so it is really executed and finds the name already taken
    // over. The same refusal on the repetition above would have meant a second execution.
    EXPECT_EQ(ChangeName(51, false).at("result").at("state"), "same_name");
}

TEST_F(ServerTest, ExecutesARequestThatNeverArrivedOnItsRepetition) {
    client->LogIn();
    // No call is named, so the fault would hit the login too if it were added earlier. With two
    // times it swallows the request and its first repetition, and the third sending gets through.
    server->AddFault({.Kind = FaultKind::Drop, .Times = 2});
    EXPECT_TRUE(ChangeName(50, false).is_null());
    EXPECT_TRUE(ChangeName(50, true).is_null());
    // Success, and not "same_name", shows that neither of the two lost sendings was executed.
    EXPECT_EQ(ChangeName(50, true).at("result").at("success"), true);
}

TEST_F(ServerTest, RefusesWrongTokensAndCallsWithoutLogin) {
    EXPECT_EQ(client->Post(1, "user", "getAccountSettings", {}).at("error").at("code"), -2);
    client->LogIn();
    EXPECT_GT(client->Call("user", "getAccountSettings").at("id").as_int64(), 0);
    client->Token = "wrong";
    EXPECT_EQ(client->Post(3, "user", "getAccountSettings", {}).at("error").at("code"), -2);
    // Asked once more, because the refusal before must not have handed the client a token that
    // works.
    EXPECT_EQ(client->Post(4, "user", "getAccountSettings", {}).at("error").at("code"), -2) << "it got no right one";
}

TEST_F(ServerTest, ThePlayerHasOneSessionAtATime) {
    client->LogIn("ada");
    Caller other(server->Address());
    other.LogIn("ada");
    // A session that a later login has ended is told by -1, unlike the -2 for a token that was
    // never right. Logging in again takes the session back.
    EXPECT_EQ(client->Post(9, "user", "getAccountSettings", {}).at("error").at("code"), -1);
    client->LogIn("ada");
    EXPECT_TRUE(client->Call("user", "getAccountSettings").is_object());
}

TEST_F(ServerTest, NamesWhatIsWrongWithACall) {
    client->LogIn();
    // Each case fails at another step: finding the method, checking the type of a parameter, and
    // missing one. Messages count parameters from 1, so a single value given to
    // privacyDeleteAccount leaves number 2 open.
    const struct {
        const char* Method;
        JsonList Parameters;
        int Code;
        const char* Message;
    } cases[] = {{"fly", {}, -32601, "There is no call user.fly."},
                 {"changeUserName", {7}, -32602, "Parameter 1 must be a text, but is a whole number."},
                 {"privacyDeleteAccount", {true}, -32602, "Parameter 2 must be a text, but is missing."}};
    int id = 100;
    for (const auto& wrong : cases) {
        const Json answer = client->Post(++id, "user", wrong.Method, wrong.Parameters);
        EXPECT_EQ(answer.at("error").at("code"), wrong.Code);
        EXPECT_EQ(answer.at("error").at("message"), wrong.Message);
    }
    // Exactly these three in the order of the calls, so the login before them must have left no
    // entry.
    EXPECT_THAT(server->Problems(), ElementsAre(HasSubstr("user.fly"), HasSubstr("text"), HasSubstr("text")));
    const auto post = [&](const std::string& body) {
        return client->Finish({.Url = server->Address() + "/jsonrpc.php", .Method = "POST", .Body = body});
    };
    EXPECT_THAT(post("{")->Text(), HasSubstr("-32600"));
    // 20 << 20 are 20,971,520 spaces. The size alone is refused with an HTTP status, whereas the
    // broken text above got an answer with an error code in it.
    EXPECT_EQ(post(std::string(20 << 20, ' '))->Status(), 413);
}

TEST_F(ServerTest, ObjectsInThePlayersLanguage) {
    for (const auto& [language, objection] :
         {std::pair("English", "You aren't in a guild."), std::pair("German", "Du bist in keiner Gilde.")}) {
        // Both rounds log in the same player, so the second also shows that a new language
        // replaces the one from the earlier login.
        client->Call("user", "loginAction", {"ada", language, JsonObject{{"gameVersion", "1.0.0"}}});
        EXPECT_EQ(client->Call("guild", "addShout", {"Hello", 1, nullptr}).at("exception").at("message"), objection);
    }
}

TEST_F(ServerTest, PacksAnswersForThoseWhoAskForIt) {
    const std::string url = server->Address() + "/jsonrpc.php";
    // Written by hand and sent without a login, so that both requests are the same to the byte and
    // differ only in the header.
    const std::string body = R"({"source":"util","method":"getGameConstantsTable","params":[],"id":1,"resend":false})";
    const auto plain = client->Finish({.Url = url, .Method = "POST", .Body = body});
    const auto packed =
        client->Finish({.Url = url, .Method = "POST", .Headers = {{"Accept-Encoding", "gzip"}}, .Body = body});
    EXPECT_EQ(packed->Header("Content-Encoding"), "gzip");

    // Just as large as the plain answer. If the packed one held more, inflate would run out of
    // room and not report the end of the stream.
    std::string unpacked(plain->Bytes().size(), '\0');
    // Zeroed fields make zlib use its own functions for memory.
    z_stream stream{};
    // Adding 16 to the window size tells zlib to expect a gzip header instead of its own.
    inflateInit2(&stream, 16 + MAX_WBITS);
    stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(packed->Bytes().data()));
    stream.avail_in = static_cast<uInt>(packed->Bytes().size());
    stream.next_out = reinterpret_cast<Bytef*>(unpacked.data());
    stream.avail_out = static_cast<uInt>(unpacked.size());
    EXPECT_EQ(inflate(&stream, Z_FINISH), Z_STREAM_END);
    inflateEnd(&stream);
    EXPECT_EQ(unpacked, plain->Bytes());
}

TEST_F(ServerTest, MisbehavesOnCommand) {
    const auto call = [&] { return client->Post(1, "util", "getGameConstantsTable", {}); };
    // Code and message go along with each kind, but not each uses them: Refuse answers with this
    // 503, while Maintenance below answers 28001 all the same.
    const auto fail = [&](FaultKind kind) { server->AddFault({.Kind = kind, .Code = 503, .Message = "Back soon."}); };
    for (const FaultKind kind :
         {FaultKind::Drop, FaultKind::Lose, FaultKind::Cut, FaultKind::Garbage, FaultKind::Twice, FaultKind::Status}) {
        // One fault is added for one call, which uses it up. Were one left over, it would spoil
        // the next round or the last call of this test.
        fail(kind);
        EXPECT_TRUE(call().is_null()) << static_cast<int>(kind);
    }
    fail(FaultKind::Refuse);
    EXPECT_EQ(call().at("error").at("code"), 503);
    fail(FaultKind::Maintenance);
    EXPECT_EQ(call().at("error").at("code"), 28001);
    fail(FaultKind::Restart);
    EXPECT_EQ(call().at("result").at("exception").at("forceRestart"), true);
    // Without a new fault the server answers as usual again.
    EXPECT_TRUE(call().at("result").is_object());
}

TEST_F(ServerTest, TakesOrdersAtItsControlAddress) {
    const auto order = [&](const char* path, const char* fields) {
        return client->Finish({.Url = server->Address() + path,
                               .Method = "POST",
                               .Headers = {{"Content-Type", "application/x-www-form-urlencoded"}},
                               .Body = fields});
    };
    // The %2F is an encoded slash, so the fault is meant for assets/manifest.xml. With -1 times it
    // doesn't wear off, which is why two requests fail, until the order to clear ends it.
    EXPECT_EQ(order("/control/fault", "kind=status&code=404&call=assets%2Fmanifest.xml&times=-1")->Status(), 200);
    EXPECT_EQ(client->Get("/assets/manifest.xml")->Status(), 404);
    EXPECT_EQ(client->Get("/assets/manifest.xml")->Status(), 404);
    order("/control/clear", "");
    EXPECT_EQ(client->Get("/assets/manifest.xml")->Status(), 200);
    EXPECT_THAT(order("/control/fault", "kind=dance")->Text(), HasSubstr("there is no fault \"dance\""));
    client->LogIn();
    // The order turns role 0 into 2 but leaves a deleted player deleted.
    for (const auto& [role, then] : {std::pair(0, 2), {DeletedRole, DeletedRole}}) {
        // Returns a reference into the player's tree, so the same function serves to set the role
        // and to read it. It may only be used within the visit that lends the world.
        const auto roleOf = [](World& world) -> Json& {
            return Object(world.GetPlayer(world.Players().back()).Change(), "account")["role"];
        };
        server->Visit([&](World& world) { roleOf(world) = role; });
        order("/control/developer", "");
        server->Visit([&](World& world) { EXPECT_EQ(roleOf(world), then); });
    }
    // Browsers add the Origin header to what a web page posts. An order which carries it is
    // refused, and the same order without it was taken above.
    const auto byAPage = client->Finish({.Url = server->Address() + "/control/developer",
                                         .Method = "POST",
                                         .Headers = {{"Origin", "http://example.org"}}});
    EXPECT_EQ(byAPage->Status(), 403) << "which is open in the player's browser";
}

TEST_F(ServerTest, ServesContentAndNothingBesideIt) {
    // What follows the question mark plays no part in finding the file.
    const auto manifest = client->Get("/assets/manifest.xml?1.0%20%7C%207&nolog=1");
    EXPECT_EQ(manifest->Text(), "<manifest><resources/></manifest>");
    EXPECT_EQ(manifest->Header("Content-Length"), std::to_string(manifest->Bytes().size()));
    const Engine::HttpCall again{.Url = server->Address() + "/assets/manifest.xml",
                                 .Headers = {{"If-None-Match", manifest->Header("ETag")}}};
    EXPECT_EQ(client->Finish(again)->Status(), 304) << "who has it needn't fetch it";
    // The link itself lies in the content folder, so only looking at where it leads can tell that
    // it points outside.
    fs::create_symlink(folder / "secret.txt", folder / "content/link.txt");
    // Decoded, the first two climb up by "..", with the dots or the slash hidden. The third leaves
    // an absolute path after the prefix, and joining that to a folder with the operator / would
    // drop the folder. The last two are a file that doesn't exist and the folder itself.
    for (const char* path : {"/assets/%2e%2e/secret.txt", "/assets/..%2fsecret.txt", "/assets//etc/hostname",
                             "/assets/link.txt", "/assets/missing.png", "/assets/"}) {
        EXPECT_EQ(client->Get(path)->Status(), 404) << path;
    }
}

TEST_F(ServerTest, TellsClientsWhenTheirCachesAreOld) {
    const auto key = [&] { return client->Call("user", "getContentLocation", {"1.0.0"}).at("cachekey"); };
    const Json before = key();
    EXPECT_EQ(key(), before);
    const fs::path manifest = folder / "content/manifest.xml";
    // Takes the file's time once, when the lambda is made, so the seconds count from the first
    // state and not from the last touch. The two touches therefore give two different times
    // however fast the test runs.
    const auto touch = [&, time = fs::last_write_time(manifest)](int seconds) {
        fs::last_write_time(manifest, time + std::chrono::seconds(seconds));
    };
    touch(1);
    EXPECT_EQ(key(), before) << "built again, and the same";
    // The stream closes at the end of this statement. Only then may the time be set, for writing
    // would change it again.
    std::ofstream(manifest) << "<manifest/>";
    touch(2);
    EXPECT_NE(key(), before);
    EXPECT_GT(Whole(client->Call("util", "getLastRecacheDate")), 0);
}

TEST_F(ServerTest, KeepsPlayersForItsNextStart) {
    client->LogIn();
    const int64_t id = client->Call("user", "getAccountSettings").at("id").as_int64();
    client->Call("user", "changeUserName", {"Ada"});
    Json deep;
    // Wraps the value in 28 lists. It is kept with the player, so the next start has to read a
    // file at least that deep.
    for (int depth = 0; depth < 28; ++depth) deep = JsonList{deep};  // As much as a request may bring.
    client->Call("User", "updateTutorialProgressEntry", {JsonObject{{"type", "main"}, {"stepID", deep}}});
    const std::string address = server->Address();
    // The old server must be gone first. Assigning the new one directly would construct it while
    // the old one still holds the folder, and that throws, as is checked below.
    server = nullptr;
    server = std::make_unique<Server>(Options());
    EXPECT_EQ(server->Address(), address);
    fs::create_directories(folder / "other");
    // The other folder asks for the same port while the first server still listens there, so its
    // server has to move to another.
    fs::copy(folder / "state/port", folder / "other/port");
    EXPECT_NE(Server({.State = folder / "other"}).Address(), address) << "it is taken";
    EXPECT_THROW(Server{Options()}, std::runtime_error) << "two would overwrite each other's players";
    Caller later(server->Address());
    later.LogIn();
    const Json settings = later.Call("user", "getAccountSettings");
    EXPECT_EQ(settings.at("id"), id);
    EXPECT_EQ(settings.at("username"), "Ada");
}

TEST_F(ServerTest, GoesOnFromTheDateOfAnEarlierStart) {
    const auto now = [&](int64_t offset) {
        int64_t time = 0;
        // The server lives only until the end of this statement, so the next call finds the folder
        // free and its date stored.
        Server({.State = folder / "moved", .TimeOffset = offset}).Visit([&](World& world) { time = world.Now(); });
        return time;
    };
    const int64_t before = now(SecondsOfDay);
    // The first start was a day ahead and the second has no offset. Had the date not been kept,
    // the second would lie about a day before the first.
    EXPECT_GE(now(0), before);
}

TEST_F(ServerTest, WhatPlayersHaveHeardOutlivesAKill) {
    client->LogIn();
    client->Call("user", "changeUserName", {"Ada"});
    server->AdvanceTime(SecondsOfDay);
    const Json now = client->Call("user", "getAccountSettings").at("now_timestamp");
    // Copied while the server still runs, so whatever it would write only when it ends is not in
    // the copy, just as after a kill.
    fs::copy(folder / "state", folder / "killed", fs::copy_options::recursive);
    Server again({.State = folder / "killed"});
    // Both servers run at once, and the copied port is in use. The new address has to be asked
    // for.
    Caller later(again.Address());
    later.LogIn();
    const Json settings = later.Call("user", "getAccountSettings");
    EXPECT_EQ(settings.at("username"), "Ada");
    // The clock was put forward by a day. If that were held in memory only, this time would be a
    // day too early.
    EXPECT_GE(Whole(settings.at("now_timestamp")), Whole(now));
}

TEST_F(ServerTest, KeepsAllThatBelongsTogetherOrNothingWhereverItIsKilled) {
    const auto count = [](World& world, const char* table) -> Json& {
        return world.GetShared(table).Change()["count"];
    };
    const fs::path state = folder / "counted";
    // Used without a server, so that the file grows only by the writes below.
    World world({.State = state});
    std::vector<uintmax_t> ends;
    for (int value = 1; value <= 3; ++value) {
        // Both tables change before one single write, so they must come back together or not at
        // all.
        count(world, "first") = count(world, "second") = value;
        world.Write(world.TakeChanges());
        // Remembers how long the file is after each write, which is the length at which that write
        // is complete.
        ends.push_back(fs::file_size(state / "unfinished"));
    }
    // Cuts the file at each possible length, from empty to whole, as if the process had died after
    // that many bytes.
    for (uintmax_t written = 0; written <= ends.back(); ++written) {
        const TemporaryFolder killed;
        fs::copy(state / "unfinished", killed.Path / "unfinished");
        fs::resize_file(killed.Path / "unfinished", written);
        World later({.State = killed.Path});
        // Counts the writes that are complete at this length. If they ended at 100, 200 and 300
        // bytes, a cut at 250 would give 2, and the count read must then be at least 2.
        const auto heard = std::ranges::count_if(ends, [&](uintmax_t end) { return end <= written; });
        EXPECT_GE(Whole(count(later, "first")), heard) << written;
        EXPECT_EQ(count(later, "first"), count(later, "second")) << written;
    }
}

// A limit for the size of files refuses to write like a full disk does.
class FullDisk {
public:
    explicit FullDisk(rlim_t size) {
        // A write beyond the limit raises this signal, which by default ends the process. Ignored,
        // it lets the write fail with an error that the server can handle. It stays ignored
        // afterwards.
        std::signal(SIGXFSZ, SIG_IGN);
        getrlimit(RLIMIT_FSIZE, &before);
        // Only the soft limit sinks. The hard one stays, for without special rights a process
        // couldn't raise it again in the destructor.
        const rlimit full{size, before.rlim_max};
        setrlimit(RLIMIT_FSIZE, &full);
    }
    // A copy would lift the limit as soon as it is destroyed, while the other object still counts
    // on it.
    FullDisk(const FullDisk&) = delete;
    ~FullDisk() { setrlimit(RLIMIT_FSIZE, &before); }

private:
    // The limits before, for the destructor. They hold for the whole process, and so for the
    // server that runs in it.
    rlimit before{};
};

TEST_F(ServerTest, ConfirmsNothingThatAFullDiskDidNotTake) {
    // German, because the message is compared below.
    client->Call("user", "loginAction", {"ada", "German", JsonObject{{"gameVersion", "1.0.0"}}});
    // Tells the name that would be left if the server were killed now: copies the state, starts a
    // second server on the copy and logs in there. The former copy is removed first, so that
    // nothing of it remains.
    const auto kept = [&] {
        fs::remove_all(folder / "killed");
        fs::copy(folder / "state", folder / "killed", fs::copy_options::recursive);
        Server again({.State = folder / "killed"});
        Caller later(again.Address());
        later.LogIn("ada");
        return later.Call("user", "getAccountSettings").at("username");
    };
    {
        // Leaves room for 1000 more bytes, and the test relies on a change of name needing more.
        // The block ends the limit before kept() copies files, which would be subject to it as
        // well.
        const FullDisk full(fs::file_size(folder / "state/unfinished") + 1000);
        // The repetition must fail too. Remembering the first attempt as done would confirm a
        // change that isn't on the disk.
        for (const bool isResent : {false, true}) {
            const Json error = ChangeName(50, isResent).at("error");
            EXPECT_EQ(error.at("code"), 28001);
            EXPECT_THAT(Text(error.at("message")), HasSubstr("nicht gespeichert"));
        }
        EXPECT_EQ(client->Post(51, "user", "getAccountSettings", {}).at("error").at("code"), 28001)
            << "it would tell the new name";
    }
    EXPECT_NE(kept(), "Ada");
    // The same id as in the failed attempts. Success and not "same_name" shows that the change
    // they had made didn't stay.
    EXPECT_EQ(ChangeName(50, true).at("result").at("success"), true) << "there is room again";
    EXPECT_EQ(kept(), "Ada");
}

TEST_F(ServerTest, ForgetsPlayersWhoAreAbsentUntilSomebodyAsksForThem) {
    client->LogIn();
    const int64_t id = Whole(client->Call("user", "getAccountSettings").at("id"));
    client->Call("user", "changeUserName", {"Ada"});
    server->Visit([&](World& world) {
        const JsonObject* known = &world.Glance(id);
        // Gives a time an hour ahead instead of waiting for it.
        world.ForgetAbsent(std::chrono::steady_clock::now() + std::chrono::hours(1));
        // Only the address is compared, since the object behind it may be gone. Another address
        // means that the player was loaded anew.
        EXPECT_NE(&world.Glance(id), known);
        // A glance at a forgotten player brings only a part, without the cards. The full tree
        // comes with GetPlayer, which is therefore asked last.
        EXPECT_FALSE(world.Glance(id).contains("cards"));
        EXPECT_EQ(ReadProfile(world, id).Name, "Ada");
        EXPECT_TRUE(world.GetPlayer(id).Read().contains("cards"));
    });
    EXPECT_EQ(client->Call("user", "getAccountSettings").at("username"), "Ada");
}

// Handlers hold on to a part of the player's tree while what they call adds others.
TEST(WorldTest, PartsOfATreeStayWhereTheyAre) {
    World world({});
    // The second round checks the same on the tree as Revert left it.
    for (int call = 0; call < 2; ++call) {
        JsonObject& tree = world.GetShared("tree").Change();
        const JsonObject* first = &Object(tree, "first");
        // Enough entries that a container which moves its elements as it grows would have moved
        // the first.
        for (int other = 0; other < 100; ++other) Object(tree, std::to_string(other));
        EXPECT_EQ(first, &Object(tree, "first"));
        world.Revert();
    }
}

TEST_F(ServerTest, NoNumberIsTooLargeToBeAnswered) {
    client->LogIn();
    const std::tuple<const char*, const char*, JsonList> calls[] = {
        {"voting", "getTopList", {INT64_MAX, INT64_MAX}},
        {"seasonalEvents", "openCalendarEntry", {INT64_MIN, false}},
        {"util", "getLocalizationPart", {INT32_MIN, -1, nullptr, "English"}},
    };
    int id = 50;
    for (const auto& [source, method, parameters] : calls) {
        // A result and an error are equally welcome. Null would mean that no answer came.
        EXPECT_TRUE(client->Post(++id, source, method, parameters).is_object()) << method;
    }
}

TEST_F(ServerTest, SlowRequestsHoldUpNobody) {
    // Each of the 50 requests would wait ten minutes, and the fault is spent on them alone because
    // it names their path.
    server->AddFault({.Kind = FaultKind::Delay, .Call = "assets/manifest.xml", .Times = 50, .Seconds = 600});
    std::vector<std::unique_ptr<Engine::HttpClient>> others;
    for (int i = 0; i < 50; ++i) {
        others.push_back(std::make_unique<Engine::HttpClient>());
        others.back()->Send({.Url = server->Address() + "/assets/manifest.xml"});
        // Gets the transfer going without waiting for its end.
        others.back()->Poll();
    }
    // If waiting requests blocked the others, this login would hang.
    client->LogIn();
}

TEST(SessionsTest, AreForgottenWhenNobodyUsesThem) {
    Sessions sessions;
    Session& player = sessions.Begin();
    sessions.LogIn(player, 1000);
    // Copied, because the reference to the session is of no use once the session is forgotten.
    const std::string old = player.Id;
    const std::string stranger = sessions.Begin().Id;
    // Beginning a session also clears out old ones, judged by the time given here. After twelve
    // hours one with a login stays and one without goes.
    sessions.Begin(Session::Clock::now() + std::chrono::hours(12));
    EXPECT_TRUE(sessions.Find(old)) << "the game was in the background for a night";
    EXPECT_FALSE(sessions.Find(stranger)) << "who asks and doesn't log in isn't waited for";
    // After eight days the login no longer helps, but the session just begun must survive its own
    // clearing.
    const std::string later = sessions.Begin(Session::Clock::now() + std::chrono::days(8)).Id;
    EXPECT_FALSE(sessions.Find(old));
    EXPECT_TRUE(sessions.Find(later));
}

TEST_F(ServerTest, RepairsABrokenFileAndNamesWhatItCant) {
    client->LogIn();
    const Json id = client->Call("user", "getAccountSettings").at("id");
    server = nullptr;
    const fs::path world = "shared/world.json";
    // Relative paths, as the same ones are used under the state folder and under its copies.
    const fs::path player = "players/" + std::to_string(Whole(id)) + ".json";
    // Three kinds of damage at once: a broken file with a good copy, a good file with an empty
    // copy, and a file that is gone. One start has to cope with all of them.
    std::ofstream(folder / "state" / world) << "{";
    std::ofstream(folder / "state/copies" / player) << "";
    fs::remove(folder / "state/shared/accounts.json");
    server = std::make_unique<Server>(Options());
    Caller later(server->Address());
    later.LogIn();
    EXPECT_EQ(later.Call("user", "getAccountSettings").at("id"), id);

    server = nullptr;
    std::ofstream(folder / "state" / world) << "{";
    // Now the file and its copy are both broken, so nothing is left to repair from. The start has
    // to fail and name the file.
    std::ofstream(folder / "state/copies" / world) << "{";
    EXPECT_THAT([this] { Server again(Options()); },
                testing::ThrowsMessage<std::runtime_error>(testing::HasSubstr("world.json is no JSON")));
}

}  // namespace

}  // namespace DevServer
