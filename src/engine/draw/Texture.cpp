#include <algorithm>
#include <bitset>
#include <optional>
#include <tuple>
#include <utility>

#include "engine/base/Background.h"
#include "engine/base/Log.h"
#include "engine/data/Attic.h"
#include "engine/draw/Device.h"
#include "engine/draw/Renderer.h"
#include "engine/draw/Stage.h"

namespace Engine {

namespace {

constexpr size_t Versions = 5;  // The smallest has a sixteenth of the side.

// The first that takes a megabyte at most.
size_t SmallVersion(int width, int height) {
    constexpr int LongestSide = 512;
    size_t version = 0;
    while (version + 1 < Versions && std::max(width, height) >> version > LongestSide) ++version;
    return version;
}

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

bool IsOpaque(const Picture& picture) {
    for (size_t alpha = 3; alpha < picture.Pixels.size(); alpha += 4) {
        if (picture.Pixels[alpha] != std::byte{255}) return false;
    }
    return true;
}

SDL_Texture* Upload(SDL_Renderer* renderer, const Picture& picture) {
    SDL_Texture* texture =
        SDL_CreateTexture(renderer, SDL_PIXELFORMAT_RGBA32, SDL_TEXTUREACCESS_STATIC, picture.Width, picture.Height);
    if (!texture) ThrowSdlError("the graphics card takes no more textures");
    SDL_UpdateTexture(texture, nullptr, picture.Pixels.data(), 4 * picture.Width);
    SDL_SetTextureScaleMode(texture, SDL_ScaleModeLinear);
    ++Device::PicturesSent;
    return texture;
}

// Where something can be seen, roughly.
struct Coverage {
    int width = 0;
    std::vector<bool> covered;

    explicit Coverage(const Picture& small) : width(small.Width) {
        constexpr std::byte Faint{40};
        for (size_t alpha = 3; alpha < small.Pixels.size(); alpha += 4) covered.push_back(small.Pixels[alpha] > Faint);
    }
};

struct Decoded {
    Picture full;
    std::vector<Picture> smaller;  // Each half of the one before.
    bool opaque = false;
};

Decoded DecodeWithVersions(const std::string& file, size_t versions, bool keepFull) {
    Decoded decoded{Picture::Decode(file), {}};
    for (size_t index = 1; index < versions; ++index) {
        decoded.smaller.push_back(Halve(index == 1 ? decoded.full : decoded.smaller.back()));
    }
    decoded.opaque = IsOpaque(decoded.full);
    if (!keepFull) decoded.full = {};
    return decoded;
}

}  // namespace

struct Texture::Content {
    Picture pixels;                         // Empty while the file is enough.
    std::vector<Picture> smaller;           // Known in advance when it was prepared.
    std::function<std::string()> readFile;  // From which the pixels can be had again; empty: there is none.
    std::future<Decoded> decoding;          // In the background.
    size_t smallEnough = 0;                 // The first version that may stay while nobody looks.
    bool mayComeLate = false;               // Frames needn't wait for it.
    bool opaque = false;                    // Known once it is on a device.
    std::optional<Coverage> coverage;       // Likewise, of the smallest version.
    std::bitset<Versions> drawn;            // Which versions, since somebody last asked.
    std::vector<SDL_Rect> painted;          // Not sent yet.

    std::vector<SDL_Texture*> versions;    // Halved again and again; null where not made yet.
    std::weak_ptr<SDL_Renderer> renderer;  // Takes its textures along when it goes.

    bool IsDecoded() const { return decoding.valid() && IsDone(decoding); }

    // What is broken is found again, and told, when the picture is decoded for drawing.
    void TakeDecoded() try {
        if (!decoding.valid()) return;
        Decoded decoded = decoding.get();
        pixels = std::move(decoded.full);
        smaller = std::move(decoded.smaller);
        opaque = decoded.opaque;
    } catch (const std::exception&) {
    }

    SDL_Texture* Finer(size_t than) const {
        while (than > 0 && !versions[than - 1]) --than;
        return than > 0 ? versions[than - 1] : nullptr;
    }
    SDL_Texture* Rougher(size_t than) const {
        const auto found = std::find_if(versions.begin() + static_cast<std::ptrdiff_t>(than), versions.end(),
                                        [](const SDL_Texture* item) { return item; });
        return found == versions.end() ? nullptr : *found;
    }

    // The version that stays, to be shown until the others are there again: the finest that is small, if it was made.
    // On most screens the pictures of cards need no other.
    size_t StandIn() const {
        size_t version = std::min(smallEnough, versions.size() - 1);
        while (version + 1 < versions.size() && !versions[version]) ++version;
        return version;
    }

    void Free() {
        ForgetAllBut(std::bitset<Versions>().set(StandIn()));
        if (IsDecoded()) decoding = {};
        if (readFile) pixels = {};
        smaller.clear();
    }

    void Forget() { ForgetAllBut({}); }

