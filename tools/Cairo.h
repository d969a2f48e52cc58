#pragma once

#include <cairo.h>

#include <memory>

// What belongs to libraries written in C and is freed with its owner.
namespace Tools {

template <auto Free>
struct Deleter {
    void operator()(auto* object) const { Free(object); }
};
using Surface = std::unique_ptr<cairo_surface_t, Deleter<cairo_surface_destroy>>;
using Canvas = std::unique_ptr<cairo_t, Deleter<cairo_destroy>>;

}  // namespace Tools
