#pragma once

#include <memory>
#include <string>

#include "core/MessageBus.h"

namespace Verantis::Pavilo {

class Tutorial;

struct TutorialsInitializedMessage : MessageBase {};

struct TutorialFinishedMessage : MessageBase {
    std::shared_ptr<Tutorial> Finished;
};

// Opens what the bar of small tasks says about the one with that task text.
struct MiniTaskTutorialMessage : MessageBase {
    std::string TaskString;
};

struct TutorialButtonClickedMessage : MessageBase {
    std::string Id;
    std::string SubId;
};

}  // namespace Verantis::Pavilo
