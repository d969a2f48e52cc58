// Plays the game without a window, by commands on the standard input. See Commands below.
#include <gtest/gtest.h>
#include <poll.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <functional>
#include <iomanip>
#include <iostream>
#include <sstream>
#include <thread>
#include <vector>

#include "cards/ICardManager.h"
#include "core/MessageBus.h"
#include "devserver/Life.h"
#include "devserver/Players.h"
#include "devserver/World.h"
#include "devserver/calls/Cards.h"
#include "devserver/calls/Level.h"
#include "devserver/calls/Notifications.h"
#include "devserver/events/MiniEvents.h"
#include "devserver/friends/Friends.h"
#include "devserver/guilds/GuildLife.h"
#include "engine/app/Application.h"
#include "engine/data/DateTime.h"
#include "engine/data/Files.h"
#include "engine/device/Links.h"
#include "engine/draw/Camera.h"
#include "engine/draw/Renderer.h"
#include "engine/widgets/Interface.h"
#include "engine/widgets/Label.h"
#include "park/model/CameraMessages.h"
#include "park/model/IInstanceManager.h"
#include "park/model/ParkObjectDataProvider.h"
#include "park/model/RenderModules.h"
#include "park/model/SpatialModule.h"
#include "park/placement/CardPlacementInputMode.h"
#include "park/view/GameEntityEditorComponent.h"
#include "park/view/ParkInputComponent.h"
#include "park/view/camera/CameraComponent.h"
#include "park/view/menu/ContextMenu.h"
#include "park/view/pins/PinLayer.h"
#include "social/voting/ScreenshotUtil.h"
#include "tests/BackEnd.h"
#include "tests/Game.h"
#include "ui/OpenView.h"
#include "ui/hud/PictureModeMessages.h"
#include "ui/parts/TutorialButton.h"
#include "ui/popups/IBackendNotificationManager.h"
#include "ui/tools/TestConsole.h"

using namespace Verantis;
using namespace Verantis::Pavilo;

namespace {

constexpr const char* Introduction =
    R"(look [tutorial] [PARK] [WIDTH] [HEIGHT] [LANGUAGE]: plays without a window, by commands, one a line. New players begin
with a small park; usual has something of everything. After a change of the back end the client begins anew.

look at ADDRESS NAME [WIDTH] [HEIGHT] [LANGUAGE]: plays as NAME in the world of a devserver that runs already, beside
others and in real time, also while no command comes. What changes the back end is done there: devserver --help
)";

using Run = std::function<void(Game& game, std::istream& in)>;
// One line of the table below. The name is cut from the usage, so the help and the word that Obey
// looks for cannot differ.
struct Command {
    std::string Usage;  // Its name, then what it takes.
    const char* Explanation;
    Run Do;

    // "tap CONTROL" gives "tap". For "back" there is no blank to find, and substr then takes the
    // whole text.
    std::string Name() const { return Usage.substr(0, Usage.find(' ')); }
};

// Turns a function with typed parameters into a Run that reads them from the rest of the line. A
// string takes one word, up to the next blank, and a bool is read as 0 or 1. Words left over are
// ignored. Commands with optional or longer arguments read the stream themselves.
template <class... Arguments>
Run Taking(std::function<void(Game&, Arguments...)> run) {
    return [run = std::move(run)](Game& game, std::istream& in) {
        std::tuple<std::decay_t<Arguments>...> values;
        const auto read = [&](auto& value) {
            // A word that does not parse ends here too, as "abc" for a number. Obey prints the
            // message behind the line, and the command has not begun.
            if (!(in >> value)) throw std::runtime_error("something is missing");
        };
        // The fold over the comma reads from left to right, so the values come in the order of the
        // parameters.
        std::apply([&](auto&... each) { (read(each), ...); }, values);
        std::apply([&](auto&... each) { run(game, each...); }, values);
    };
}
// The parameter types are deduced from the lambda by std::function. It therefore must not be
// generic, has to take Game& first and must return nothing, or it does not match Taking.
template <class Lambda>
Run With(Lambda run) {
    return Taking(std::function(std::move(run)));
}

