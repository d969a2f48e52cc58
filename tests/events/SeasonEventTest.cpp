/*
 * Takes the season events and the calendar through chosen days of one year, from the first
 * announcement to the last minute. The server's date decides which event runs, and most tests
 * start twice: once to create the player, and again with enough experience to take part. They then
 * change the player's record on the server, tap through the popups, and compare these with the
 * manager's state. Delayed, changed or refused answers check what the player sees meanwhile. The
 * tests of records at the top need no game.
 */
#include <gmock/gmock.h>

#include "backend/Balance.h"
#include "cards/CardService.h"
#include "cards/ICardManager.h"
#include "cards/parts/ICardPartManager.h"
#include "devserver/Players.h"
#include "devserver/World.h"
#include "devserver/friends/Friends.h"
#include "engine/app/Application.h"
#include "events/season/CalendarEventPopup.h"
#include "events/season/SeasonEventManager.h"
#include "events/season/SeasonEventPopups.h"
#include "park/model/EffectMessages.h"
#include "tests/BackEnd.h"
#include "tests/Game.h"
#include "tests/tasks/Count.h"

using namespace Verantis::Pavilo;

namespace {

// Only the targets matter to the bars, so the other fields keep their defaults.
std::vector<VOSeasonEventReward> Steps(const std::vector<int>& targets) {
    std::vector<VOSeasonEventReward> steps;
    for (const int target : targets) steps.push_back({.Target = target});
    return steps;
}

TEST(SeasonEventRecordsTest, TheBarsFollowTheSteps) {
    const auto along = [](const std::vector<int>& targets, int progress) {
        return SeasonEventPopup::CalculateProgressBarValue(Steps(targets), progress);
    };
    EXPECT_FLOAT_EQ(along({100, 250, 500, 1000, 2000}, 0), 0);
    // The five steps stand at 0, 0.25, 0.5, 0.75 and 1. 400 has passed the second step and 150 of
    // the 250 up to the third, so the bar is at (1 + 0.6) / 4 = 0.4.
    EXPECT_FLOAT_EQ(along({100, 250, 500, 1000, 2000}, 400), 0.4F);
    EXPECT_FLOAT_EQ(along({100, 250, 500, 1000, 2000}, 2000), 1);
    // The bar has five places, so it is full at the fifth target although two more follow.
    EXPECT_FLOAT_EQ(along({1, 2, 3, 4, 5, 6, 7}, 5), 1) << "more steps than places";
    const auto equally = [](const std::vector<int>& targets, int progress) {
        return SeasonEventPopup2::CalculateProgressBarValue(Steps(targets), progress);
    };
    // 250 is a quarter of the way from 200 to 400, and (2 + 0.25) / 4 = 0.5625. The last target
    // fills the bar nevertheless.
    EXPECT_FLOAT_EQ(equally({100, 200, 400}, 250), 0.5625F);
    EXPECT_FLOAT_EQ(equally({100, 200, 400}, 400), 1);
    // Without steps there is nothing to divide by, and the bar stays empty.
    EXPECT_FLOAT_EQ(equally({}, 10), 0);
}

TEST(SeasonEventRecordsTest, RewardsComeAsShortTexts) {
    // Puts the text into a record as the back end would send it. It isn't escaped, so it must not
    // contain quotes.
    const auto read = [](const char* text) {
        return Engine::ReadJson<VOSeasonEventReward>(std::string(R"({"reward":")") + text + "\"}");
    };
    EXPECT_EQ(read("booster:3").Type, RewardType::Booster);
    EXPECT_EQ(read("card:1207").Value, 1207);
    EXPECT_EQ(read("card:1207").Type, RewardType::Card);
    EXPECT_EQ(read("coins:50").Type, RewardType::Money);
    EXPECT_EQ(read("coins:50").Value, 50);
    // A text without the colon is read as a reward of value 0 and doesn't make the reading fail.
    EXPECT_EQ(read("nonsense").Value, 0);
}

TEST(SeasonEventRecordsTest, TheWallIsClosedAtTheEndOfItsFirstRow) {
    // Only the size of the picture matters here, so the door has no widgets and an empty picture
    // of the given width.
    const auto place = [](int width) {
        return CalendarDoor{
            nullptr, nullptr,
            Engine::Sprite::Whole(std::make_shared<Engine::Texture>("door", Engine::Picture(width, 100)))};
    };
    EXPECT_EQ(CalendarEventPopup::FindSpare(std::vector(25, place(184))), 4);
    // A door 500 wide leaves no room for one of 300 beside it, so the first row ends after a
    // single door.
    EXPECT_EQ(CalendarEventPopup::FindSpare({place(500), place(300), place(300), place(80)}), 1);
    // Doors of the same width gave 4 above: the result depends on their number as well.
    EXPECT_EQ(CalendarEventPopup::FindSpare(std::vector(4, place(184))), 3) << "behind the three doors of one row";
}

class SeasonEventTest : public testing::Test {
protected:
    // The qualification is needed, as the member hides the free function of the same name.
    void SetDate(const std::string& date) { ::SetDate(game.Server, date); }
    void StartOn(const std::string& date) {
        SetDate(date);
        game.Start();
    }
    // Neither the event nor the calendar is for new players.
    void StartAgainOn(const std::string& date) {
        // StartOn() has to come first, since this changes a player who must exist. The next test
        // shows that 999 is not quite enough.
        SetExperience(game.Server, 1000);
        SetDate(date);
        game.Restart();
    }
    // Changes the server's record only. The client learns of it when it asks again, for example
    // when the event's button is tapped.
    void SetProgress(int64_t progress) {
        ChangePlayer(game.Server,
                     [=](auto& player) { DevServer::Object(player, "season_event")["progress"] = progress; });
    }

