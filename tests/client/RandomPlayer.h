/*
 * Plays the client by chance against a back end in the same process and fails on logged errors,
 * obeyed markup or lost belongings. The constructor enriches the player's world and restarts the
 * client on it. Live then loops: perhaps a fault, one deed from DoAnything, a resume if time
 * stands still, a few frames, then the checks. It ends with faults cleared and ComeToRest, after
 * which ExpectToHaveAll can compare client and back end. Deeds draw from the one generator and are
 * mostly noted in a short list that failures print.
 */
#pragma once

#include <deque>
#include <random>
#include <set>

#include "core/GamePausedMessage.h"
#include "core/IGameRestarter.h"
#include "core/Initializer.h"
#include "core/MessageBus.h"
#include "core/SimTickMessage.h"
#include "devserver/Players.h"
#include "devserver/calls/Level.h"
#include "devserver/friends/Friends.h"
#include "devserver/guilds/GuildLife.h"
#include "engine/base/Log.h"
#include "engine/data/Text.h"
#include "engine/widgets/Button.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/TextInput.h"
#include "tests/park/placement/PlacingPlayer.h"
#include "ui/OpenView.h"
#include "ui/popups/PopupManager.h"
#include "ui/tools/TestConsole.h"

namespace Verantis::Pavilo {

constexpr const char* Windows[] = {"FriendsWindow",     "GuildWindowBase",  "TradeWindow",    "VotingHighscoreWindow",
                                   "HighscoreWindow",   "SettingsWindow",   "AdvisorWindow",  "BankWindow",
                                   "AchievementWindow", "StatisticsWindow", "BreedingWindow", "MuseumWindow",
                                   "GiftShopWindow",    "BoosterWindow",    "ShopWindow",     "TaskCollectionsWindow"};
// The markup is what makes the name traceable: LookForMarkup searches label texts for exactly this
// string.
constexpr const char* Eve = "[b]Eve<br>";  // Who would like to be seen.

// Somebody who has everything, many friends and a guild, and taps whatever there is while the back end misbehaves.
// Whatever comes of it, the game goes on, and nothing reaches the log that would end it on phones.
//
//     DEEDS=500 build/test/tests --gtest_filter='RandomPlayer*' --gtest_random_seed=7     # somebody else, for longer
//     TODAY=2026-11-20 build/test/tests …                                                 # on another day of the year
class RandomPlayer : public PlacingPlayer {
protected:
    // The seed is the test run's own, so the same seed replays the same draws. The default seed 0
    // gives the sequence of seed 1, because this generator replaces 0 by 1.
    RandomPlayer() : chance(static_cast<unsigned>(GTEST_FLAG_GET(random_seed))) {
        game.Server.Visit([this](DevServer::World& world) {
            if (!std::getenv("TODAY")) {  // Among all days, one with a calendar of doors.
                // The difference between the wanted time and now is added, so an offset that is
                // already there stays in the sum.
                world.TimeOffset += DateTime::Parse("2026-12-10 12:00:00")->UnixSeconds() - world.Now();
            }
            world.HasCalendar = true;
            const int64_t id = game.Service<IUserManager>().User()->Id;
            MakeRich(Named(world, id, "You"));
            std::vector<int64_t> others;
            // The world must have at least twenty neighbours, as the index is used unchecked.
            for (size_t each = 0; each < 20; ++each) {
                others.push_back(DevServer::Whole(DevServer::Neighbours(world)[each].at("id")));
            }
            // Names that upset careless text handling: markup, a right-to-left override before
            // Hebrew and Arabic letters, three styles of placeholder, and a character beyond the
            // basic plane with Chinese after it.
            for (const char* name : {Eve, "\u202E\u05D0\u0628\u0627", "%%name%% $name {0}", "\U0001F981\u4F60\u597D"}) {
                others.push_back(world.AddPlayer());
                Named(world, others.back(), name);
            }
            DevServer::MeetGuilds(world);
            DevServer::Guild guild = DevServer::Guild::All(world).front();
            // The guild carries the marked name too, so labels that show guilds are tested like
            // those that show players.
            guild.Table()["name"] = Eve;
            // The player joins before the 24 others and so has a place whatever the size of the
            // guild. The others all become friends, but join only while there is room, which is
            // asked again before each.
            guild.Join(id, DevServer::Rank::Coleader);
            for (const int64_t other : others) {
                DevServer::Befriend(world, other, id);
                if (!guild.IsFull()) guild.Join(other, DevServer::Rank::Member);
            }
        });
        // The client already had its user when the world was changed, so it has to start again to
        // load the new state.
        BeginAgain();
    }
    static DevServer::JsonObject& Named(DevServer::World& world, int64_t id, const char* name) {
        // The reference returned at the end points into this changed row, which lets MakeRich go
        // on editing the same player within one visit.
        DevServer::JsonObject& player = world.GetPlayer(id).Change();
        DevServer::JsonObject& account = DevServer::Object(player, "account");
        account["username"] = name;
        account["username_validated"] = account["friend_feature_enabled"] = true;
        return player;
    }
    static void MakeRich(DevServer::JsonObject& player) {
        DevServer::Object(player, "level")["xp"] = DevServer::ExperienceOf(25);
        DevServer::Object(player, "balance")["balance"] = 10'000'000;
        DevServer::Object(player, "balance")["balance_premium"] = 100'000;
    }
    void BeginAgain() { game.Restart(); }
    // DEEDS replaces the usual number wherever it is asked for: 500 makes Live do 500 deeds
    // instead of 80, and makes BrokenAnswers distort an answer 500 times instead of once. Text
    // that is no number counts as 0.
    static int Deeds(int usual) { return std::getenv("DEEDS") ? std::atoi(std::getenv("DEEDS")) : usual; }
    // Yields 0 to end - 1. An end of 0 would divide by zero, so lists that may be empty are
    // checked before OneOf gets them.
    unsigned Below(size_t end) { return static_cast<unsigned>(chance() % end); }
    template <class List>
    auto& OneOf(List& list) {
        return list[Below(std::size(list))];
    }