// The remaining line with its inner blanks but without those in front; empty if nothing is left.
std::string Rest(std::istream& in) {
    std::string text;
    std::getline(in >> std::ws, text);
    return text;
}
// A missing finger is no error: the value stays 0, so "press 100 200" uses finger 0.
int Finger(std::istream& in) {
    int finger = 0;
    in >> finger;
    return finger;
}
Engine::Vector2 Place(std::istream& in) {
    Engine::Vector2 place;
    in >> place.x >> place.y;
    return place;
}
Engine::Application& App() { return Engine::Application::Current(); }

// Cells count y upwards where the world has a negative z, so cell 12, 8 is looked at as {12, 0,
// -8}. Where turns the sign back.
void LookAt(Game& game, float x, float y, float size) {
    Engine::Camera& eye = *Engine::Camera::Watching(Engine::Layer::Park);
    game.Service<Core::IMessageBus>().Publish(FocusTransformMessage(&eye, {x, 0, -y}));
    // Sizes from 6 to 20 keep the usual restriction, others lift it. As it is assigned at each
    // call, a later look at size 10 brings the restriction back.
    App().Scene.FindComponent<CameraComponent>()->IgnoreZoomRestriction = size > 20 || size < 6;
    eye.SetSize(size);
}

// By its kind or, if it is nobody's property, by its picture.
GameEntityPointer FindEntity(Game& game, const std::string& name) {
    for (const GameEntityPointer& entity : game.Service<IInstanceManager>().Current().EntityManager->GetEntities()) {
        const auto* data = entity->GetModule<ParkObjectDataProvider>();
        // With several of the same kind the first in the list is taken. Only an entity without the
        // data module is compared by its sprite's name.
        if ((data ? data->GameObjectType() : entity->Renderer->SpriteName) == name) return entity;
    }
    throw std::runtime_error("there is none in the park");
}

void Find(Game& game, const std::string& name, float size) {
    const GameEntityPointer entity = FindEntity(game, name);
    LookAt(game, entity->Spatial->X(), entity->Spatial->Y(), size);
}

// A missing layer, a type without a sign and a sign without a middle all end in the same error.
// The middle is a place in the world, and the park's camera turns it into the screen position that
// a tap needs.
void TapPin(Game& game, const std::string& type) {
    const PinLayer* pins = App().Scene.FindComponent<PinLayer>();  // Hidden while something is placed.
    const GameEntity* entity = pins ? pins->Find(type) : nullptr;
    const auto middle = entity ? pins->MiddleOf(*entity) : std::nullopt;
    if (!middle) throw std::runtime_error("there is none in view");
    game.TapAt(Engine::Camera::Watching(Engine::Layer::Park)->WorldToScreen(*middle));
}

// Steps by the real clock, unlike Wait, which counts the game's own. Work that goes on beside the
// game, such as loading pictures, gets its time this way. The pause of 33 ms allows about 30 steps
// a second at most.
void StepFor(Game& game, double seconds) {
    const auto end = std::chrono::steady_clock::now() + std::chrono::duration<double>(seconds);
    while (std::chrono::steady_clock::now() < end) {
        game.Step();
        std::this_thread::sleep_for(std::chrono::milliseconds(33));
    }
}

void Use(Game& game, const std::string& name) {
    const auto all = App().GetInterface().Host().GetAllBelow<TutorialButton>();
    // Several buttons may bear the same name; those out of view are passed over, and the first one
    // in view gets the tap.
    const auto found =
        std::ranges::find_if(all, [&](const auto* each) { return each->Id == name && each->IsInView(); });
    if (found == all.end()) throw std::runtime_error("it is not in view");
    // The interface has a camera of its own, so its positions must not go through the park's as in
    // TapPin.
    game.TapAt(App().GetInterface().GetCamera().WorldToScreen((*found)->Middle()));
}

// The name may be written in any case: "return" is the same as "Return". The key stays down while
// the game's clock runs, and the two steps at the end run with it up, before the next command is
// read.
void HoldKey(Game& game, const std::string& name, double seconds) {
    const auto key = Engine::ParseEnum<Engine::Key>(name, Engine::IgnoreCase);
    if (!key) throw std::runtime_error("no such key");
    App().GetInput().KeyDown(*key);
    game.Wait(seconds);
    App().GetInput().KeyUp(*key);
    game.Step(2);
}

