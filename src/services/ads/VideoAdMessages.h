#pragma once

#include <functional>
#include <memory>

#include "core/MessageBus.h"

namespace Verantis::Pavilo {

// How many films the player may still see today, for a button that shows it.
struct UserAdInfos {
    int MaxVideos = 0;
    int VideosLeft = 0;
    Event<int> EventWatchedVideo;  // With those that are left.
    void WatchVideo(int videosLeft) { EventWatchedVideo(VideosLeft = videosLeft); }
};

// Asks whoever has room for a button that offers films.
struct AddAdVideoButtonMessage : MessageBase {
    std::function<void(UserAdInfos&)> OnClick;
    std::shared_ptr<UserAdInfos> Data;
};

}  // namespace Verantis::Pavilo
