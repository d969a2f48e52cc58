/*
 * Frees SDL's data of the thread that destroys a ThreadEnd.
 */
#include "engine/base/Background.h"

#include <SDL_thread.h>

namespace Engine {

ThreadEnd::~ThreadEnd() { SDL_TLSCleanup(); }

}  // namespace Engine
