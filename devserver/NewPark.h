#pragma once

#include <string>

#include "devserver/Json.h"

namespace DevServer {

class World;

// What a new player begins with, in the form of getCompleteParkOfUser. Parks are laid out by the plans in data/parks;
// a plan with a seed fills the largest possible park by rules, always in the same way.
JsonObject NewPark(World& world, const std::string& name);

}  // namespace DevServer