void ShowTexts() {
    for (const Engine::Label* label : App().GetInterface().Host().GetAllBelow<Engine::Label>()) {
        if (label->Text().empty()) continue;
        std::string path = label->Host().Name();
        // Walks up to the root but leaves it out, as it has no parent, and skips nameless levels.
        // A label on Coins within a nameless node within Hud under the root is shown as
        // "Hud/Coins".
        for (auto* parent = label->Host().Parent(); parent && parent->Parent(); parent = parent->Parent()) {
            if (!parent->Name().empty()) path = parent->Name() + "/" + path;
        }
        std::cout << path << ": " << label->Text() << "\n";
    }
}

// Prints the middle as a cell, with z negated, and the camera's size: the same three numbers that
// the command view takes.
void Where() {
    const Engine::Vector3 middle = App().Scene.FindComponent<ParkInputComponent>()->GetCurrentWorldViewPosition();
    std::cout << "cell " << middle.x << " " << -middle.z << ", size "
              << Engine::Camera::Watching(Engine::Layer::Park)->Size() << "\n";
}

void PlaceCard(Game& game, const std::string& name) {
    const CardPointer card = game.Service<ICardManager>().GetCardByName(name);
    // An unknown card gives no mode either, so one check covers both cases of the message. This
    // only starts the mode; the placing itself is left to the commands that follow.
    const auto mode = card ? MakePlacementMode(card, false) : nullptr;
    if (!mode) throw std::runtime_error("no such card, or it places nothing");
    game.Service<InputManager>().StartInputMode(mode);
}

void OpenMenu(Game& game, const std::string& name) {
    auto& bus = game.Service<Core::IMessageBus>();
    const GameEntityPointer entity = FindEntity(game, name);
    const Cell cell = entity->Spatial->Anchor();
    // The focus is published before the menu, with the same entity and the cell of its anchor.
    bus.Publish(FocusMessage(entity.get(), cell));
    bus.Publish(ShowContextMenuMessage(entity.get(), entity, cell));
}

// Commands that change the back end end with this, so that the client starts from the changed
// state. The two real seconds let it run for a while before the next command.
void Restart(Game& game) {
    game.Restart();
    StepFor(game, 2);
}

// The day is checked before the server is touched, so a wrong one changes nothing and causes no
// restart. The function called with :: is another of the same name, which takes the server.
void SetDate(Game& game, const std::string& day) {
    if (!Engine::DateTime::Parse(day)) throw std::runtime_error("not a date");
    ::SetDate(game.Server, day);
    Restart(game);
}

// Sets the amounts rather than adding to them: "rich 500 20 0" leaves 500 coins whatever was there
// before.
void MakeRich(Game& game, int coins, int diamonds, int experience) {
    ChangePlayer(game.Server, [=](DevServer::JsonObject& player) {
        DevServer::Object(player, "balance")["balance"] = coins;
        DevServer::Object(player, "balance")["balance_premium"] = diamonds;
        DevServer::Object(player, "level")["xp"] = experience;
    });
    Restart(game);
}

void ChangeState(Game& game, std::istream& in) {
    std::string group;
    std::string key;
    in >> group >> key;
    // The value is JSON up to the end of the line: 1200, true, or a list with blanks in it. A text
    // needs its quotation marks. What does not parse throws here, before the player is changed.
    const DevServer::Json value = boost::json::parse(Rest(in));
    ChangePlayer(game.Server, [&](DevServer::JsonObject& player) { DevServer::Object(player, group)[key] = value; });
    Restart(game);
}

void MakeFriends(Game& game, int count) {
    game.Server.Visit([=](DevServer::World& world) {
        // The commands that change the world directly mean the last player in its list as the one
        // who plays here.
        const int64_t player = world.Players().back();
        DevServer::JsonObject& state = world.GetPlayer(player).Change();
        DevServer::JsonObject& account = DevServer::Object(state, "account");
        account["username"] = "You";
        account["username_validated"] = account["friend_feature_enabled"] = true;
        const DevServer::JsonList& neighbours = DevServer::Neighbours(world);
        // A count beyond the neighbours there are befriends them all: with 12 neighbours, "friends
        // 100" makes 12 friends.
        for (size_t each = 0; each < std::min(neighbours.size(), static_cast<size_t>(count)); ++each) {
            DevServer::Befriend(world, DevServer::Whole(neighbours[each].at("id")), player);
        }
    });
    Restart(game);
}

