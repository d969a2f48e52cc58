#include <algorithm>
#include <cmath>

#include "engine/draw/Device.h"

namespace Engine {

namespace {

// Transparent pixels count by their colour only where nothing else is: edges keep their colour.
std::array<uint8_t, 4> Average(const std::array<const uint8_t*, 4>& pixels) {
    int alpha = 0;
    for (const uint8_t* pixel : pixels) alpha += pixel[3];
    std::array<uint8_t, 4> average{};
    for (size_t channel = 0; channel < 3; ++channel) {
        int sum = 0;
        for (const uint8_t* pixel : pixels) sum += pixel[channel] * (alpha ? pixel[3] : 1);
        average[channel] = static_cast<uint8_t>(alpha ? (sum + alpha / 2) / alpha : (sum + 2) / 4);
    }
    average[3] = static_cast<uint8_t>((alpha + 2) / 4);
    return average;
}

Picture Halve(const Picture& picture) {
    Picture half((picture.Width + 1) / 2, (picture.Height + 1) / 2);
    const auto* from = reinterpret_cast<const uint8_t*>(picture.Pixels.data());
    auto* to = reinterpret_cast<uint8_t*>(half.Pixels.data());
    for (int y = 0; y < half.Height; ++y) {
        const uint8_t* upper = from + size_t{8} * y * picture.Width;
        const uint8_t* lower = 2 * y + 1 < picture.Height ? upper + size_t{4} * picture.Width : upper;
        for (int x = 0; x < half.Width; ++x, to += 4) {
            const int left = 8 * x;
            const int right = 2 * x + 1 < picture.Width ? left + 4 : left;
            const auto average = Average({upper + left, upper + right, lower + left, lower + right});
            std::copy(average.begin(), average.end(), to);
        }
    }
    return half;
}

SDL_Texture* Upload(SDL_Renderer* renderer, const Picture& picture) {
    SDL_Texture* texture =
        SDL_CreateTexture(renderer, SDL_PIXELFORMAT_RGBA32, SDL_TEXTUREACCESS_STATIC, picture.Width, picture.Height);
    if (!texture) ThrowSdlError("the graphics card takes no more textures");
    SDL_UpdateTexture(texture, nullptr, picture.Pixels.data(), 4 * picture.Width);
    SDL_SetTextureScaleMode(texture, SDL_ScaleModeLinear);
    return texture;
}

bool IsOpaque(const Picture& picture) {
    for (size_t alpha = 3; alpha < picture.Pixels.size(); alpha += 4) {
        if (picture.Pixels[alpha] != std::byte{255}) return false;
    }
    return true;
}

}  // namespace

Texture::Levels::Levels(Picture picture, Detail detail) : detail(detail), opaque(IsOpaque(picture)) {
    pictures.push_back(std::move(picture));
}

void Texture::Levels::Forget() {
    if (!owner.expired()) {
        for (SDL_Texture* texture : textures) {
            if (texture) SDL_DestroyTexture(texture);
        }
    }
    textures.clear();
    owner.reset();
}

SDL_Texture* Texture::Levels::For(const std::shared_ptr<SDL_Renderer>& renderer, float pixelsPerPixel) {
    if (owner.owner_before(renderer) || renderer.owner_before(owner)) {
        Forget();
        owner = renderer;
    }
    constexpr size_t Smallest = 4;  // A sixteenth of the side.
    constexpr float Enough = 1.8F;  // Up to here, blending neighbours hides what is left out.
    size_t level = 0;
    for (; detail == Detail::Smaller && level < Smallest && pixelsPerPixel > Enough; ++level) pixelsPerPixel /= 2;
    while (pictures.size() <= level) pictures.push_back(Halve(pictures.back()));
    if (textures.size() <= level) textures.resize(level + 1);
    if (!textures[level]) textures[level] = Upload(renderer.get(), pictures[level]);
    if (!painted.empty()) SendPainted(textures[level]);
    return textures[level];
}

void Texture::Levels::SendPainted(SDL_Texture* texture) {
    const Picture& full = pictures.front();
    for (const SDL_Rect& area : painted) {
        const std::byte* first = full.Pixels.data() + size_t{4} * (size_t(area.y) * full.Width + area.x);
        SDL_UpdateTexture(texture, &area, first, 4 * full.Width);
    }
    painted.clear();
}

Texture::Texture(std::string name, Picture picture, Detail detail)
    : name(std::move(name)),
      width(picture.Width),
      height(picture.Height),
      levels(std::make_unique<Levels>(std::move(picture), detail)) {}

Texture::~Texture() = default;

const Picture& Texture::Pixels() const { return levels->pictures.front(); }

void Texture::Paint(int x, int y, const Picture& patch) {
    Picture& full = levels->pictures.front();
    levels->opaque &= IsOpaque(patch);
    for (int row = 0; row < patch.Height; ++row) {
        const std::byte* from = patch.Pixels.data() + size_t{4} * row * patch.Width;
        std::copy(from, from + size_t{4} * patch.Width,
                  full.Pixels.data() + size_t{4} * (size_t(y + row) * full.Width + x));
    }
    if (levels->detail == Detail::Full) {
        levels->painted.push_back({x, y, patch.Width, patch.Height});
    } else {
        levels->pictures.resize(1);
        levels->Forget();
    }
}

}  // namespace Engine
