/*
 * Declares the check whether a world accepts a client's version.
 */
#pragma once

#include <string>

namespace DevServer {

class World;

bool AcceptsVersion(World& world, const std::string& clientVersion);

}  // namespace DevServer
