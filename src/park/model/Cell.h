#pragma once

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdint>
#include <functional>
#include <string>

#include "core/Namespace.h"
#include "engine/base/Math.h"

// The grid of the park. Its x axis is the world's x, its y axis the world's negative z. The sides of a cell are named
// by the compass: north-west lies towards x - 1, north-east towards y - 1, south-east towards x + 1, south-west
// towards y + 1; the farther south, the nearer the viewer.
namespace Verantis::Pavilo {

// One square of the grid, also used as an offset or a direction. Expanded parks reach into negative coordinates.
struct Cell {
    int X = 0;
    int Y = 0;

    bool operator==(const Cell&) const = default;
    Cell operator+(Cell other) const { return {X + other.X, Y + other.Y}; }
    Cell operator-(Cell other) const { return {X - other.X, Y - other.Y}; }
    Cell operator*(int times) const { return {X * times, Y * times}; }
    Cell Flipped() const { return {Y, X}; }

    double DistanceSquared(double x, double y) const { return (X - x) * (X - x) + (Y - y) * (Y - y); }
    double DistanceSquared(Cell other) const { return DistanceSquared(other.X, other.Y); }
    double Distance(double x, double y) const { return std::sqrt(DistanceSquared(x, y)); }
    double Distance(Cell other) const { return Distance(other.X, other.Y); }

    std::string ToString() const { return "[" + std::to_string(X) + ":" + std::to_string(Y) + "]"; }
    // The corner of its square, which reaches to x + 1 and z - 1.
    Vector3 ToVector3() const { return {static_cast<float>(X), 0, static_cast<float>(-Y)}; }
    // The cell that a point of the ground lies in.
    static Cell At(Vector3 world) {
        return {static_cast<int>(std::floor(world.x)), static_cast<int>(std::floor(-world.z))};
    }
};

// To the four sides of a cell.
inline constexpr std::array<Cell, 4> Directions{{{1, 0}, {0, 1}, {-1, 0}, {0, -1}}};

// Covers X ≤ x < X2 and Y ≤ y < Y2.
struct Rectangle2D {
    int X = 0;
    int Y = 0;
    int Width = 0;
    int Height = 0;

    int X2() const { return X + Width; }
    int Y2() const { return Y + Height; }
    int Area() const { return Width * Height; }
    bool operator==(const Rectangle2D&) const = default;

    bool Contains(Cell cell) const { return cell.X >= X && cell.X < X2() && cell.Y >= Y && cell.Y < Y2(); }
    bool Contains(const Rectangle2D& other) const {
        return other.X >= X && other.X2() <= X2() && other.Y >= Y && other.Y2() <= Y2();
    }
    bool Intersects(const Rectangle2D& other) const {
        return X < other.X2() && other.X < X2() && Y < other.Y2() && other.Y < Y2();
    }
    // Also when they touch along an edge or at a corner.
    bool HasContactOrIntersects(const Rectangle2D& other) const {
        return X <= other.X2() && other.X <= X2() && Y <= other.Y2() && other.Y <= Y2();
    }
    bool HasContactOrContains(Cell cell) const { return HasContactOrIntersects({cell.X, cell.Y, 1, 1}); }
    Rectangle2D WidenedBy(int cells) const {  // On each side.
        return {X - cells, Y - cells, Width + 2 * cells, Height + 2 * cells};
    }
    // The smallest rectangle around both.
    Rectangle2D Merged(const Rectangle2D& other) const {
        const int left = std::min(X, other.X);
        const int top = std::min(Y, other.Y);
        return {left, top, std::max(X2(), other.X2()) - left, std::max(Y2(), other.Y2()) - top};
    }
    Rectangle2D Translated(int x, int y) const { return {X + x, Y + y, Width, Height}; }
};

}  // namespace Verantis::Pavilo

template <>
struct std::hash<Verantis::Pavilo::Cell> {
    size_t operator()(Verantis::Pavilo::Cell cell) const noexcept {
        const uint64_t key =
            (static_cast<uint64_t>(static_cast<uint32_t>(cell.X)) << 32) | static_cast<uint32_t>(cell.Y);
        return key * 0x9E3779B97F4A7C15U >> 16;
    }
};
