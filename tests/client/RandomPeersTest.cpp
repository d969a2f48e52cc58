/*
 * Lets two players act at random on the same server and checks that nothing they should have gets
 * lost. One is played through the game by the random player of the base class; the other sends
 * calls straight to the server, with parameters drawn from the world as it stands. Meet brings the
 * two together at the start, after a failed call, after a deleted account and whenever they change
 * places. The ids in here and there say who is who, and must always match the logins on the
 * server.
 */
#include "devserver/Catalogue.h"
#include "devserver/guilds/Contests.h"
#include "devserver/trade/Market.h"
#include "social/trade/CardPartTradeManager.h"
#include "social/trade/TradePayments.h"
#include "tests/client/RandomPlayer.h"
#include "tests/devserver/Caller.h"

namespace Verantis::Pavilo {
namespace {

using DevServer::AnyPart;
using DevServer::Guild;
using DevServer::JsonList;
using DevServer::JsonObject;
using DevServer::Whole;
using DevServer::World;
namespace Rank = DevServer::Rank;

// The player shares friends, a guild and offers with somebody who calls whatever comes to mind, sensible or not. Now
// and then the two change places.
class RandomPeers : public RandomPlayer {
protected:
    RandomPeers() { Meet(); }

    // Friends and in one guild, whatever has come between them. Whoever has deleted their account is somebody new.
    void Meet() {
        // Faults come off first, because they could hit the calls below too, and nothing here
        // catches an exception. One thrown while LetOtherAct is handling a failure would end the
        // test.
        game.Server.ClearFaults();
        other.LogIn("other");
        // Read anew each time, since a login after a deleted account leads to a new player with
        // another id. The id also goes into the name.
        there = Whole(other.Call("user", "getAccountSettings").at("id"));
        other.Call("user", "changeUserName", {"Ben " + std::to_string(there)});
        game.Server.Visit([this](World& world) {
            MakeRich(world.GetPlayer(there).Change());
            if (!DevServer::AreFriends(world, there, here)) DevServer::Befriend(world, there, here);
            // Somebody without a guild joins the one of the player in the game, if there is one.
            // Membership in a different guild is left as it is.
            auto guild = Guild::Of(world, here);
            if (guild && !Guild::Of(world, there)) guild->Join(there, Rank::Leader);
        });
    }
    // The device may find out by itself that somebody else has logged in there.
    void BecomeSomebodyElse() override {
        Note("change places");
        game.Server.Visit([this](World& world) {
            // Swaps the players behind the two logins. With here 1 and there 2, the entry with 1
            // becomes 2 and the other becomes 1. Every value that isn't here turns into here, so
            // the entries must stand for these two.
            for (auto& identity : DevServer::Object(world.GetShared("accounts").Change(), "identities")) {
                identity.value() = identity.value() == here ? there : here;
            }
        });
        // Has to come before Meet, which logs in as the other one and takes here as the player on
        // the device. Half the time the game is then restarted at once.
        std::swap(here, there);
        Meet();
        if (Below(2) == 0) game.Service<IGameRestarter>().RestartGame();
    }
    void DoAnything() override {
        // Out of 100, 30 go to the other player, 3 to a visit, 7 to a window, 5 to an offer and
        // the rest to the base class. When the game isn't at ease, 30 to 44 also fall through to
        // the base class: a 36 opens a window only at a quiet moment.
        const unsigned deed = Below(100);
        if (deed < 30) return LetOtherAct();
        if (deed < 33 && IsAtEase()) return Run("visit " + std::to_string(there));
        if (deed < 40 && IsAtEase()) return Open(Windows[Below(3)]);  // Where they meet.
        if (deed < 45 && IsAtEase()) return OfferPart();
        RandomPlayer::DoAnything();
    }
    void OfferPart() {
        auto& trade = game.Service<CardPartTradeManager>();
        const std::vector<CardPointer> parts = game.Service<ICardPartManager>().GetUserCardParts();
        const VOTradeSlot* slot = trade.GetFirstEmptySlot();
        if (parts.empty() || !slot) return;
        Note("offer a part");
        // Both parts are drawn from the player's own, independently, so an offer may ask for the
        // very part it gives.
        trade.Trade({.Offer = OneOf(parts), .Request = OneOf(parts), .Slot = *slot});
    }