// What the back end tells by itself, by the number of its type.
void TellNews(Game& game, std::istream& in) {
    int type = 0;
    in >> type;
    // The parameters have to be a JSON object, even if it is an empty {}; a list or a bare number
    // fails. No restart follows: the running client is told to refresh and gets a second of real
    // time.
    TellPlayer(game.Server, static_cast<NotificationType>(type), boost::json::parse(Rest(in)).as_object());
    game.Service<IBackendNotificationManager>().RefreshNotifications();
    StepFor(game, 1);
}

void JoinGuild(Game& game, const std::string& rank) {
    game.Server.Visit([&](DevServer::World& world) {
        DevServer::MeetGuilds(world);
        DevServer::JsonObject& player = LastPlayer(world);
        DevServer::Object(player, "account")["username"] = "You";
        DevServer::Object(player, "account")["username_validated"] = true;
        DevServer::JsonObject& level = DevServer::Object(player, "level");
        // Raises the experience to what level 10 needs, and a player who has more keeps it.
        level["xp"] = std::max(DevServer::Whole(level, "xp"), DevServer::ExperienceOf(10));
        // The first guild of the list is joined, so there must be one by now; hence this stands
        // after MeetGuilds.
        DevServer::Guild guild = DevServer::Guild::All(world).front();
        guild.Join(world.Players().back(), rank.c_str());
    });
    Restart(game);
}

// The client looks up the name, since the server wants the card's id. There is no restart here, so
// several cards can be given before one "restart" shows them together.
void GiveCards(Game& game, const std::string& name, int count) {
    const CardPointer card = game.Service<ICardManager>().GetCardByName(name);
    if (!card) throw std::runtime_error("no such card");
    game.Server.Visit(
        [&](DevServer::World& world) { DevServer::AddCards(world, world.Players().back(), card->Id, count); });
}

// One of these animals, or any other.
Cell FindAnimal(Game& game, const std::string& kind) {
    // Holds the last animal seen, so a park without the wanted kind yields the cell of its last
    // animal. With a lion at 3, 4 and then a zebra at 9, 2, asking for a panda gives 9, 2. A park
    // without animals gives a default cell.
    Cell any;
    for (const GameEntityPointer& entity :
         game.Service<IInstanceManager>().Current().EntityManager->GetEntitiesOfType(GameEntityType::Animals)) {
        any = entity->Spatial->Anchor();
        if (Engine::Need(entity->GetModule<ParkObjectDataProvider>()).GameObjectType() == kind) return any;
    }
    return any;
}

// Each shows the neighbour's favourite animal, from nearer or farther away.
void FillAlbum(Game& game, const std::string& folder) {
    // The ids and animals are copied out first, because the visits below run the game and must not
    // happen inside the server's Visit.
    std::vector<std::pair<int64_t, std::string>> neighbours;
    game.Server.Visit([&](DevServer::World& world) {
        for (const DevServer::Json& each : DevServer::Neighbours(world)) {
            neighbours.emplace_back(DevServer::Whole(each.at("id")), DevServer::Text(each.at("avatar")));
        }
    });
    auto& bus = game.Service<Core::IMessageBus>();
    for (const auto& [id, animal] : neighbours) {
        Core::TestConsole::Run("visit " + std::to_string(id));
        // The loading screen gets a second to appear. Without it, the wait for its end could be
        // over before it has come.
        StepFor(game, 1);
        game.UntilGone("LoadingScreen");
        const Cell middle = FindAnimal(game, animal);
        // The size follows from the id alone, so a neighbour's picture has the same distance in
        // each run. Id 3 gives 21 % 5 = 1 and so 6.5; id 5 gives 0 and so 5.5, for which LookAt
        // lifts the zoom restriction.
        LookAt(game, static_cast<float>(middle.X), static_cast<float>(middle.Y), 5.5F + static_cast<float>(id * 7 % 5));
        bus.Publish(Core::PictureModeMessage(&game.Service<InputManager>(), true));
        StepFor(game, 2);  // The pictures of its things load.
        constexpr int Quality = 72;
        const std::string picture = ScreenshotUtil::TakeScreenshot().EncodeJpeg(Quality);
        Engine::WriteFile(std::filesystem::path(folder) / (std::to_string(id) + ".jpg"), picture);
        // Picture mode is left again before going home, so that the next round starts in the same
        // state as the first.
        bus.Publish(Core::PictureModeMessage(&game.Service<InputManager>(), false));
        Core::TestConsole::Run("home");
        // The next visit must not begin while the neighbour's park is still the current one.
        game.Until("the own park", [&] { return game.Service<IInstanceManager>().IsOwn(); });
    }
}

