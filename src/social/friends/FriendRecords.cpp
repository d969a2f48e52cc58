/*
 * Ties a friend's fields to their JSON keys and derives from the counters what the views show: a
 * star sprite and the animals of one rarity. Friends and log entries share StarOf for the sprite,
 * but each has its own condition for the left half.
 */
#include "social/friends/FriendRecords.h"

#include "ui/popups/NotificationIcons.h"

namespace Verantis::Pavilo {

void VOFriend::Fields(JsonFields& json) {
    json("id", Id)("state", State)("note", Note)("occupied", Occupied)("jobs_done", JobsDone)("jobs_open", JobsOpen);
    json("userId", UserId)("level", Level)("zooSize", ZooSize)("trading_possible", TradingPossible);
    json("username", Name)("avatar_id", AvatarId)("created", Created)("friend_collected_star", FriendCollectedStar);
    json("animal_common", AnimalCommon)("animal_uncommon", AnimalUncommon);
    json("animal_rare", AnimalRare)("animal_unique", AnimalUnique);
    json("baby_common", BabyCommon)("baby_uncommon", BabyUncommon)("baby_rare", BabyRare)("baby_unique", BabyUnique);
}

// With 4 jobs done and none open a VOFriend has its left half, because NeedsHelp is false without
// open jobs. A log entry with 4 does not, as it goes by JobsForStar, 10, alone.
static std::string StarOf(bool left, bool right) {
    if (left) return right ? NotificationIcons::FullStar : NotificationIcons::HalfStarLeft;
    return right ? NotificationIcons::HalfStarRight : NotificationIcons::EmptyStar;
}

std::string VOFriend::StarIcon() const { return StarOf(!NeedsHelp(), FriendCollectedStar); }
std::string VOFriendStarLogEntry::StarIcon() const { return StarOf(JobsDone >= JobsForStar, JobsDonePlayer); }

// The babies are in here already: adding GetBabyCount to these sums would count them twice.
int VOFriend::GetAnimalCount(CardRarity rarity) const {
    switch (rarity) {
        case CardRarity::Common:
            return AnimalCommon + BabyCommon;
        case CardRarity::Uncommon:
            return AnimalUncommon + BabyUncommon;
        case CardRarity::Rare:
            return AnimalRare + BabyRare;
        case CardRarity::Unique:
            return AnimalUnique + BabyUnique;
        default:
            return 0;
    }
}

}  // namespace Verantis::Pavilo