    // --- What the other one does

    struct Call {
        // Source and Method are bare pointers. They point to string literals, which outlive the
        // table in AnyCall that the call is copied from.
        const char* Source;
        const char* Method;
        JsonList Parameters;
    };
    void LetOtherAct() {
        Call call;
        // The call takes its values out of the world as copies, so nothing in it points into the
        // world when it is sent after the visit.
        game.Server.Visit([&](World& world) { call = AnyCall(world); });
        Note(std::string("the other calls ") + call.Method + boost::json::serialize(call.Parameters));
        try {
            other.Call(call.Source, call.Method, call.Parameters);
            // Compares the text, not the pointers. The account may be gone now, so the other
            // player logs in again and is befriended anew before anything else happens.
            if (std::string_view(call.Method) == "privacyDeleteAccount") Meet();
        } catch (const std::exception&) {  // Refused, or lost on the way.
            // A refusal is an ordinary outcome of a random call and no failure of the test.
            // Meeting again restores the login and the ties, in case they were what went wrong.
            Meet();
        }
    }
    // The id of one that fits; 0 without any.
    template <class Condition>
    int64_t AnyOf(const DevServer::Json& list, Condition fits) {
        std::vector<int64_t> ids;
        for (const DevServer::Json& each : list.as_array()) {
            if (fits(each.as_object())) ids.push_back(Whole(each.at("id")));
        }
        // With nothing to choose from, the 0 is still sent, as one of the calls that make no
        // sense.
        return ids.empty() ? 0 : OneOf(ids);
    }
    // Draws a value for every parameter first, then builds the whole table and picks one row. It
    // is told from the side of the other player: own means there, their means here.
    Call AnyCall(World& world) {
        static constexpr const char* Ranks[] = {Rank::Leader, Rank::Coleader, Rank::Deputy, Rank::Member, Rank::Junior};
        static constexpr const char* Currencies[] = {"premium", "money"};
        static constexpr const char* Slots[] = {"first", "second", "third", "fourth"};
        const auto any = [](const JsonObject&) { return true; };
        const auto isOwned = [](const JsonObject& card) { return Whole(card, "count") > 0; };
        const auto isPresent = [](const JsonObject& card) { return DevServer::Flag(card, "in_giftshop"); };
        const auto isFrom = [](int64_t player) {
            return [player](const JsonObject& offer) { return Whole(offer, "from") == player; };
        };

        JsonObject& state = world.GetPlayer(there).Change();
        const std::string name = DevServer::ReadProfile(world, here).Name;
        const std::string text = Eve + std::to_string(Below(1000));
        const int64_t few = 1 + Below(5);
        const int64_t news = AnyOf(DevServer::List(state, "notifications"), any);
        const int64_t card = AnyOf(state.at("cards").at("library"), isOwned);
        const int64_t present = AnyOf(DevServer::Cards(world), isPresent);
        const JsonObject* tie = DevServer::FindTie(world, there, here);
        const int64_t friendship = tie ? Whole(*tie, "id") : 0;

        const int64_t part = AnyOf(state.at("cards").at("parts"), isOwned);
        // Asks for a part that the player in the game owns, so that the offer has a chance of
        // being accepted.
        const int64_t wanted = AnyOf(world.GetPlayer(here).Read().at("cards").at("parts"), isOwned);
        const int64_t ownOffer = AnyOf(DevServer::Offers(world), isFrom(there));
        const int64_t offer = AnyOf(DevServer::Offers(world), isFrom(here));
        const JsonObject* found = DevServer::Find(DevServer::Offers(world), "id", offer);
        // Accepting an offer repeats its terms, so they are read from the offer itself. Without
        // one, 0 and AnyPart fill the gap.
        const int64_t offered = found ? Whole(*found, "offered") : 0;
        const int64_t requested = found ? Whole(*found, "requested") : AnyPart;

        const auto theirGuild = Guild::Of(world, here);
        const int64_t guild = theirGuild ? theirGuild->Id : 0;
        const auto ownGuild = Guild::Of(world, there);
        const int64_t application = ownGuild ? AnyOf(ownGuild->Read().at("applications"), any) : 0;
        const int64_t shout = ownGuild ? AnyOf(ownGuild->Read().at("shouts"), any) : 0;
        // Needs at least three running contests, since the index goes from 0 to 2 unchecked.
        const int64_t contest = DevServer::RunningContests(world, world.Now())[Below(3)].Id;

        // Each row is equally likely, so trade offers, which have two rows, come up twice as
        // often: one is tied to the friendship, the other has -1 in its place. The flag for
        // deleting the account is true in one draw out of four.
        const Call calls[] = {
            {"user", "changeUserName", {text}},
            {"user", "setNotificationFetched", {news, 1}},
            {"user", "privacyDeleteAccount", {Below(4) == 0, "DELETE MY PLAYER"}},
            {"friends", "createInviteByUsername", {name}},
            {"friends", "acceptInvite", {friendship}},
            {"friends", "declineInvite", {friendship}},
            {"friends", "removeFriend", {friendship}},
            {"friends", "createMessage", {name, text, text}},
            {"friends", "createMultiMessage", {JsonList{here, there}, text, text}},
            {"friends", "jobDone", {here, 0, 0, few}},
            {"friends", "guildJobDone", {here, 0, 0, few}},
            {"Payment", "completeFriendJobs", {here}},
            {"Payment", "buyGiftCardForFriend", {present, here, few}},
            {"ignore", "createIgnoreByUsername", {name}},
            {"ignore", "removeIgnore", {here}},
            {"Payment", "insertTradeOffer", {part, wanted, OneOf(Slots), false, friendship, false}},
            {"Payment", "insertTradeOffer", {part, wanted, OneOf(Slots), Below(2) == 0, -1, false}},
            {"Payment", "acceptTradeOffer", {offer, offered, requested, OneOf(Slots)}},
            {"trade", "cancelOffer", {ownOffer}},
            {"trade", "declineOffer", {offer}},
            {"guild", "createGuild", {text, OneOf(Currencies)}},
            {"guild", "createInviteByUsername", {name, ""}},
            {"guild", "removeInvite", {here}},
            {"guild", "acceptInvite", {guild}},
            {"guild", "applyToGuild", {guild}},
            {"guild", "acceptGuildApplication", {application}},
            {"guild", "removeGuildApplication", {application}},
            {"guild", "setGuildMemberRank", {here, OneOf(Ranks)}},
            {"guild", "removeMember", {Below(2) == 0 ? here : there}},
            {"guild", "removeAllMembers", {}},
            {"guild", "addShout", {text, 10, nullptr}},
            {"guild", "removeShout", {shout, 10, 0, nullptr}},
            {"guild", "payMoney", {few * 1000, OneOf(Currencies)}},
            {"guild", "setCurrentDonation", {few}},
            {"guild", "instantFinishCurrentDonation", {}},
            {"guild", "donateCard", {card, few}},
            {"guild", "releaseCard", {card, few}},
            {"guild", "joinContest", {contest}},
            {"guild", "donateToContest", {few}},
            {"voting", "voteScreenshot", {here, few}},
        };
        return OneOf(calls);
    }

    // Initialised before the constructor's body runs Meet, which uses all three. The base class
    // must have the game running by then, as the id comes from its user and the address from its
    // server.
    int64_t here = game.Service<IUserManager>().User()->Id;
    int64_t there = 0;
    Caller other{game.Server.Address()};
};

TEST_F(RandomPeers, LoseNothingWhateverTheyDoToEachOther) {
    Live(Deeds(40));
    ExpectToHaveAll();
    // The first check covers the player in the game. After the change of places the game shows the
    // other one, so the second check covers what the direct calls did to that player. The game
    // begins again in between, because the change itself restarts it only half the time.
    BecomeSomebodyElse();
    BeginAgain();
    ComeToRest();
    ExpectToHaveAll();
}

}  // namespace
}  // namespace Verantis::Pavilo
