// The other tabs of the advisor: the log of what has happened, and tips.
#include <gtest/gtest.h>

#include "tasks/TipManager.h"
#include "tests/BackEnd.h"
#include "tests/Game.h"

namespace Verantis::Pavilo {
namespace {

TEST(SystemLog, IsAskedForPageByPage) {
    Game game;
    game.Start();
    ChangePlayer(game.Server, [](DevServer::JsonObject& player) {
        DevServer::JsonList& journal = DevServer::List(player, "journal");
        // With the two entries after the loop, 43 are added at the end of the journal. The log
        // begins with the end of the list, which is why level 1 stands on the last of three pages.
        for (int day = 1; day <= 41; ++day) {
            journal.push_back(DevServer::JsonObject{{"type", "level_up"},
                                                    {"params", {{"level", std::to_string(day)}}},
                                                    {"created", "2026-12-24 18:00:00"}});
        }
        journal.push_back(DevServer::JsonObject{
            {"type", "help"}, {"params", {{"friend", "007"}}}, {"created", "2026-12-24 18:00:00"}});
        journal.push_back(DevServer::JsonObject{
            {"type", "achievement"}, {"params", {{"coins", "12500"}}}, {"created", "2026-12-24 18:00:00"}});
    });
    game.Tap("AdvisorButton");
    game.Tap("AdvisorTabs/LogTab");
    game.Until("the latest", [&] { return game.ShowsText("You have won a trophy and 12,500 coins."); });
    EXPECT_TRUE(game.ShowsText("007 has helped in your zoo."));
    game.Expect("PagerLabel", "1/3");
    game.Tap("SystemLogWindow/NextButton");
    game.Tap("SystemLogWindow/NextButton");
    game.Until("the first", [&] { return game.ShowsText("You have reached level 1."); });
    game.Expect("PagerLabel", "3/3");

    // An answer that is none leaves the page as it is.
    using enum DevServer::FaultKind;
    // The third answer has a believable total and offset, but its data is the number 7 instead of
    // a list. The pager must not take over one half of such an answer.
    const DevServer::Fault faults[] = {{.Kind = Exception},
                                       {.Kind = Garbage},
                                       {.Kind = Change, .Message = R"({"data": 7, "total": 41, "offset": 40})"}};
    // A copy, because the call is filled in and the array is constant.
    for (DevServer::Fault fault : faults) {
        fault.Call = "user.getSystemNotifications";
        game.Server.AddFault(fault);
        game.Tap("SystemLogWindow/PrevButton");
        game.Wait(1);
        game.Expect("PagerLabel", "3/3");
    }
    // Both numbers are below zero, yet the label has to read 1/1: neither the page nor the count
    // of pages may fall below one.
    game.Server.AddFault(
        {.Kind = Change, .Call = "user.getSystemNotifications", .Message = R"({"total": -5, "offset": -9})"});
    game.Tap("SystemLogWindow/PrevButton");
    game.Expect("PagerLabel", "1/1");
    // Leaving the tab and coming back asks for the log again, which brings back the true count.
    game.Tap("AdvisorTabs/TaskTab");
    game.Tap("AdvisorTabs/LogTab");
    game.Expect("PagerLabel", "1/3");
}

TEST(Tips, AreReadAsFarAsTheyCanBe) {
    Game game;
    game.Start();
    // Opens the advisor anew each time, so the window has to be closed before the next call.
    const auto show = [&game](const char* tips) {
        game.Service<ITipManager>().Load(Engine::Xml::Parse(tips, "test"));
        game.Tap("AdvisorButton");
        game.Tap("AdvisorTabs/TipTab");
        game.UntilShown("TipWindow");
        game.Wait(0.5);
    };
    // Two of the four elements count: the first has no loca, and the third is called tip instead
    // of tipp. Params without a value do no harm to the tip "one".
    show("<tipps><tipp/><tipp><loca>one</loca><params key='a'/></tipp><tip/><tipp><loca>two</loca></tipp></tipps>");
    EXPECT_EQ(game.Service<ITipManager>().GetTips().size(), 2U);
    game.Expect("TipTitle", "one_title");
    game.TapText("two_title");
    game.Expect("TipText", "two_content");
    game.Press(Engine::Key::Escape);
    game.UntilGone("TipWindow");
    // An empty list must clear the title, not leave that of an earlier tip.
    show("<tipps/>");
    EXPECT_EQ(game.Read("TipTitle"), "");
    std::erase_if(game.Errors,
                  [](const auto& error) { return error.starts_with("[Loca]"); });  // Its texts are invented.
}

}  // namespace
}  // namespace Verantis::Pavilo
