#pragma once

#include <array>
#include <boost/json/fwd.hpp>
#include <cstdint>
#include <filesystem>
#include <string>
#include <vector>

#include "tools/Artwork.h"

namespace Tools {

// A picture as a texture holds it.
struct Sprite {
    std::string Name;
    int Width = 0, Height = 0;
    std::vector<uint32_t> Pixels;
    std::array<double, 2> Pivot{};           // Shares of the sprite's own rectangle, y up.
    std::array<int, 4> Border{}, Padding{};  // Left, top, right, bottom. Padding is what was cut off.
    double Detail = 1;                       // Pixels for each one of its sheet's usual size.
    std::string Shadow = {};                 // The name of the picture whose shadows it casts, if any.
};

// Without the transparent margins, if they may go. Pictures with a border are stretched later and keep theirs.
Sprite MakeSprite(const Picture& picture, bool trim);

// What the table of a bundle says about a sprite, but for its place on a texture.
boost::json::object Describe(const Sprite& sprite);

// The rendered pictures of one drawing in one file, kept between builds.
void SaveSprites(const std::vector<Sprite>& sprites, const std::filesystem::path& path);
std::vector<Sprite> LoadSprites(const std::filesystem::path& path);
std::vector<std::string> LoadSpriteNames(const std::filesystem::path& path);

}  // namespace Tools