// The help shows the entries in this order. Those made by With get their words checked and
// converted; the others read the line themselves, because their text may contain blanks or their
// last number may be left out.
const std::vector<Command> Commands{
    {"tap CONTROL", "taps a control by its name in the layouts",
     With([](Game& game, std::string control) { game.Tap(control); })},
    {"text TEXT", "taps whatever reads so", [](Game& game, std::istream& in) { game.TapText(Rest(in)); }},
    {"use NAME", "taps what the tutorial knows by that name, \"sign\" or \"shop\", wherever it is now",
     With([](Game& game, std::string name) { Use(game, name); })},
    {"type CONTROL TEXT", "into a field",
     [](Game& game, std::istream& in) {
         // The first word is the control, all behind it the text: "type Name Anna Lena" enters
         // "Anna Lena".
         std::string control;
         in >> control;
         game.Type(control, Rest(in));
     }},
    {"hold CONTROL SECONDS", "presses it so long",
     With([](Game& game, std::string control, double seconds) { game.Hold(control, seconds); })},
    {"drag CONTROL X Y", "by so much to the right and up; the screen is 1080 high",
     With([](Game& game, std::string control, float x, float y) {
         game.Drag(control, {x, y});
     })},
    {"press X Y [FINGER]", "puts the pointer down there",
     [](Game&, std::istream& in) {
         // The place is read in a statement of its own. As arguments of one call, the two reads
         // could happen in either order, and the finger might swallow the x.
         const Engine::Vector2 place = Place(in);
         App().GetInput().Press(place, Finger(in));
     }},
    {"move X Y [FINGER]", "moves it there",
     [](Game&, std::istream& in) {
         const Engine::Vector2 place = Place(in);
         App().GetInput().Move(place, Finger(in));
     }},
    {"release X Y [FINGER]", "lifts it there",
     [](Game&, std::istream& in) {
         const Engine::Vector2 place = Place(in);
         App().GetInput().Release(place, Finger(in));
     }},
    {"click X Y", "all three at once", With([](Game& game, float x, float y) {
         game.TapAt({x, y});
         game.Wait(0.5);
     })},
    {"scroll X Y STEPS", "the mouse's wheel", With([](Game&, float x, float y, float steps) {
         App().GetInput().Scroll({x, y}, steps);
     })},
    {"back", "the device's back key", [](Game& game, std::istream&) { game.Press(Engine::Key::Escape); }},
    {"key NAME SECONDS", "holds a key so long: Left, Return, W",
     With([](Game& game, std::string name, double seconds) { HoldKey(game, name, seconds); })},
    {"close", "closes all popups, whatever they tell",
     [](Game& game, std::istream&) {
         // Closes one popup, then waits a second of the game's clock, in which another may follow.
         // The fiftieth closing throws, so popups that keep returning cannot hold the viewer for
         // good.
         for (int most = 50; game.ClosePopup(); game.Wait(1)) {
             if (--most == 0) throw std::runtime_error("one comes back each time");
         }
     }},
    {"console WORDS", "a command of the debug panel: visit 1, home, jobs",
     [](Game&, std::istream& in) { Core::TestConsole::Run(Rest(in)); }},
    {"open NAME", "any window, popup or layout by its name",
     With([](Game& game, std::string name) { OpenView(game.Service<Core::IMessageBus>(), name); })},

    {"view X Y SIZE", "the park's camera over a cell; 6 is near, 20 is far",
     With([](Game& game, float x, float y, float size) { LookAt(game, x, y, size); })},
    {"find NAME SIZE", "likewise over somebody or something: worker.gardener, lion",
     With([](Game& game, std::string name, float size) { Find(game, name, size); })},
    {"where", "what the camera looks at", [](Game&, std::istream&) { Where(); }},
    {"place CARD", "begins to place a card, by its name",
     With([](Game& game, std::string card) { PlaceCard(game, card); })},
    {"pin TYPE", "taps a sign in view: collect, water, feed",
     With([](Game& game, std::string type) { TapPin(game, type); })},
    {"menu NAME", "the menu of an object in the park, by its kind: lion",
     With([](Game& game, std::string name) { OpenMenu(game, name); })},
    {"editor FOLDER", "a tap shows how the pictures of an object are placed, and saves changes there",
     With([](Game&, std::string folder) { App().Scene.Add("Editor").Add<GameEntityEditorComponent>(folder); })},

    {"later SECONDS", "moves the back end's clock on", With([](Game& game, int seconds) {
         // The client is restarted after the clock has moved, not before, so that it starts at the
         // new time.
         game.Server.AdvanceTime(seconds);
         Restart(game);
     })},
    {"date YYYY-MM-DD", "likewise, to that day", With([](Game& game, std::string day) { SetDate(game, day); })},
    {"rich COINS DIAMONDS EXPERIENCE", "what the player has",
     With([](Game& game, int coins, int diamonds, int experience) { MakeRich(game, coins, diamonds, experience); })},
    {"give CARD COUNT", "likewise of a card; shown after a new beginning",
     With([](Game& game, std::string card, int count) { GiveCards(game, card, count); })},
    {"guild RANK", "a member of a guild: leader, member",
     With([](Game& game, std::string rank) { JoinGuild(game, rank); })},
    {"friends COUNT", "so many neighbours are the player's friends",
     With([](Game& game, int count) { MakeFriends(game, count); })},
    {"state GROUP KEY VALUE", "what else the back end knows of the player: state season_event progress 1200",
     ChangeState},
    {"event RULE", "a short event of devserver/data/mini-events.json", With([](Game& game, std::string rule) {
         game.Server.Visit([&](DevServer::World& world) { DevServer::StartMiniEvent(world, rule); });
         Restart(game);
     })},
    {"calendar DAYS", "from now on events, news and adverts come by themselves; lets that many days pass",
     With([](Game& game, int days) {
         // The calendar is not switched off again when the days are over.
         game.Server.Visit([](DevServer::World& world) { world.HasCalendar = true; });
         // Day 0 restarts without moving the clock, so what belongs to today comes too. "calendar
         // 2" thus restarts three times: today, a day later and two days later.
         for (int day = 0; day <= days; ++day) {
             if (day > 0) game.Server.AdvanceTime(DevServer::SecondsOfDay);
             Restart(game);
         }
     })},
    {"news TYPE PARAMETERS", "the back end tells something: news 105 {\"users\": [\"Lena\"]}", TellNews},
    {"fault WORDS", "the back end misbehaves: kind=refuse call=user.getBalance times=2 (devserver/Faults.h)",
     [](Game& game, std::istream& in) { game.Server.AddFault(DevServer::Fault::Read(Rest(in), ' ')); }},
    {"calm", "no faults any more", [](Game& game, std::istream&) { game.Server.ClearFaults(); }},

    {"restart", "the client begins anew", [](Game& game, std::istream&) { Restart(game); }},
    {"away SECONDS", "the game is in the background, as on a phone, and comes back",
     With([](Game& game, double seconds) { game.GoAway(seconds); })},
    {"wait SECONDS", "of the game's clock", With([](Game& game, double seconds) { game.Wait(seconds); })},
    {"real SECONDS", "of the real one, so that pictures load meanwhile",
     With([](Game& game, double seconds) { StepFor(game, seconds); })},
    {"show", "all texts on the screen, with the names of their controls", [](Game&, std::istream&) { ShowTexts(); }},
    {"ui 0|1", "hides the interface, or shows it",
     With([](Game&, bool shown) { App().GetInterface().Host().SetActive(shown); })},
    {"size WIDTH HEIGHT", "of the screen",
     With([](Game&, int width, int height) { App().GetRenderer().Resize(width, height); })},
    {"pic FILE", "a picture of the screen", With([](Game& game, std::string file) { game.Picture(file); })},
    {"album FOLDER", "one of each neighbour's park, for the contest: devserver/data/park-pictures",
     With([](Game& game, std::string folder) { FillAlbum(game, folder); })},
};

