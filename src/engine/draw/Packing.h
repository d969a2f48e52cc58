#pragma once

#include <vector>

namespace Engine {

struct Size {
    int Width = 0, Height = 0;
};
struct Place {
    int Texture = 0, X = 0, Y = 0;
};
struct Packing {
    std::vector<Place> Places;  // In the order of the given sizes.
    std::vector<Size> Textures;
};

// Lays rectangles out on as few and as small textures as it can, `gap` pixels apart and half of that from the rim.
// Throws std::invalid_argument when one does not fit on a texture of limit x limit pixels.
Packing Pack(const std::vector<Size>& sizes, int limit, int gap);

}  // namespace Engine
