/*
 * Reads PNG and JPEG files into RGBA pixels, encodes such pixels again and paints a checkered
 * picture. Decode begins with SizeOf, which reads the size from the header and looks for damage
 * before SDL_image decodes anything. For encoding, AsSurface lends the pixels to SDL while a
 * Memory stream gathers the bytes that SDL writes. Failures that are noticed on either way are
 * thrown as std::runtime_error.
 */
#include <SDL_image.h>
#include <zlib.h>

#include <cstring>
#include <limits>
#include <memory>
#include <stdexcept>
#include <utility>

#include "engine/draw/Device.h"
#include "engine/draw/Sprite.h"

namespace Engine {

namespace {

// What SDL writes to, growing as needed.
struct Memory {
    std::string bytes;
    size_t position = 0;

    // SDL knows only plain functions, so they find their Memory through the pointer that Open has
    // stored. It must stay where it is while the stream is open.
    static Memory& Behind(SDL_RWops* stream) { return *static_cast<Memory*>(stream->hidden.unknown.data1); }
    static Sint64 Size(SDL_RWops* stream) { return static_cast<Sint64>(Behind(stream).bytes.size()); }
    static Sint64 Seek(SDL_RWops* stream, Sint64 offset, int whence) {
        Memory& memory = Behind(stream);
        const Sint64 base = whence == RW_SEEK_SET   ? 0
                            : whence == RW_SEEK_CUR ? static_cast<Sint64>(memory.position)
                                                    : Size(stream);
        // A place before the start becomes 0. One beyond the end is kept, and the next Write fills
        // the space between with zeros.
        memory.position = static_cast<size_t>(std::max<Sint64>(0, base + offset));
        return static_cast<Sint64>(memory.position);
    }
    static size_t Write(SDL_RWops* stream, const void* data, size_t size, size_t count) {
        Memory& memory = Behind(stream);
        const size_t end = memory.position + size * count;
        // Grows but never shrinks: a writer that goes back to change earlier bytes keeps what
        // follows them.
        if (memory.bytes.size() < end) memory.bytes.resize(end);
        std::memcpy(memory.bytes.data() + memory.position, data, size * count);
        memory.position = end;
        return count;
    }
    static int Close(SDL_RWops* stream) {
        // Frees the stream alone; the bytes belong to the Memory and are fetched after closing.
        SDL_FreeRW(stream);
        return 0;
    }

