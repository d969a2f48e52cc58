#pragma once

#include <memory>
#include <string>
#include <vector>

#include "core/Namespace.h"
#include "engine/data/JsonRecord.h"

namespace Verantis::Pavilo {

// Which pictures the window of the contest lists, and where a picture was seen.
enum class VotingList {
    Highscore = 0,  // Those of this round, the best first.
    HallOfFame = 1,
    Random = 2,
    None = 3
};

// A picture of the contest. The window and the popups share it: a vote shows in both.
struct VotingUserData {
    int UserId = 0;  // Who has taken it; 0: there is no picture.
    std::string UserName;
    std::string Message;
    int Score = 0;
    bool AlreadyVoted = false;  // By this player.
    double Date = 0;            // Of the end of its round, in Unix seconds.
    std::string ScreenshotUrl, ThumbnailUrl;
    std::string ShareUrl;  // For everybody.
    VotingList State = VotingList::Highscore;

    void Fields(JsonFields& json) {
        json("user_id", UserId)("username", UserName)("message", Message)("votes", Score)("voted", AlreadyVoted);
        json("date", Date)("imageData", ScreenshotUrl)("thumbnailData", ThumbnailUrl)("shareUrl", ShareUrl);
    }
};
using VotingPicturePointer = std::shared_ptr<VotingUserData>;

struct UploadScreenshotResponse {
    bool Success = false;
    VotingPicturePointer UserData;
    void Fields(JsonFields& json) { json("result", Success)("data", UserData); }
};

struct VotingTopic {
    std::string Topic;  // "default": none.
    void Fields(JsonFields& json) { json("topic", Topic); }
};

}  // namespace Verantis::Pavilo
