#pragma once

#include <memory>
#include <vector>

#include "engine/draw/Font.h"
#include "engine/draw/Sprite.h"

namespace Engine {

// The textures in which all fonts keep their letters. Internal to drawing.
class GlyphAtlas {
public:
    static GlyphAtlas& Shared();

    Font::Glyph Add(const Picture& letter);
    // Starts anew when sizes that nobody shows any more have piled up; fonts forget their letters then.
    void BeginFrame();
    unsigned Generation() const { return generation; }

private:
    std::vector<std::unique_ptr<Texture>> pages;
    int x = 0;  // Letters stand in rows: the next one goes here.
    int y = 0;
    int rowHeight = 0;
    unsigned generation = 1;
};

}  // namespace Engine
