#pragma once

namespace Verantis::Core {

// What the back end tells players, by the numbers of the protocol. The development back end takes them from here too.
enum class NotificationType {
    FriendInvitation = 100,
    FriendInvitationAccepted = 101,
    FriendInvitationDeclined = 102,
    FriendCardSelection = 103,  // One of three, for stars.
    FriendHelped = 104,
    FriendshipEnded = 105,
    CardsTraded = 110,
    TradedCardReturned = 111,
    TradeOffer = 112,
    TradeOfferDeclined = 113,
    TradeOfferCancelled = 114,
    FriendGifts = 120,
    InactivityGift = 121,
    FriendGift = 122,
    LevelCardSelection = 130,
    LevelUp = 131,
    DailyBooster = 140,
    BreedingFinished = 150,
    NewStoryTask = 160,
    StoryTaskDone = 161,
    PaymentSuccessful = 170,
    FreeCards = 171,
    PaymentSelection = 174,
    News = 181,
    MoreNews = 182,
    Advert = 183,
    GuildInvitation = 200,
    EmployeeExpired = 210,
    SeasonEventFinished = 230,
    SeasonEventWithoutReward = 231,
    CashBack = 236,
    GuildContestEnded = 303,
    VotingReward = 430,
    LevelChallengeDone = 440,
    CollectionFinished = 502,
};

}  // namespace Verantis::Core
