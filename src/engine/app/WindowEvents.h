#pragma once

namespace Engine {

class Application;

// Passes on what has happened to the window since the last call: pointers, keys, size, focus, closing.
void ReadWindowEvents(Application& application);

}  // namespace Engine
