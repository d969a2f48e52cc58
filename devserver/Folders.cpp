/*
 * Gives the two folders that macros set at compile time.
 */
#include "devserver/Folders.h"

namespace DevServer {

std::filesystem::path DataFolder() { return DEVSERVER_DATA; }
std::filesystem::path TextsFolder() { return DEVSERVER_TEXTS; }

}  // namespace DevServer