void ShowHelp() {
    // The longest usage, that of rich, has 30 characters. One of 32 or more would run into its
    // explanation without a gap.
    constexpr int WidthOfUsage = 32;
    std::cout << Introduction << std::left;
    for (const Command& each : Commands) {
        std::cout << "    " << std::setw(WidthOfUsage) << each.Usage << each.Explanation << "\n";
    }
}

// Carries out one line. An empty one does nothing, and an unknown name prints the whole help.
void Obey(Game& game, const std::string& line) {
    std::istringstream in(line);
    std::string name;
    if (!(in >> name)) return;
    // Each entry's Name is called and has to equal the word in full; short forms are not found.
    const auto command = std::ranges::find(Commands, name, &Command::Name);
    if (command == Commands.end()) {
        std::cout << "There is no " << name << ".\n";
        return ShowHelp();
    }
    // A command that fails is reported with its line, and the play goes on with the next one. What
    // it did before it failed stays done.
    try {
        command->Do(game, in);
    } catch (const std::exception& error) {
        std::cout << line << ": " << error.what() << "\n";
    }
    // The exchange empties the list, so each error is printed once. Errors from steps before this
    // command appear here as well.
    for (const std::string& error : std::exchange(game.Errors, {})) std::cout << "error: " << error << "\n";
}

