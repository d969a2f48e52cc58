#pragma once

#include "backend/JsonCall.h"
#include "engine/data/DateTime.h"

namespace Verantis::Pavilo {

struct GetVideoHistoryResponse {
    int Id = 0;
    int UserId = 0;
    DateTime TimeStamp;  // Of the server's clock, in universal time.
    void Fields(JsonFields& json) { json("id", Id)("user_id", UserId)("timestamp", TimeStamp); }
};

class VideoAdsService : public BaseService {
public:
    explicit VideoAdsService(IRemoteServices* remoting);
    ~VideoAdsService() override;

    TsJsonCall<std::vector<GetVideoHistoryResponse>()> getVideoHistory{*this, "getVideoHistory"};
    // The hash proves that the client is one of the house. The answer brings "Rewards".
    TsJsonCall<Json(int videoId, int64_t timestamp, std::string hash)> registerVideoView{
        *this, "registerVideoView", {2}};
};

}  // namespace Verantis::Pavilo
