#pragma once

#include <string>
#include <vector>

#include "engine/data/Xml.h"

namespace Tools {

class Build;

// Makes the tanks of vivarium houses from their drawings, with their animals and objects: the files that the client
// downloads while the player looks at a tank, "cdn/misc/vivarium/v1". Returns the definitions that go with them.
//
//   art/vivarium/aquarium/reef.svg   a habitat, from back to front. Each group with an id is a layer; those with parts
//                                    move, by the rig of their data-rig. Between them stand groups of places:
//     <g data-places="animals"><path d="M300,420L700,300"/>…    for one animal each: its home, and where it goes
//     <g data-places="objects"><circle id="feeding" cx="…" cy="…" r="1.5"/>…      r is the object's size
//   art/vivarium/animals/clownfish.svg, .xml   an animal for a habitat, with all that it does there:
//     <rest><move part="tongue" opacity="0"/></rest>    counts wherever a movement says nothing else
//     <life turns="false">                              always faces the player
//     <movement name="swim" speed="90" rate="1.5">  units and cycles per second; stride="40" instead of a rate: units
//                                                   for each cycle; height="30" bends its way, or makes strides hops
//     <clip name="round" chance="2"><step movement="swim" to="1"/><step movement="hover" seconds="4"/>…
std::vector<Engine::Xml> BuildVivarium(Build& build);

}  // namespace Tools
