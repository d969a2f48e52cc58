#pragma once

#include <array>
#include <cstdint>
#include <filesystem>
#include <string>
#include <vector>

namespace Tools {

// One finished picture of a sprite sheet.
struct Picture {
    std::string Name;
    int Width = 0, Height = 0;
    std::vector<uint32_t> Pixels;  // bytes R, G, B, A in memory; colours are not multiplied by alpha
    float PivotX = 0, PivotY = 0;  // the point that stands on the ground, in pixels from the upper left
    std::array<int, 4> Border{};   // left, top, right, bottom edges that keep their size when stretched
    float Detail = 1;              // pixels for each one of the usual size
    std::string Shadow = {};       // the name of the picture whose shadows it casts, if any
};

// Renders a drawing: one picture, or with a rig all frames of all its animations, variants and views.
// The drawing's width and height are its size; its outermost element may also say
//   data-pivot="x y"                the point that stands on the ground, by default the middle
//   data-border="l t r b"           the edges that keep their size when it is stretched
//   data-shadow="true"              it casts a shadow on the ground
//   data-rig="animal"               rigs/animal.xml turns, moves and scales its groups: <g id="tail" data-joint="x y">
//   data-variants="female baby"     gives lion_female and lion_baby beside lion
//   data-views="forward"            gives man_walk_forward_0, which faces the viewer, beside man_walk_0
// Elements with data-only="baby" or data-except="baby" belong to some variants and views. Whatever stands in ../shared
// can be used by its id. A rig's moves list values, spread evenly over an animation that loops: turn="-8 8" wags a
// tail. Throws std::runtime_error with the file's name when the drawing or its rig is broken.
std::vector<Picture> RenderArtwork(const std::filesystem::path& svg, float scale);

// Its variants without their animations, in more detail.
std::vector<Picture> RenderStills(const std::filesystem::path& svg, float scale);

}  // namespace Tools
