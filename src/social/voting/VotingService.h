#pragma once

#include <string>
#include <vector>

#include "backend/JsonCall.h"
#include "social/voting/VotingRecords.h"

namespace Verantis::Pavilo {

class VotingService : public BaseService {
public:
    explicit VotingService(IRemoteServices* remoting);
    ~VotingService() override;

    TsJsonCall<std::vector<VotingPicturePointer>(int start, int limit)> getTopList{*this, "getTopList"};
    TsJsonCall<std::vector<VotingPicturePointer>(int start, int limit)> getWinnersList{*this, "getWinnersList"};
    TsJsonCall<std::vector<VotingPicturePointer>()> getRandomScreenshots{*this, "getRandomScreenshots"};
    TsJsonCall<VotingPicturePointer()> getRandomScreenshot{*this, "getRandomScreenshot"};
    TsJsonCall<VotingPicturePointer(int userId)> getScreenshot{*this, "getScreenshot"};
    // A JPEG file as Base64 text, and the signature of that text: see ScreenshotUtil. No log needs them.
    TsJsonCall<UploadScreenshotResponse(std::string imageData, std::string msg, std::string hash)> uploadScreenshot{
        *this, "uploadScreenshot", {0, 2}};
    TsJsonCall<Json(int userId, int points)> voteScreenshot{*this, "voteScreenshot"};
    TsJsonCall<std::vector<int>()> getRewards{*this, "getRewards"};  // Diamonds, by place.
    TsJsonCall<int64_t()> getNextRestart{*this, "getNextRestart"};   // Unix seconds; also names the round.
    TsJsonCall<VotingTopic()> getTopic{*this, "getTopic"};
};

}  // namespace Verantis::Pavilo
