#pragma once

// The types of the notifications that tell of friends.
namespace DevServer::FriendNews {
enum Type {
    Invited = 100,
    Accepted = 101,
    Declined = 102,
    NewCard = 103,  // One of three: the first.
    Helped = 104,
    Ended = 105,
    Presents = 120,
    WelcomeBack = 121,
    Present = 122,
    CardChoice = 130
};
}  // namespace DevServer::FriendNews
