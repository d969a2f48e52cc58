#pragma once

#include <array>
#include <cstdint>
#include <filesystem>
#include <string>
#include <vector>

// One finished picture of a sprite sheet.
struct Picture {
    std::string name;
    int width = 0, height = 0;
    std::vector<uint32_t> pixels;  // bytes R, G, B, A in memory; colours are not multiplied by alpha
    float pivotX = 0, pivotY = 0;  // the point that stands on the ground, in pixels from the upper left
    std::array<int, 4> border{};   // left, top, right, bottom edges that keep their size when stretched
};

// Renders a drawing: one picture, or with a rig all frames of all its animations, variants and views.
// Throws std::runtime_error with the file's name when the drawing or its rig is broken.
std::vector<Picture> RenderArtwork(const std::filesystem::path& svg, float scale);