    SDL_RWops* Open() {
        SDL_RWops* stream = SDL_AllocRW();
        stream->type = SDL_RWOPS_UNKNOWN;
        stream->hidden.unknown.data1 = this;
        stream->size = &Memory::Size;
        stream->seek = &Memory::Seek;
        stream->read = [](SDL_RWops*, void*, size_t, size_t) -> size_t { return 0; };
        stream->write = &Memory::Write;
        stream->close = &Memory::Close;
        return stream;
    }
};

// The surface borrows the pixels without a copy, so the picture must outlive it. Rows follow each
// other without padding, four bytes to a pixel.
Surface AsSurface(const Picture& picture) {
    // SDL only reads from it.
    auto* pixels = const_cast<std::byte*>(picture.Pixels.data());
    return {SDL_CreateRGBSurfaceWithFormatFrom(pixels, picture.Width, picture.Height, 32, 4 * picture.Width,
                                               SDL_PIXELFORMAT_RGBA32),
            &SDL_FreeSurface};
}

// The highest byte comes first: 01 2C gives 300. Past the end of the file only the bytes that
// exist count, and none give 0; the min keeps substr from throwing.
size_t ReadNumber(std::string_view file, size_t offset, size_t length) {
    size_t number = 0;
    for (const char byte : file.substr(std::min(offset, file.size()), length)) {
        number = number << 8 | static_cast<unsigned char>(byte);
    }
    return number;
}

// Width and height of a JPEG file: its sections say their length, and the first of a frame its size. 0: it is broken.
std::pair<size_t, size_t> SizeOfJpeg(std::string_view file) {
    // Begins behind the two bytes that open the file. The length counts its own two bytes but not
    // the two of the marker, hence the 2 added; even a length of 0 moves on, so the loop ends.
    for (size_t section = 2; section < file.size(); section += 2 + ReadNumber(file, section + 2, 2)) {
        const size_t kind = ReadNumber(file, section, 2);
        const bool hasLength = kind >= 0xFFC0 && kind < 0xFFFF && (kind < 0xFFD0 || kind > 0xFFD9);
        if (!hasLength) return {};
        // C4, C8 and CC lie among the frame markers but begin no frame.
        const bool isFrame = kind < 0xFFD0 && kind != 0xFFC4 && kind != 0xFFC8 && kind != 0xFFCC;
        // Marker, length and one byte of precision take five bytes; then comes the height, and the
        // width after it.
        if (isFrame) return {ReadNumber(file, section + 7, 2), ReadNumber(file, section + 5, 2)};
    }
    return {};
}

bool IsPng(std::string_view file) { return file.starts_with("\x89PNG"); }

// Each section has its length before its name and a checksum behind it.
bool IsWholePng(std::string_view file) {
    // The signature takes eight bytes. A first section with 13 bytes of data has its checksum at
    // 29, and the next one starts at 33.
    for (size_t section = 8; section + 4 < file.size();) {
        const size_t length = ReadNumber(file, section, 4);
        // The checksum covers the name and the data, but not the length. In a file that is cut off
        // this piece is shorter, and the comparison below fails.
        const std::string_view content = file.substr(section + 4, length + 4);
        const auto sum = crc32_z(0, reinterpret_cast<const Bytef*>(content.data()), content.size());
        section += 8 + length;
        if (content.size() < 4 || sum != ReadNumber(file, section, 4)) return false;
        if (content.starts_with("IEND")) return true;
        section += 4;
    }
    return false;
}

// Nothing in a JPEG file tells damage, but its end can be missing.
bool IsWhole(std::string_view file) {
    // Searched from the back and not only at the very end, so bytes behind the end marker do no
    // harm.
    return IsPng(file) ? IsWholePng(file) : file.rfind("\xFF\xD9") != std::string_view::npos;
}

}  // namespace

// A file of some kilobytes may claim to be a picture that fills all memory.
std::pair<int, int> Picture::SizeOf(std::string_view file) {
    constexpr size_t Most = size_t{8192} * 4096;  // More than any screen has.
    if (!IsPng(file) && !file.starts_with("\xFF\xD8")) throw std::runtime_error("the picture is neither PNG nor JPEG");
    // In a PNG the first section holds the size: 8 bytes of signature, 4 of length and 4 of name
    // put the width at 16 and the height at 20.
    const auto [width, height] =
        IsPng(file) ? std::pair(ReadNumber(file, 16, 4), ReadNumber(file, 20, 4)) : SizeOfJpeg(file);
    // The limit is 33,554,432 pixels, which take 128 MiB when decoded. A JPEG without a readable
    // size comes as 0 by 0, passes here and is refused in the next line.
    if (width * height > Most) throw std::runtime_error("the picture is too large");
    if (width == 0 || height == 0 || !IsWhole(file)) throw std::runtime_error("the picture is broken");
    return {static_cast<int>(width), static_cast<int>(height)};
}

Picture Picture::Decode(std::string_view file) {
    // Called for what it throws; the size is taken from the surface later.
    SizeOf(file);
    // Reads straight from the bytes of the file, which must stay until decoding is done. The
    // loaders leave the stream open, so it is closed here at the end.
    const std::unique_ptr<SDL_RWops, decltype(&SDL_RWclose)> stream(
        SDL_RWFromConstMem(file.data(), static_cast<int>(file.size())), &SDL_RWclose);
    Surface surface(IsPng(file) ? IMG_LoadPNG_RW(stream.get()) : IMG_LoadJPG_RW(stream.get()), &SDL_FreeSurface);
    if (!surface) throw std::runtime_error(std::string("the picture is broken: ") + IMG_GetError());
    // This format means red, green, blue and alpha in this order in memory, whatever the byte
    // order of the machine. Encoding and Missing count on the same.
    if (surface->format->format != SDL_PIXELFORMAT_RGBA32) {
        surface.reset(SDL_ConvertSurfaceFormat(surface.get(), SDL_PIXELFORMAT_RGBA32, 0));
        if (!surface) throw std::runtime_error(std::string("the picture can't be used: ") + SDL_GetError());
    }
    Picture picture;
    picture.Width = surface->w;
    picture.Height = surface->h;
    picture.Pixels.reserve(size_t{4} * surface->w *
                           surface->h);  // Clearing them first would take longer than decoding.
    for (int y = 0; y < surface->h; ++y) {
        // SDL may pad its rows, so the pitch can be more than four bytes times the width; only the
        // pixels of each row are taken over.
        const auto* row = static_cast<const std::byte*>(surface->pixels) + static_cast<ptrdiff_t>(y) * surface->pitch;
        picture.Pixels.insert(picture.Pixels.end(), row, row + static_cast<ptrdiff_t>(4) * surface->w);
    }
    return picture;
}

Picture Picture::Missing(int width, int height) {
    constexpr int Field = 16;
    Picture picture(width, height);
    std::byte* pixel = picture.Pixels.data();
    for (int y = 0; y < height; ++y) {
        for (int x = 0; x < width; ++x, pixel += 4) {
            // Squares of 16 pixels: at x 20 and y 5 the sum is 1 + 0, which is odd and so light.
            const bool dark = (x / Field + y / Field) % 2 == 0;
            pixel[0] = std::byte(dark ? 214 : 255);
            pixel[1] = std::byte(dark ? 40 : 214);
            pixel[2] = std::byte(dark ? 160 : 244);
            pixel[3] = std::byte{255};
        }
    }
    return picture;
}

std::string Picture::EncodePng() const {
    Memory memory;
    // The 1 has SDL close the stream, which frees it. The surface lives until the end of this
    // call, and the bytes are complete after it.
    if (IMG_SavePNG_RW(AsSurface(*this).get(), memory.Open(), 1) != 0) {
        throw std::runtime_error(std::string("the picture can't be saved: ") + IMG_GetError());
    }
    return std::move(memory.bytes);
}

std::string Picture::EncodeJpeg(int quality) const {
    Memory memory;
    // JPEG has no alpha, so transparency is lost here, unlike in a PNG.
    if (IMG_SaveJPG_RW(AsSurface(*this).get(), memory.Open(), 1, quality) != 0) {
        throw std::runtime_error(std::string("the picture can't be saved: ") + IMG_GetError());
    }
    return std::move(memory.bytes);
}

}  // namespace Engine
