#pragma once

#include <array>
#include <cstddef>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/base/Math.h"

struct SDL_Renderer;
struct SDL_Texture;

namespace Engine {

// Pixels in the main memory: four bytes each, red, green, blue, alpha; the upper row first.
struct Picture {
    int Width = 0;
    int Height = 0;
    std::vector<std::byte> Pixels;

    Picture() = default;
    Picture(int width, int height) : Width(width), Height(height), Pixels(size_t{4} * width * height) {}
    static Picture Decode(std::string_view file);              // PNG or JPEG; throws std::runtime_error.
    static std::pair<int, int> SizeOf(std::string_view file);  // Width and height, without decoding; throws likewise.
    static Picture Missing(int width, int height);             // A chequered board in a colour that no art uses.
    std::string EncodePng() const;
    std::string EncodeJpeg(int quality) const;
};

// A picture that can be drawn. It is sent to the graphics card when it is first drawn, with smaller versions for
// drawing it from afar.
class Texture {
public:
    enum class Detail { Smaller, Full };  // With smaller versions, or for pictures that are never shown smaller.
    Texture(std::string name, Picture picture, Detail detail = Detail::Smaller);
    // Decodes the PNG or JPEG file when it is first drawn, and keeps only that once the graphics card has the pixels.
    // Throws std::runtime_error when it is none; what is broken further inside shows as a placeholder.
    Texture(std::string name, std::string file);
    Texture(const Texture&) = delete;
    ~Texture();

    const std::string& Name() const { return name; }
    void SetName(std::string value) { name = std::move(value); }
    int Width() const { return width; }
    int Height() const { return height; }
    const Picture& Pixels() const;
    void Paint(int x, int y, const Picture& patch);

    // Decodes the file in the background, so that no frame has to wait for it. True once that is done.
    bool Prepare() const;
    // From now on frames do without it until then, instead of waiting.
    void LetComeLate() const;

    // For the renderer: the version to draw where one pixel of the screen covers so many of this texture. Null while it
    // is decoded, where it may come late.
    SDL_Texture* OnDevice(const std::shared_ptr<SDL_Renderer>& renderer, float density, bool mayBeLate = false) const;
    bool Opaque() const;                          // Known once it has been drawn.
    bool ShowsAnythingNear(Vector2 pixel) const;  // Likewise; until then it is thought to be full.
    // Takes it from the graphics card unless it was drawn since the last call. Drawing it again only takes longer once.
    void FreeUnlessDrawn() const;
    bool Drawn() const;  // Since that was last called.

private:
    struct Content;
    bool DecodeInBackground(bool keepFull) const;
    void MakeVersions(SDL_Renderer* renderer, size_t needed) const;
    void SendPainted() const;

    std::string name;
    int width;
    int height;
    std::unique_ptr<Content> content;
};

// A named rectangle of a texture. Sprites are shared and compared by identity.
struct Sprite {
    std::string Name;
    std::shared_ptr<const Texture> Source;
    Rectangle Area;             // Pixels of the texture, from its upper left.
    Vector2 Pivot{0.5F, 0.5F};  // Share of the area, y up; may lie outside.
    float PixelsPerUnit = 1;
    std::array<float, 4> Border{};   // Left, top, right, bottom: these edges keep their size when it is stretched.
    std::array<float, 4> Padding{};  // Transparent margin that was cut off: left, top, right, bottom.
    std::shared_ptr<const Sprite> Shadow = {};          // On the ground around its pivot; null: none.
    std::shared_ptr<const Sprite> MirroredShadow = {};  // When it is shown mirrored: the light stays where it is.

    static std::shared_ptr<const Sprite> Whole(std::shared_ptr<const Texture> texture, Vector2 pivot = {0.5F, 0.5F},
                                               float pixelsPerUnit = 1);
    static std::shared_ptr<const Sprite> Placeholder();  // Shown where art is missing or broken.
    Vector2 FullSize() const;                            // With the margin, in pixels of the art.
    Bounds LocalBounds() const;                          // World units around the pivot.
    bool IsSeenAt(Vector2 place) const;                  // Within these bounds: or is it transparent there?
};
using SpritePointer = std::shared_ptr<const Sprite>;

// One archive of pictures, sprites and texts.
class Bundle {
public:
    // Throws std::runtime_error with a clear text, which names the source, when the archive is broken.
    static std::shared_ptr<Bundle> Read(std::string archive, const std::string& source);

    std::string Name;
    std::vector<std::shared_ptr<const Texture>> Textures;
    std::vector<SpritePointer> Sprites;  // In the order of the table.
    std::map<std::string, std::string, std::less<>> Texts;

    SpritePointer Find(std::string_view sprite) const;  // Null when there is none.

private:
    std::map<std::string_view, SpritePointer> byName;
};

}  // namespace Engine
