
/*
 * Answers the forms of the cross-promotion service. A client asks for the endpoint, gets the
 * address of "/crosspromo/games", and there either lists the games or, with the mode
 * "registerinstallbatch", reports installations. Register checks each report, notes the game in
 * the player's "other_games" and pays diamonds; ListGames reads the same list to mark what is
 * installed. Pages and pictures come from the folder "crosspromotion".
 */
#include "devserver/calls/Notifications.h"
#include "devserver/calls/PaymentServer.h"
#include "engine/base/Contains.h"
#include "engine/data/Files.h"
#include "engine/data/Hash.h"
#include "engine/data/Text.h"
#include "engine/device/Http.h"

// The service that shows players the other games of the house, and thanks those who try one. These games are invented.
namespace DevServer {

namespace {

// Clients of the house sign with it: config_dev.xml and config_fake.xml have it, too.
constexpr const char* InstallationSecret = "7d73c043d4f7e2bc42fae5da0e7873820084bd20";
constexpr int64_t DiamondsOfInstallation = 5;

// A file that can't be read gives an empty page instead of an error. The names are fixed or come
// from the table of games, not from the form.
std::string ReadPage(const World& world, const std::string& name) {
    return Engine::ReadFile(world.GetFolders().Data / "crosspromotion" / name).value_or("");
}

// Compares as JSON, so the kind has to fit, too: the number 5 doesn't equal the text "5". That is
// why Register passes a whole number for "id", and the picture a text for "identifier". Null if no
// game matches.
const JsonObject* FindGame(World& world, std::string_view member, const Json& value) {
    for (const Json& game : world.Data("crosspromotion/games").as_array()) {
        if (Member(game.as_object(), member) == value) return &game.as_object();
    }
    return nullptr;
}

JsonList& InstalledGames(JsonObject& player) { return List(player, "other_games"); }

std::string ListGames(World& world, const Calls::Form& form) {
    // The id may come in quotation marks, which have to go before it is read as a number: "12" in
    // quotes becomes 12. Without a known player the games are listed all the same, with
    // "is_installed" at 0.
    const std::string userId = Engine::Replace(Field(form, "userId"), "\"", "");
    JsonObject* player = FindPlayer(world, Engine::ParseWhole(userId).value_or(0));
    // Every other language falls back to English, as this also picks the member of the game that
    // holds its texts.
    const std::string language = Field(form, "lang") == "de" ? "de" : "en";
    JsonList games;
    for (const Json& each : world.Data("crosspromotion/games").as_array()) {
        const JsonObject& game = each.as_object();
        const JsonObject& texts = game.at(language).as_object();
        const std::string identifier = Text(game, "identifier");
        const std::string pages = world.Address + "/crosspromo/";
        const std::string store = pages + "store?" + Engine::BuildQuery({{"app", identifier}, {"lang", language}});
        const std::string picture = pages + "picture?" + Engine::BuildQuery({{"app", identifier}});
        games.push_back(
            JsonObject{{"id", game.at("id")},
                       {"crosspromotion_active", true},
                       {"crosspromotion_reward", DiamondsOfInstallation},
                       {"crosspromotion_currency", language == "de" ? "Diamanten" : "diamonds"},
                       {"crosspromotion_pinned", Flag(game, "pinned")},
                       {"description_stage", "live"},
                       {"header", texts.at("header")},
                       {"text", texts.at("text")},
                       {"link_url", store},
                       {"identifier", identifier},
                       {"is_installed", player && Engine::Contains(InstalledGames(*player), game.at("id")) ? 1 : 0},
                       {"is_new", false},
                       {"seenCount", 0},
                       {"images", JsonList{JsonObject{{"link_img", picture}}}}});
    }
    return boost::json::serialize(games);
}

// Each game is rewarded once, whoever reports it again.
bool Register(World& world, const JsonObject& installation) {
    // The order of the parts belongs to the signature: user, game, target game, then the shared
    // secret. Changing it here alone would make each report fail.
    const std::string signedText = Text(installation, "UserId") + Text(installation, "GameId") +
                                   Text(installation, "TargetGameId") + InstallationSecret;
    if (Engine::Hex(Engine::Sha1(signedText)) != Text(installation, "Hash")) return false;
    const int64_t id = Whole(installation, "UserId");
    JsonObject* player = FindPlayer(world, id);
    const JsonObject* game = FindGame(world, "id", Whole(installation, "TargetGameId"));
    if (!player || !game) return false;
    // A repeated report succeeds without a second payment. The game is noted below before the
    // diamonds are added, and this test relies on that note.
    if (Engine::Contains(InstalledGames(*player), game->at("id"))) return true;
    InstalledGames(*player).push_back(game->at("id"));
    AddDiamonds(*player, DiamondsOfInstallation);
    Notify(world, id, NotificationType::PaymentSuccessful, JsonObject{{"amount", DiamondsOfInstallation}});
    return true;
}

// The answer repeats each report with its "Status", true or false, so one that fails doesn't stop
// the rest.
std::string RegisterInstallations(World& world, const std::string& batch) {
    boost::json::error_code error;
    // With an error code the parser doesn't throw. Broken text, a missing "Data" or one that is no
    // list all lead to an empty list as the answer.
    const Json installations = boost::json::parse(batch, error);
    const Json* data = !error && installations.is_object() ? installations.as_object().if_contains("Data") : nullptr;
    if (!data || !data->is_array()) return "[]";
    JsonList answers = data->as_array();
    // The loop below writes into each entry as an object, so anything else has to go first.
    RemoveIf(answers, [](const Json& each) { return !each.is_object(); });
    for (Json& each : answers) each.as_object()["Status"] = Register(world, each.as_object());
    return boost::json::serialize(answers);
}

}  // namespace

static const Answers knownOtherGames([](Calls& calls) {
    calls.AddForm("/api/crosspromo/endpoint", [](World& world, const Calls::Form&) {
        return boost::json::serialize(JsonObject{{"endpoint", world.Address + "/crosspromo/games"}});
    });
    calls.AddForm("/crosspromo/games", [](World& world, const Calls::Form& form) {
        // Any other mode, or none, lists the games.
        const bool registers = Field(form, "mode") == "registerinstallbatch";
        return registers ? RegisterInstallations(world, Field(form, "batch")) : ListGames(world, form);
    });
    calls.AddForm("/crosspromo/", [](World& world, const Calls::Form&) { return ReadPage(world, "page.html"); });
    calls.AddForm("/crosspromo/store", [](World& world, const Calls::Form&) { return ReadPage(world, "store.html"); });
    calls.AddForm("/crosspromo/picture", [](World& world, const Calls::Form& form) {
        const JsonObject* game = FindGame(world, "identifier", Json(Field(form, "app")));
        // An unknown game gives an empty answer.
        return game ? ReadPage(world, Text(*game, "picture")) : "";
    });
});

}  // namespace DevServer
