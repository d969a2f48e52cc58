#pragma once

#include <algorithm>
#include <stdexcept>
#include <vector>

#include "core/Namespace.h"
#include "park/model/Cell.h"

namespace Verantis::Pavilo {

// A value for each cell of a rectangle. Cells outside of it, and those with T's empty value, such as 0, read as what
// the reader names instead.
template <class T>
class Array2D {
public:
    Array2D() = default;
    explicit Array2D(Rectangle2D area, T content = {})
        : area(area), values(static_cast<size_t>(std::max(0, area.Area())), content) {}

    const Rectangle2D& Area() const { return area; }
    T Get(Cell cell, T otherwise = {}) const {
        const T value = area.Contains(cell) ? values[Index(cell)] : T{};
        return value == T{} ? otherwise : value;
    }
    // By column and row of the map itself, both from 0.
    T LocalGet(int x, int y, T otherwise = {}) const { return Get({area.X + x, area.Y + y}, otherwise); }
    T DirectGet(int x, int y) const {  // Throws std::out_of_range.
        const Cell cell{area.X + x, area.Y + y};
        if (!area.Contains(cell)) throw std::out_of_range(cell.ToString() + " lies outside of the map");
        return values[Index(cell)];
    }
    void Set(Cell cell, T content) {  // Outside, nothing happens.
        if (area.Contains(cell)) values[Index(cell)] = content;
    }
    void Fill(T content) { std::fill(values.begin(), values.end(), content); }
    void Replace(T before, T after) { std::replace(values.begin(), values.end(), before, after); }
    // The same values over another rectangle, by their cells.
    Array2D Clipped(Rectangle2D other) const {
        Array2D clipped(other);
        for (int y = std::max(area.Y, other.Y); y < std::min(area.Y2(), other.Y2()); ++y) {
            for (int x = std::max(area.X, other.X); x < std::min(area.X2(), other.X2()); ++x) {
                clipped.Set({x, y}, Get({x, y}));
            }
        }
        return clipped;
    }

private:
    size_t Index(Cell cell) const {
        return static_cast<size_t>(cell.Y - area.Y) * static_cast<size_t>(area.Width) +
               static_cast<size_t>(cell.X - area.X);
    }
    Rectangle2D area;
    std::vector<T> values;
};

}  // namespace Verantis::Pavilo
