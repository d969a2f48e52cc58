/*
 * Keeps the pictures of the contest and serves them to clients. The name tells where a picture
 * lies: a plain number is a JPEG file in the data folder, while the prefix marks a shared document
 * with the Base64 text that a player sent. Small versions are made when first asked for and kept
 * until ForgetPicture drops them.
 */
#include "devserver/voting/Album.h"

#include <algorithm>
#include <array>

#include "devserver/Calls.h"
#include "engine/data/Files.h"
#include "engine/data/Hash.h"
#include "engine/data/Text.h"
#include "engine/draw/Sprite.h"

namespace DevServer {

namespace {

using Engine::Picture;

constexpr std::string_view Taken = "picture-";  // By players; neighbours' are named by a number.
constexpr int ThumbnailWidth = 600;

std::filesystem::path FileOf(World& world, const std::string& name) {
    return world.GetFolders().Data / "park-pictures" / (name + ".jpg");
}

// Each pixel is the average of those that it stands for.
Picture Shrink(const Picture& picture, int width) {
    // The scale is a whole number, so the result may be wider than asked: 1500 pixels for a width
    // of 600 give scale 2 and 750 pixels. Below 1200 the picture keeps its size. Columns and rows
    // that don't fill a block are left out.
    const int scale = std::max(1, picture.Width / width);
    Picture small(picture.Width / scale, picture.Height / scale);
    for (int y = 0; y < small.Height; ++y) {
        for (int x = 0; x < small.Width; ++x) {
            std::array<int, 4> sum{};
            for (int pixel = 0; pixel < scale * scale; ++pixel) {
                // One counter walks through the block: with scale 3, pixel 5 is in row 1 and
                // column 2 of it.
                const size_t row = size_t(y) * scale + pixel / scale;
                const std::byte* from = &picture.Pixels[4 * (row * picture.Width + size_t(x) * scale + pixel % scale)];
                for (size_t channel = 0; channel < 4; ++channel) sum[channel] += std::to_integer<int>(from[channel]);
            }
            for (size_t channel = 0; channel < 4; ++channel) {
                small.Pixels[4 * (size_t(y) * small.Width + x) + channel] = std::byte(sum[channel] / (scale * scale));
            }
        }
    }
    return small;
}

std::string Small(const std::string& name) { return "small picture " + name; }

std::string Read(World& world, const std::string& name) {
    // The name comes from the request and becomes part of a path, so it must be a whole number.
    // Whatever can't be found or read gives an empty string.
    if (!name.starts_with(Taken))
        return Engine::ParseWhole(name) ? Engine::ReadFile(FileOf(world, name)).value_or("") : "";
    if (!Engine::ParseWhole(name.substr(Taken.size()))) return "";
    return Engine::FromBase64(Text(world.GetShared(name).Read(), "file")).value_or("");
}

// Of a strip nothing would be left when it is made small.
bool IsOfAPark(const Picture& picture) {
    constexpr int Widest = 8;
    // With 600 pixels of width, a height of 75 just passes and 74 doesn't, since 8 * 74 is 592.
    return picture.Width >= ThumbnailWidth && picture.Width <= Widest * picture.Height;
}

// ADDRESS/pictures?name=picture-1012&size=small
std::string Serve(World& world, const Calls::Form& wanted) {
    constexpr int Quality = 85;
    const std::string name = Field(wanted, "name");
    std::string file = Read(world, name);
    if (file.empty() || Field(wanted, "size") != "small") return file;
    // Kept, because all other calls wait while it is made.
    return Text(world.Data(Small(name), [&file](World&) {
        return Json(Shrink(Picture::Decode(file), ThumbnailWidth).EncodeJpeg(Quality));
    }));
}

}  // namespace

bool HasPicture(World& world, int64_t neighbour) {
    return std::filesystem::exists(FileOf(world, PictureOf(neighbour)));
}
std::string PictureOf(int64_t neighbour) { return std::to_string(neighbour); }

std::string KeepPicture(World& world, const std::string& base64) {
    try {
        const auto file = Engine::FromBase64(base64);
        // These two bytes begin every JPEG file, so other formats are turned away before they are
        // decoded. A runtime_error from decoding gives an empty name, too.
        if (!file || !file->starts_with("\xFF\xD8") || !IsOfAPark(Picture::Decode(*file))) return "";
    } catch (const std::runtime_error&) {
        return "";
    }
    std::string name = std::string(Taken) + std::to_string(world.NewId());
    world.GetShared(name).Change() = {{"file", base64}};
    return name;
}

void ForgetPicture(World& world, const std::string& name) {
    // The document is emptied, after which Read finds no file in it. A neighbour's file stays on
    // disk; only its small version goes and is made anew when needed.
    if (name.starts_with(Taken)) world.GetShared(name).Change().clear();
    world.ForgetData(Small(name));
}

std::string PictureAddress(const World& world, const std::string& name) {
    return world.Address + "/pictures?name=" + name;
}
std::string ThumbnailAddress(const World& world, const std::string& name) {
    return PictureAddress(world, name) + "&size=small";
}

static const Answers knownAlbum([](Calls& calls) { calls.AddForm("/pictures", Serve); });

}  // namespace DevServer
