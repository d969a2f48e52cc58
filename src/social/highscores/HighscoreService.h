/*
 * Declares the remote calls for highscores and for a social network as members of two services,
 * each call typed by its answer and its arguments.
 */
#pragma once

#include <string>

#include "backend/JsonCall.h"
#include "social/highscores/HighscoreRecords.h"

namespace Verantis::Pavilo {

class HighscoreService : public BaseService {
public:
    explicit HighscoreService(IRemoteServices* remoting);
    ~HighscoreService() override;

    // Takes no arguments; its answer reaches HighscoreManager through OnComplete.
    TsJsonCall<VOHighscore()> getTableForUser{*this, "getTableForUser"};
};

// What players tell a social network. The token is the network's, and secret.
class SocialService : public BaseService {
public:
    explicit SocialService(IRemoteServices* remoting);
    ~SocialService() override;

    TsJsonCall<Json(std::string token, std::string data, std::string msg, std::string hash)> uploadFacebookScreenshot{
        *this, "uploadFacebookScreenshot", {0}};
    TsJsonCall<Json(std::string token)> likeFacebookPage{*this, "likeFacebookPage", {0}};
};

}  // namespace Verantis::Pavilo