    void ForgetAllBut(std::bitset<Versions> kept) {
        const bool alive = !renderer.expired();
        for (size_t index = 0; index < versions.size(); ++index) {
            if (kept[index]) continue;
            if (versions[index] && alive) SDL_DestroyTexture(versions[index]);
            versions[index] = nullptr;
        }
    }
};

Texture::Texture(std::string name, Picture picture, Detail detail)
    : name(std::move(name)), width(picture.Width), height(picture.Height), content(std::make_unique<Content>()) {
    content->pixels = std::move(picture);
    content->versions.resize(detail == Detail::Smaller ? Versions : 1);
}

Texture::Texture(std::string name, std::string file) : name(std::move(name)), content(std::make_unique<Content>()) {
    std::tie(width, height) = Picture::SizeOf(file);
    content->smallEnough = SmallVersion(width, height);
    content->readFile = Attic::Shared().Put(std::move(file));
    content->versions.resize(Versions);
}

Texture::~Texture() { content->Forget(); }

const Picture& Texture::Pixels() const {
    content->TakeDecoded();
    if (!content->pixels.Pixels.empty() || !content->readFile) return content->pixels;
    try {
        content->pixels = Picture::Decode(content->readFile());
    } catch (const std::exception& error) {
        LogWarning("the texture " + name + " can't be shown: " + error.what());
        content->pixels = Picture::Missing(width, height);
    }
    return content->pixels;
}

bool Texture::Prepare() const {
    const Renderer* output = Stage::Current().Output;
    if (output && !output->DrawsFrames) return true;  // Nobody sees it.
    const auto& versions = content->versions;
    const bool shown = std::ranges::any_of(versions, [](const SDL_Texture* item) { return item; });
    // Without a graphics card textures lie in the main memory, and the park is usually drawn from smaller versions.
    return shown || DecodeInBackground(!output || output->HasGraphicsCard());
}

bool Texture::DecodeInBackground(bool keepFull) const {
    if (!content->readFile || !content->pixels.Pixels.empty()) return true;
    if (!content->decoding.valid()) {
        if (!content->mayComeLate) ++Device::PicturesAwaited;
        content->decoding = InBackground([read = content->readFile, versions = content->versions.size(), keepFull] {
            return DecodeWithVersions(read(), versions, keepFull);
        });
    }
    return content->IsDecoded();
}

void Texture::LetComeLate() const { content->mayComeLate = true; }

void Texture::Paint(int x, int y, const Picture& patch) {
    Pixels();
    Picture& full = content->pixels;
    for (int row = 0; row < patch.Height; ++row) {
        const std::byte* from = patch.Pixels.data() + size_t{4} * row * patch.Width;
        std::copy(from, from + size_t{4} * patch.Width,
                  full.Pixels.data() + size_t{4} * (size_t(y + row) * full.Width + x));
    }
    content->readFile = nullptr;
    content->smaller.clear();
    if (content->versions.size() == 1) {
        content->painted.push_back({x, y, patch.Width, patch.Height});
    } else {
        content->Forget();
    }
}

bool Texture::Opaque() const { return content->opaque; }

bool Texture::ShowsAnythingNear(Vector2 pixel) const {
    if (!content->coverage) return true;
    const int share = 1 << (Versions - 1);
    const int x = std::clamp(static_cast<int>(pixel.x), 0, width - 1) / share;
    const int y = std::clamp(static_cast<int>(pixel.y), 0, height - 1) / share;
    return content->coverage->covered[size_t(y) * content->coverage->width + x];
}

bool Texture::Drawn() const { return content->drawn.any(); }

void Texture::FreeUnlessDrawn() const {
    std::bitset<Versions> drawn = std::exchange(content->drawn, {});
    if (drawn.none()) return content->Free();
    const auto renderer = content->renderer.lock();  // A graphics card keeps all: zooming must not wait for them.
    if (renderer && IsSoftware(renderer.get())) content->ForgetAllBut(drawn.set(content->StandIn()));
}

SDL_Texture* Texture::OnDevice(const std::shared_ptr<SDL_Renderer>& renderer, float density, bool mayBeLate) const {
    const bool sameRenderer = !content->renderer.owner_before(renderer) && !renderer.owner_before(content->renderer);
    if (!sameRenderer) {
        content->Forget();
        content->renderer = renderer;
    }
    constexpr float Enough = 1.8F;  // Up to here, blending neighbours hides what is left out.
    size_t version = 0;
    for (; version + 1 < content->versions.size() && density > Enough; ++version) density /= 2;
    content->drawn.set(version);
    if (!content->versions[version]) {
        const bool isFullNeeded = version == 0 || !IsSoftware(renderer.get());
        if (mayBeLate && !DecodeInBackground(isFullNeeded)) {
            SDL_Texture* finer = content->Finer(version);
            return finer || !content->mayComeLate ? finer : content->Rougher(version);
        }
        MakeVersions(renderer.get(), version);
    }
    if (!content->painted.empty()) SendPainted();
    return content->versions[version];
}

// This one and the roughest. On a graphics card all: zooming must not wait for them. Without one they would fill the
// main memory, and most are never needed.
void Texture::MakeVersions(SDL_Renderer* renderer, size_t needed) const {
    const bool all = !IsSoftware(renderer);
    content->TakeDecoded();
    const bool fullIsNeeded = all || needed == 0 || content->smaller.empty();
    const Picture* picture = fullIsNeeded ? &Pixels() : nullptr;
    if (picture) content->opaque = IsOpaque(*picture);
    content->smaller.reserve(content->versions.size());
    for (size_t index = picture ? 0 : 1; index < content->versions.size(); ++index) {
        if (index > 0) {
            if (content->smaller.size() < index) content->smaller.push_back(Halve(*picture));
            picture = &content->smaller[index - 1];
        }
        SDL_Texture*& version = content->versions[index];
        const bool isNeeded = all || index == needed || index + 1 == content->versions.size();
        if (isNeeded && !version) version = Upload(renderer, *picture);
    }
    if (!content->smaller.empty()) content->coverage.emplace(content->smaller.back());
    if (content->readFile) content->pixels = {};
    content->smaller.clear();
}

void Texture::SendPainted() const {
    const Picture& full = content->pixels;
    for (const SDL_Rect& area : content->painted) {
        const std::byte* first = full.Pixels.data() + size_t{4} * (size_t(area.y) * full.Width + area.x);
        SDL_UpdateTexture(content->versions.front(), &area, first, 4 * full.Width);
    }
    content->painted.clear();
    ++Device::PicturesSent;
}

}  // namespace Engine