// Among others the game goes on until the next command.
void PlayUntilInput(Game& game) {
    // Input can wait in two places. Lines that came along with an earlier one are already in the
    // buffer of cin, where poll cannot see them, so in_avail is asked first. The timeout of 0 lets
    // poll return at once. A closed input also ends the loop, and getline then finds the end.
    pollfd input{.fd = STDIN_FILENO, .events = POLLIN, .revents = 0};
    while (std::cin.rdbuf()->in_avail() <= 0 && poll(&input, 1, 0) == 0) game.Step();
}

}  // namespace

int main(int argc, char** argv) {
    // Stands before InitGoogleTest, which would otherwise answer --help with its own text. It also
    // takes its own flags out of argc and argv, so the words below are counted without them.
    if (argc > 1 && std::string_view(argv[1]) == "--help") return ShowHelp(), 0;
    testing::InitGoogleTest(&argc, argv);
    // Has to come before the first input. Only with a buffer of its own can cin tell
    // PlayUntilInput what it holds.
    std::ios::sync_with_stdio(false);  // So that it is known what of the input waits.
    Game::Options options;
    // Each part that is recognised is cut from the front, so the next check looks at argv[1]
    // again. "look tutorial usual 1920 1080 de" sets the tutorial, then the park usual, and leaves
    // width, height and language.
    if (argc > 1 && std::string(argv[1]) == "tutorial") {
        options.Tutorial = true;
        --argc, ++argv;
    }
    options.Park = "small";
    if (argc > 3 && std::string(argv[1]) == "at") {
        options.Address = argv[2];
        options.Device = argv[3];
        argc -= 3, argv += 3;
    }
    // A first character that is no digit marks a park's name; otherwise the word is the width, and
    // the park stays small.
    if (argc > 1 && !std::isdigit(*argv[1])) {
        options.Park = argv[1];
        --argc, ++argv;
    }
    if (argc > 1) options.Width = std::stoi(argv[1]);
    if (argc > 2) options.Height = std::stoi(argv[2]);
    if (argc > 3) options.Language = argv[3];
    Game game(options);
    game.Start();
    Engine::LinkOpened().Connect([](const std::string& address) { std::cout << "opens " << address << std::endl; });
    const bool isAmongOthers = !options.Address.empty();
    for (std::string line;;) {
        // With a back end of its own the game stands still while getline waits, and time passes
        // through commands alone. Among others it has to keep stepping meanwhile.
        if (isAmongOthers) PlayUntilInput(game);
        if (!std::getline(std::cin, line)) break;
        Obey(game, line);
        // Output to a pipe is buffered, so without this a program that sends commands could wait
        // in vain for the answer.
        std::cout.flush();
    }
}