    // --- What the player sees

    bool IsAtEase() {
        // Gates opened windows, visits and new one-off faults, which are thus not added in the
        // middle of a start.
        return game.Shows("MainMenu") && !game.Shows("LoadingScreen") && game.Service<IInitializer>().AllInitialized();
    }
    // Finds the widgets that a tap at their centre would really hit. One that lies under a popup
    // fails the hit test and is left out, so a deed can't do what a player couldn't.
    template <class T>
    std::vector<T*> InReach() {
        const Application& application = Application::Current();
        std::vector<T*> all;
        for (T* each : application.GetInterface().Host().GetAllBelow<T>()) {
            const Vector2 place = PlaceOf(*each);
            // The far edges are excluded: x = 1279.5 is on the screen, x = 1280 is not.
            const bool isOnScreen = place.x >= 0 && place.x < Width && place.y >= 0 && place.y < Height;
            if (!isOnScreen || !each->Host().ActiveInHierarchy()) continue;
            if (application.GetInput().WidgetAt(place) == &each->Host()) all.push_back(each);
        }
        return all;
    }
    static Vector2 PlaceOf(const Widget& widget) {
        return Application::Current().GetInterface().GetCamera().WorldToScreen(widget.WorldBounds().center);
    }
    // The control with the view around it.
    static std::string PathOf(const SceneObject& control) {
        // Climbs to the nearest ancestor that is a view and skips the levels between. Without one
        // it ends at the root, and a control without a parent gives its bare name. A button Buy
        // deep inside BankWindow becomes BankWindow/Buy.
        const SceneObject* view = control.Parent();
        while (view && view->Parent() && !view->Get<View>()) view = view->Parent();
        return (view ? view->Name() + "/" : "") + control.Name();
    }
    void TellOfErrors() {
        // The exchange empties the list, so an error is reported once and not again after the next
        // deed.
        for (const std::string& error : std::exchange(game.Errors, {})) {
            ADD_FAILURE() << error << "\nafter: " << Join({deeds.begin(), deeds.end()}, "; ");
        }
    }
    // What others write is text and nothing else.
    void LookForMarkup() {
        for (const Label* label : Application::Current().GetInterface().Host().GetAllBelow<Label>()) {
            const bool obeys = label->Style().Markup && label->Text().find(Eve) != std::string::npos;
            // The insertion succeeds once per path, so a label that stays open for many rounds
            // fails the test once. It is tried only for labels that obey.
            if (obeys && misled.insert(PathOf(label->Host())).second) ADD_FAILURE() << PathOf(label->Host());
        }
    }

    // --- What the player does