    Game game;
};

TEST_F(SeasonEventTest, NewPlayersFeedTheirAnimalsFirst) {
    // The picture of the event's currency never arrives, but the event itself has to be known all
    // the same.
    game.Server.AddFault({.Kind = DevServer::FaultKind::Drop, .Call = "assets/images/event/winter/currency.png"});
    StartOn("2027-12-05T12:00:00");
    // Without this wait the button could be missing just because the event hasn't arrived yet.
    game.Until("an event", [&] { return game.Service<SeasonEventManager>().GetEvent() != nullptr; });
    game.TapText("Shop");
    game.UntilShown("ShopWindow");
    EXPECT_FALSE(game.Shows("EventDecoTab")) << "What would it be?";
    game.Tap("ShopWindow/CloseButton");
    EXPECT_FALSE(game.Shows("SeasonEventButton"));
    SetExperience(game.Server, 999);
    Count(game, StatisticTypes::AnimalsFed, 5);  // A small task is done: that brings the fifth level.
    game.UntilShown("SeasonEventButton");
}

TEST_F(SeasonEventTest, ANewEventIsAnnouncedOnce) {
    StartOn("2027-12-05T12:00:00");
    StartAgainOn("2027-12-05T12:00:00");
    game.Until("a word", [&] { return game.ShowsTextWith("A new event: "); });
    game.TapText("Have a look");
    game.UntilShown("SeasonEventPopup");
    game.Restart();
    game.UntilShown("SeasonEventButton");
    // That something doesn't come can only be seen by giving it time. The button is there already,
    // so the client knows of the event and has had its chance to announce it.
    game.Wait(45);
    EXPECT_FALSE(game.ShowsTextWith("A new event: "));
}

TEST_F(SeasonEventTest, ThePlayerSeesHowFarTheyAre) {
    StartOn("2027-12-05T12:00:00");
    StartAgainOn("2027-12-05T12:00:00");
    game.UntilShown("SeasonEventButton");
    SetProgress(200);
    game.Tap("SeasonEventButton/Sparkle");
    game.Expect("SeasonEventPopup/Currency", "200");
    EXPECT_TRUE(game.ShowsText("Winter magic"));
    game.Wait(1);
    EXPECT_FALSE(game.ShowsText("Give presents")) << "To whom?";
    game.TapText("To the shop");
    game.UntilShown("ShopWindow");
    for (const char* bringsSnowflakes : {"Snowman", "Snowy fir", "Carousel"}) {
        EXPECT_TRUE(game.ShowsText(bringsSnowflakes)) << bringsSnowflakes;
    }
    game.Tap("ShopWindow/CloseButton");

    // The friendship begins while the popup is closed, so opening it again has to bring the button
    // that was missing before.
    game.Server.Visit([](DevServer::World& world) {
        DevServer::Befriend(world, world.Players().back(), DevServer::PlayerCalled(world, "Lena"));
    });
    game.Tap("SeasonEventButton/Sparkle");
    game.TapText("Give presents");
    game.Expect("Details/Title", "Lena");  // From here they are sent.
}

TEST_F(SeasonEventTest, PrizesAreToldWhenTheyAreReached) {
    StartOn("2027-12-05T12:00:00");
    StartAgainOn("2027-12-05T12:00:00");
    const auto& manager = game.Service<SeasonEventManager>();
    game.Until("an event", [&] { return manager.GetEvent() && !manager.GetEvent()->Cards.empty(); });
    // A copy, because each purchase below fetches the event anew, and the one read here may be
    // replaced.
    const std::vector<VOSeasonEventReward> prizes = manager.GetEvent()->Rewards;
    // Plays a purchase without the shop: the server gets the new progress, and the message about a
    // card of this event makes the client ask for it. Waiting for the progress keeps two purchases
    // in a row from running into each other.
    const auto buy = [&](int progress) {
        SetProgress(progress);
        PaymentSuccessMessage<BuyCardResponse> bought(game.Find("MainMenu"));
        bought.Response.Data = std::make_shared<VOCard>();
        bought.Response.Data->Id = manager.GetEvent()->Cards.front().Id;
        game.Service<IMessageBus>().Publish(bought);
        game.Until("the snowflakes", [&] { return manager.GetEvent()->Progress == progress; });
    };
    // One below the first target must not bring a banner.
    buy(prizes[0].Target - 1);
    game.Wait(3);
    EXPECT_FALSE(game.Shows("BannerNotification"));
    buy(prizes[0].Target);
    // Two targets are reached before the banner is shown, so it has to name both prizes together.
    buy(prizes[1].Target);
    game.UntilShown("BannerNotification");
    EXPECT_TRUE(game.ShowsTextWith("you get: " + prizes[0].Name() + ", " + prizes[1].Name()));
    game.TapText("Have a look");
    game.UntilShown("SeasonEventPopup");
    game.ClosePopup();

    buy(prizes[2].Target);
    game.UntilShown("BannerNotification");
    EXPECT_TRUE(game.ShowsTextWith("you get: " + prizes[2].Name()));
    game.Tap("SeasonEventButton/Sparkle");  // There it stands, too.
    game.UntilShown("SeasonEventPopup");
    game.ClosePopup();
    // Prizes that have been told, by the banner or in the popup, must not be announced again.
    game.Wait(30);
    EXPECT_FALSE(game.Shows("BannerNotification"));
}

TEST_F(SeasonEventTest, WhatALandmarkBringsCountsAtOnce) {
    StartOn("2027-01-12T12:00:00");
    const auto& manager = game.Service<SeasonEventManager>();
    game.Until("an event", [&] { return manager.GetEvent() != nullptr; });
    // The client doesn't know of the 200 yet, and nothing in the test asks for them. The message
    // about the landmark's 100 has to be enough to make the reward available.
    SetProgress(200);
    game.Service<IMessageBus>().Publish(
        ShowEffectMessage(game.Find("MainMenu"), EffectType::EventCurrencyEffect, Cell{}, 100));
    game.Until("enough for a reward", [&] { return manager.GetEvent()->CanExchange(); });
}

TEST_F(SeasonEventTest, TheEventsMoneyBuysARewardAndTheWayBackShowsWhatIsLeft) {
    StartOn("2027-04-15T12:00:00");
    StartAgainOn("2027-04-15T12:00:00");
    game.UntilShown("SeasonEventButton");
    SetProgress(100);
    game.Tap("SeasonEventButton/Sparkle");
    game.TapText("Choose a reward");
    game.Tap("SeasonEventChooseRewardPopup/SeasonEventRewardViewModel/Button");
    auto& manager = game.Service<SeasonEventManager>();
    // With the answer held back for 5 seconds, the checks below see what the client shows before
    // it is confirmed.
    game.Server.AddFault({.Kind = DevServer::FaultKind::Delay, .Call = "seasonalEvents.redeemReward", .Seconds = 5});
    game.TapText("Take it");
    // The reward costs 80, so 100 - 80 = 20 are left.
    EXPECT_EQ(manager.GetEvent()->Progress, 20) << "before the back end has booked it";
    game.Expect("SeasonEventPopup2/Currency", "20");
    // The target of 20 could just be paid, which would leave 0. The id of another event has to
    // prevent that.
    manager.RedeemReward(manager.GetEvent()->Id - 1, {.Target = 20});
    EXPECT_EQ(manager.GetEvent()->Progress, 20) << "a choice made before this event began";
}

TEST_F(SeasonEventTest, WhoCouldStillChooseARewardIsLedToItBeforeTheEnd) {
    StartOn("2027-04-17T12:00:00");
    StartAgainOn("2027-04-17T12:00:00");
    game.UntilShown("SeasonEventButton");
    game.Tap("SeasonEventButton/Sparkle");
    // Seeing the popup now gets the news of the event out of the way, so that the word after the
    // restart is the reminder.
    game.UntilShown("SeasonEventPopup2");
    SetProgress(100);
    game.Restart();
    game.Until("a word", [&] { return game.ShowsTextWith("You still have"); });
    game.TapText("Have a look");
    game.UntilShown("SeasonEventPopup2");
}

TEST(SeasonEventInSmallParkTest, TellsBeforeThePlayerCollectsWhenTheMainPrizeHasAHome) {
    // The small park needs a game of its own, because the fixture creates one with the default
    // settings.
    Game game({.Park = "small"});
    SetDate(game.Server, "2027-01-26T12:00:00");
    game.Start();
    SetExperience(game.Server, 1000);
    game.Restart();
    game.Tap("SeasonEventButton/Sparkle");
    game.UntilShown("SeasonEventPopup2");
    EXPECT_TRUE(game.ShowsTextWith("Seahorse: The home it needs is sold from level 16."));
}

TEST_F(SeasonEventTest, AllPartsOfTheMainPrizeLeadToTheCard) {
    StartOn("2027-04-15T12:00:00");
    StartAgainOn("2027-04-15T12:00:00");
    game.UntilShown("SeasonEventButton");
    const auto& manager = game.Service<SeasonEventManager>();
    const int prize = manager.GetEvent()->RewardCardId;
    // The pointer is kept for the whole test, and the counts read through it follow what the
    // client learns later.
    const CardPointer part = game.Service<ICardManager>().GetCard(prize);
    ChangePlayer(game.Server, [&](auto& player) {
        // Exactly as many parts as the card needs, so that exchanging them leaves 0.
        DevServer::List(DevServer::Object(player, "cards"), "parts") = {{{"id", prize}, {"count", *part->Parts}}};
    });
    game.Service<ICardPartManager>().RetrieveCardParts();
    game.Until("all parts", [&] { return part->Count() == part->Parts; });
    game.Tap("SeasonEventButton/Sparkle");
    game.Tap("SeasonEventPopup2/RewardPreview");
    game.TapText("Yes");
    game.Until("the card", [&] { return part->Count() == 0; });
    game.TapText("OK");
    game.Until("news of another one", [&] { return game.ShowsTextWith("Something new is here"); });
    game.Tap("SeasonEventButton/Sparkle");
    game.UntilShown("SeasonEventPopup2");
    EXPECT_NE(manager.GetEvent()->RewardCardId, prize) << "another one takes its place";
}

TEST_F(SeasonEventTest, TheMarketSellsOneStatueADay) {
    constexpr int Statue = 549;
    StartOn("2027-11-20T12:00:00");
    // Set between the two starts, so that the second one loads it. After the statue, 4,000 - 3,400
    // = 600 are left; the limit of 1,000 at the end leaves room for small income.
    ChangePlayer(game.Server, [](auto& player) { DevServer::Object(player, "balance")["balance"] = 4000; });
    StartAgainOn("2027-11-20T12:00:00");
    game.UntilShown("SeasonEventButton");
    game.Tap("SeasonEventButton/Sparkle");
    game.Expect("SeasonBuyEventPopup/ButtonLabel", "Buy for 3,400");
    game.Tap("SeasonBuyEventPopup/BuyButton");
    // With the one statue of the day sold, the event has nothing more to offer, and its button
    // goes.
    game.UntilGone("SeasonEventButton");
    EXPECT_EQ(game.Service<ICardManager>().GetCard(Statue)->Count(), 1);
    EXPECT_LT(game.Service<IBalanceProvider>().GetBalance().Default, 1000);
}

TEST_F(SeasonEventTest, TheShopFollowsTheEventsAlsoAfterAPause) {
    constexpr int Snowman = 554;
    StartOn("2027-11-28T12:00:00");
    auto& manager = game.Service<SeasonEventManager>();
    game.Until("an event", [&] { return manager.GetEvent() != nullptr; });
    // Only the server's time moves, and the game isn't restarted. Opening the popup makes the
    // client ask again and find that the event is over.
    game.Server.AdvanceTime(Engine::SecondsOfDay);
    manager.OpenPopup();
    game.Until("no event", [&] { return manager.GetEvent() == nullptr; });
    const auto hasSnowmen = [&] { return game.Service<ICardManager>().GetCard(Snowman)->InShop; };
    // Checked without waiting: the shop has to change together with the event.
    EXPECT_FALSE(hasSnowmen());
    game.Server.AdvanceTime(Engine::SecondsOfDay);
    manager.OpenPopup();
    game.Until("snowmen", hasSnowmen);
}

TEST_F(SeasonEventTest, ADoorThatTheBackEndRefusesIsClosedAgain) {
    StartOn("2027-12-05T12:00:00");
    StartAgainOn("2027-12-05T12:00:00");
    auto& manager = game.Service<SeasonEventManager>();
    game.Until("a calendar", [&] { return manager.CurrentCalendar() != nullptr; });
    // The doors' ids count up from that of the calendar, so the first of December has the id
    // itself and the fifth has 4 more.
    const int today = manager.CurrentCalendar()->Id + 4;
    // Looks the door up anew at each call, because an answer may replace the calendar.
    const auto state = [&] { return manager.CurrentCalendar()->Find(today)->CurrentOpenState; };
    int refused = 0;
    const auto listening = game.Service<Verantis::Core::IMessageBus>().Subscribe<CalendarDoorMessage>(
        &manager, [&](const CalendarDoorMessage& message) { refused += message.Content ? 0 : 1; });
    // Tomorrow's door is refused by the server. The message without content tells so, and today's
    // door must stay as it was.
    manager.OpenCalendarEntry(today + 1, false);
    game.Until("a word on the door", [&] { return refused == 1; });
    EXPECT_EQ(state(), VOCalendarEntry::OpenState::Openable);
    const auto coins = [&] { return game.Service<IBalanceProvider>().GetBalance().Default; };
    const int64_t before = coins();
    // The server does open the door, but its answer is emptied on the way. The client takes that
    // for a refusal at first and has to find out by asking again that the door is open and the
    // coins are booked.
    game.Server.AddFault({.Kind = DevServer::FaultKind::Change,
                          .Call = "seasonalEvents.openCalendarEntry",
                          .Message = R"({"data": null, "balance": null})"});
    manager.OpenCalendarEntry(today, false);
    game.Until("another word on it", [&] { return refused == 2; });
    game.Until("an open door", [&] { return state() == VOCalendarEntry::OpenState::Open; });
    game.Until("what lay behind it, though the answer doesn't tell", [&] { return coins() >= before + 200; });

    // A copy in which today's door is still shut stands for an answer sent before the door was
    // opened. Merging it with the present calendar must not shut the door again.
    VOCalendarEvent earlier = *manager.CurrentCalendar();
    earlier.Find(today)->CurrentOpenState = VOCalendarEntry::OpenState::Openable;
    earlier.KeepOpen(*manager.CurrentCalendar());
    EXPECT_EQ(earlier.Find(today)->CurrentOpenState, VOCalendarEntry::OpenState::Open) << "an answer that came late";
}

TEST_F(SeasonEventTest, AtMidnightTheCalendarBegins) {
    StartOn("2027-11-30T12:00:00");
    StartAgainOn("2027-11-30T23:58:30");
    EXPECT_FALSE(game.Shows("CalendarEventButton"));
    // From 23:58:30, 100 seconds lead to 00:00:10 on the first of December. The button has to
    // appear without a restart.
    game.Sleep(100);
    game.UntilShown("CalendarEventButton");

    game.Tap("CalendarEventButton");
    game.UntilShown("CalendarEventPopup/CalendarEventEntry");
    for (const auto& [door, answer] : {std::pair("2", "opens tomorrow"), std::pair("24", "opens on 24")}) {
        game.TapText(door);
        game.Until(answer, [&] { return game.ShowsTextWith(answer); });
    }
    setenv("TZ", "EST5", true);  // There the next door opens in the evening.
    // The C library takes over the changed variable only with this call.
    tzset();
    // It is now shortly after 12:00 UTC, and the second door opens at midnight UTC, in 11 hours
    // and 59 minutes. In the device's zone that is still the same day, so the text gives the hours
    // and not "tomorrow".
    game.Sleep(Engine::SecondsOfDay / 2.0);
    game.TapText("2");
    game.Until("the time", [&] { return game.ShowsTextWith("opens in 11h"); });
    game.Server.AdvanceTime(7 * Engine::SecondsOfDay);
    game.Server.AddFault(
        {.Kind = DevServer::FaultKind::Delay, .Call = "seasonalEvents.openCalendarEntry", .Seconds = 5});
    game.Tap("CalendarEventPopup/CalendarEventEntry/Button");  // Its day is over, but the client doesn't know.
    game.UntilShown("CalendarEventPopup/Loading");
    game.Expect("CalendarEventPopup/RewardText", "This door can't be opened right now. Please try again in a moment.");
    game.Press(Engine::Key::Escape);  // Leads back to the doors, like the button.
    auto& manager = game.Service<SeasonEventManager>();
    // The failed attempt has to make the client ask for the calendar again: seven days after the
    // first, the eighth door is today's.
    game.Until("the eighth day", [&] {
        return std::ranges::any_of(manager.CurrentCalendar()->Entries,
                                   [](const auto& entry) { return entry.IsToday() && entry.Name == "8"; });
    });
    game.Tap("CalendarEventPopup/CalendarEventEntry/Button");
    game.UntilShown("CalendarEventPopup/ConfirmPopup");
    // Each press closes the topmost popup only: first the question, then the calendar behind it.
    for (const char* left : {"CalendarEventPopup/ConfirmPopup", "CalendarEventPopup"}) {
        EXPECT_TRUE(game.Shows(left));
        game.Press(Engine::Key::Escape);
        game.UntilGone(left);
    }
}

// A slow answer finds the player in the park, or at the calendar again.
TEST_F(SeasonEventTest, WhatWasBehindADoorIsToldWhereverThePlayerIs) {
    StartOn("2027-12-13T12:00:00");
    StartAgainOn("2027-12-13T12:00:00");
    for (const bool comesBack : {false, true}) {
        // The 6 seconds leave time to close the calendar, and in the second round to open it
        // again, before the present is known.
        game.Server.AddFault(
            {.Kind = DevServer::FaultKind::Delay, .Call = "seasonalEvents.openCalendarEntry", .Seconds = 6});
        game.Tap("CalendarEventButton");
        game.TapText(comesBack ? "14" : "13");
        game.UntilShown("CalendarEventPopup/Loading");
        game.Press(Engine::Key::Escape);
        game.UntilGone("CalendarEventPopup");
        if (comesBack) game.Tap("CalendarEventButton");
        game.Until("the present", [&] { return game.ShowsTextWith("you find:"); });
        // In the park the present is told without the calendar's text; whoever has come back reads
        // it there.
        EXPECT_EQ(game.Shows("CalendarEventPopup/RewardText"), comesBack);
        // Each door opens once, so the second round needs the next day and its door.
        if (!comesBack) StartAgainOn("2027-12-14T12:00:00");
    }
}

TEST_F(SeasonEventTest, RewardsOfAnEventThatIsOverAreNotOnOfferAnyLonger) {
    StartOn("2027-05-30T12:00:00");
    StartAgainOn("2027-05-30T23:58:30");
    game.UntilShown("SeasonEventButton");
    SetProgress(100);
    game.Tap("SeasonEventButton/Sparkle");
    // The first round leaves the choice by Escape and has to find its button again. The second
    // leaves it open, so that the event ends behind it.
    for (int time = 0; time < 2; ++time) {
        game.TapText("Choose a reward");
        game.UntilShown("SeasonEventChooseRewardPopup");
        if (time == 0) game.Press(Engine::Key::Escape);  // Leads back like the button.
    }
    // Leads past midnight, to 00:00:10 on the 31st. Both the open choice and the event's button
    // have to go by themselves.
    game.Sleep(100);
    game.UntilGone("SeasonEventChooseRewardPopup");
    game.UntilGone("SeasonEventButton");
}

TEST_F(SeasonEventTest, WhatIsBrokenInTheAnswersCostsOnlyThat) {
    StartOn("2027-12-05T12:00:00");
    StartAgainOn("2027-12-05T12:00:00");
    auto& manager = game.Service<SeasonEventManager>();
    const auto answer = [&](const char* call, const std::string& text) {
        game.Server.AddFault({.Kind = DevServer::FaultKind::Change, .Call = call, .Message = text});
    };
    game.UntilShown("SeasonEventButton");
    // A number and an unknown text among the rewards, an empty card and an id of -1: each can be
    // dropped without losing the event, whose popup still has to open.
    answer(
        "seasonalEvents.getSeasonalEvents",
        R"([{"id":1,"name":"?","skin":"harvest","rewards":[5,{"reward":"x"}],"cards":[null],"buyable":[{"card_id":-1,"max":1,"max_total":1}]}])");
    manager.OpenPopup();
    game.UntilShown("SeasonBuyEventPopup");
    game.UntilGone("SeasonBuyEventPopup");  // Its time is over, and it sells nothing.
    // The answer claims success, but no entry in it can be used. The player has to be told that
    // the door stays shut instead of waiting for a present.
    answer("seasonalEvents.openCalendarEntry", R"({"result":0,"data":{"calendar":{"entries":[null,{"id":"x"}]}}})");
    game.Expect("CalendarEventButton/Door", "Door 5");  // The device has another date.
    game.Tap("CalendarEventButton");
    game.Tap("CalendarEventPopup/CalendarEventEntry/Button");
    game.TapText("Yes");
    game.Expect("CalendarEventPopup/RewardText", "This door can't be opened right now. Please try again in a moment.");
    game.Press(Engine::Key::Return);
    game.UntilGone("CalendarEventPopup/RewardPopup");
    // Return has closed the message only, and the calendar behind it can still be used.
    EXPECT_TRUE(game.Shows("CalendarEventPopup"));
}

}  // namespace
