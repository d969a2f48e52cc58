/*
 * Carry news of the player's story tasks over the message bus; NewQuestEffect takes each as a cue
 * to look again.
 */
#pragma once

#include "tasks/story/StoryTaskRecords.h"

namespace Verantis::Pavilo {

struct StoryTasksReceivedMessage : MessageBase {};  // All of them.

struct StoryTaskReceivedMessage : MessageBase {
    StoryTaskPointer Task;
};

struct StoryTaskDoneMessage : MessageBase {
    StoryTaskPointer Task;
};

struct StoryTaskReadMessage : MessageBase {
    int TaskId;
};

}  // namespace Verantis::Pavilo