    void Note(const std::string& deed) {
        constexpr size_t Remembered = 12;
        deeds.push_back(deed);
        // Adding comes before dropping: the thirteenth deed pushes out the first, and twelve
        // remain.
        if (deeds.size() > Remembered) deeds.pop_front();
    }
    void TapAnything() {
        const auto buttons = InReach<Button>();
        // While nothing can be tapped, as during loading, the frames let the game move on.
        if (buttons.empty()) return game.Step(5);
        const Button& button = *OneOf(buttons);
        // Noted before the tap, so that an error caused by it is reported with this deed in the
        // list.
        Note("tap " + PathOf(button.Host()));
        game.TapAt(PlaceOf(button));
    }
    void WriteAnywhere() {
        // Besides plain input: a negative number, one of 20 digits that overflows 64 bits,
        // mismatched tags with a format specifier, a control character and a line break.
        static constexpr const char* Texts[] = {"Lena",
                                                "7",
                                                "-1",
                                                "99999999999999999999",
                                                "[b]%s</b>\u202E\u05D0\u0628",
                                                "\U0001F981\u4F60 \x01\n[color=red]"};
        const auto inputs = InReach<TextInput>();
        if (inputs.empty()) return TapAnything();
        const TextInput& input = *OneOf(inputs);
        Note("write into " + PathOf(input.Host()));
        // Type names no field, so the tap has to choose it first.
        game.TapAt(PlaceOf(input));
        Application::Current().GetInput().Type(OneOf(Texts));
        game.Step();
    }
    void Open(const std::string& window) {
        Note("open " + window);
        OpenView(game.Service<IMessageBus>(), window);
        game.Wait(0.5);
    }
    void LoseTheNetwork() {
        Note("lose the network");
        game.Server.AddFault({.Kind = FaultKind::Drop, .Times = -1});
        // Waits 1 to 20. ClearFaults then ends the outage, and with it whatever faults Live had
        // added that were not yet used up.
        game.Wait(1 + Below(20));
        game.Server.ClearFaults();
    }
    virtual void BecomeSomebodyElse() {
        Note("become somebody else");
        // The accounts go before the restart, so the next start meets a back end that has none of
        // them.
        game.Server.Visit([](DevServer::World& world) { world.GetShared("accounts").Change().clear(); });
        game.Service<IGameRestarter>().RestartGame();
    }
    void Run(const std::string& command) {
        Note(command);
        Core::TestConsole::Run(command);
    }
    void StayInTheGame() {
        const Application& application = Application::Current();
        // A time scale of 0 means that the game stands still. Without the returning focus, the
        // remaining deeds would be spent on a stopped game.
        if (application.Time.TimeScale() > 0) return;
        Note("come back after leaving the zoo");
        application.Focused(true);
    }
    void LeaveForAWhile() {
        // In seconds, from 20 to 400 days, so that absences shorter than an hour, longer than a
        // day and longer than a year occur.
        static constexpr double Whiles[] = {
            20, 600, 9 * SecondsOfHour, 2 * SecondsOfDay, 70 * SecondsOfDay, 400 * SecondsOfDay};
        Note("come back to the game");
        game.GoAway(OneOf(Whiles));
    }
    virtual void DoAnything() {
        // One draw from 0 to 99 decides, and the bounds are tried in rising order, so the distance
        // between two is the chance in percent. A 20 opens a window at ease. Otherwise it falls
        // through both guarded lines and becomes a tap, like 26 to 99.
        const unsigned deed = Below(100);
        if (deed < 1) return BecomeSomebodyElse();
        if (deed < 2) return LoseTheNetwork();
        if (deed < 4) return Note("restart"), game.Service<IGameRestarter>().RestartGame();
        if (deed < 6) return Note("an hour later"), game.Server.AdvanceTime(SecondsOfHour);
        if (deed < 7) return Note("a day later"), game.Server.AdvanceTime(SecondsOfDay);
        if (deed < 8) return LeaveForAWhile();
        if (deed < 9) return Note("escape"), game.Press(Engine::Key::Escape);
        if (deed < 14) return WriteAnywhere();
        if (deed < 18) return game.TapAt({static_cast<float>(Below(Width)), static_cast<float>(Below(Height))});
        if (deed < 25 && IsAtEase()) return Open(OneOf(Windows));
        if (deed < 26 && IsAtEase()) return Run("visit " + std::to_string(1 + Below(20)));
        TapAnything();
    }

    // The parameter hides the member of the same name here. The loop counts the parameter down,
    // while Note fills the member.
    void Live(int deeds) {
        constexpr FaultKind Kinds[] = {FaultKind::Exception, FaultKind::Refuse, FaultKind::Delay, FaultKind::Lose,
                                       FaultKind::Drop,      FaultKind::Cut,    FaultKind::Twice};
        for (int deed = deeds; deed > 0; --deed) {
            if (IsAtEase() && Below(5) == 0) {
                const FaultKind kind = OneOf(Kinds);
                Note(EnumName(kind));
                // The fault goes in before the deed, so that requests made by the deed can meet
                // it. It counts for 1 to 3 times.
                game.Server.AddFault({.Kind = kind, .Times = 1 + static_cast<int>(Below(3)), .Seconds = 0.5});
            }
            DoAnything();
            StayInTheGame();
            game.Step(static_cast<int>(Below(10)));
            TellOfErrors();
            LookForMarkup();
        }
        // Faults must be gone first, or coming to rest could wait for answers that get lost.
        game.Server.ClearFaults();
        ComeToRest();
    }

