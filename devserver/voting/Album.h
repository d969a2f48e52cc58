#pragma once

#include <cstdint>
#include <string>

namespace DevServer {

class World;

// The pictures of the contest. Those of neighbours lie in data/park-pictures, one for each who takes part, by their id.
// The viewer takes them anew: see "album" in viewer/main.cpp.
bool HasPicture(World& world, int64_t neighbour);
std::string PictureOf(int64_t neighbour);  // Its name.

// What players send, as a JPEG file in Base64. Gives its name; empty when it is no picture.
std::string KeepPicture(World& world, const std::string& base64);
void ForgetPicture(World& world, const std::string& name);

// Where clients and browsers find it.
std::string PictureAddress(const World& world, const std::string& name);
std::string ThumbnailAddress(const World& world, const std::string& name);

}  // namespace DevServer