    // --- The end: at home, without a window and with empty hands, with all news read

    void ComeToRest() {
        // Calm has to last for 61 frames in a row, since a popup or a loading screen may still
        // follow. Anything found open sets the count back to 0.
        int calmFrames = 0;
        game.Until("calm", [&] {
            game.Step();
            // LeaveWhatIsOpen stands first because it also acts. The menu is looked at only when
            // there was nothing to leave.
            const bool isCalm = !LeaveWhatIsOpen() && game.Shows("MainMenu");
            calmFrames = isCalm ? calmFrames + 1 : 0;
            return calmFrames > 60;
        });
    }
    // What may not be left without an answer gets one.
    void LeavePopup(bool canBeDismissed) {
        if (canBeDismissed) return game.Press(Engine::Key::Escape);
        // A choice is made before the button is tapped, in case the button waits for it. The
        // buttons are then looked up anew, as the tap may have changed them.
        if (const auto choices = InReach<Toggle>(); !choices.empty()) game.TapAt(PlaceOf(*choices.front()));
        if (const auto buttons = InReach<Button>(); !buttons.empty()) game.TapAt(PlaceOf(*buttons.back()));
    }
    // False: there is nothing.
    bool LeaveWhatIsOpen() {
        // Deals with one thing per call, and ComeToRest calls it every frame. Popups come before
        // the loading screen because one that lies over it may need an answer before loading goes
        // on. True may also mean that there is nothing to do but wait.
        PopupManager* popups = PopupManager::Instance();
        if (popups && popups->HasOpenPopup()) {
            if (popups->IsOverlayShown()) LeavePopup(popups->CanDismissPopup());  // It appears once hands are at rest.
        } else if (game.Shows("LoadingScreen")) {
            return true;
        } else if (!game.Service<IInstanceManager>().IsOwn()) {
            Core::TestConsole::Run("home");
        } else if (Navigator::IsWindowOpen()) {
            game.Service<IMessageBus>().Publish(CloseCurrentWindowMessage(&game.Service<InputManager>()));
        } else if (!game.Service<InputManager>().IsDefaultInputMode()) {
            game.Service<InputManager>().StopInputMode(InputModeStop::Cancel);
        } else {
            return false;
        }
        return true;
    }
    static Belongings CardsAndMoney(Belongings all) {
        // Works on its own copy. Keys that begin with "card" and the key "money" stay, everything
        // else is left out of the comparison.
        std::erase_if(all, [](const auto& each) { return !each.first.starts_with("card") && each.first != "money"; });
        return all;
    }
    void ExpectToHaveAll() {
        auto& bus = game.Service<IMessageBus>();
        for (int minute = 0; minute < 2; ++minute) {  // A payment may come late, and more cards a minute after it.
            game.Sleep(60);
            // After the minute has passed, the client is told that it resumed and that time
            // ticked, and ComeToRest answers whatever that brings up.
            bus.PublishToAll(GameResumedMessage(&game.Service<InputManager>()));
            bus.PublishToAll(SimTickMessage(&game.Service<InputManager>()));
            ComeToRest();
        }
        const auto client = [this] { return CardsAndMoney(InTheClient()); };
        const auto backEnd = [this] { return CardsAndMoney(InTheBackEnd()); };
        // Both sides are read anew up to 100 times, 0.2 apart, and the wait ends as soon as they
        // agree. Requests on their way thus get time to arrive.
        for (int tries = 0; tries < 100 && client() != backEnd(); ++tries) game.Wait(0.2);
        const std::string after = "after: " + Join({deeds.begin(), deeds.end()}, "; ");
        // Asked in both directions, so a surplus on either side counts, be it in the client or in
        // the back end.
        EXPECT_EQ(Beyond(client(), backEnd()), Beyond(backEnd(), client()))
            << "The client, and then the back end, " << after;
        // Looks at the unfiltered belongings, because CardsAndMoney would have removed this key.
        EXPECT_FALSE(InTheClient().contains("object 0")) << "Only the client knows it, " << after;
    }

    // Bounds for InReach and for taps at random points, so they have to match the size of the
    // game's screen.
    static constexpr int Width = 1280;
    static constexpr int Height = 720;
    // The single source of chance. One more draw anywhere changes all that follows for the same
    // seed.
    std::minstd_rand chance;
    std::deque<std::string> deeds;  // The last ones.
    std::set<std::string> misled;
};

}  // namespace Verantis::Pavilo
