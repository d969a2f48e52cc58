#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_set>
#include <vector>

#include "park/model/Array2D.h"
#include "park/model/Cell.h"

namespace Verantis::Pavilo {

// A set of cells that remembers the order in which they came: footprints, overlays, paths. Copies cost nothing: they
// share the cells until one of them changes.
class CellSet {
public:
    using value_type = Cell;  // NOLINT: so that algorithms and tests take it for a container.
    using const_iterator = std::vector<Cell>::const_iterator;  // NOLINT

    CellSet() = default;
    CellSet(int x, int y, int width, int height) { Add(x, y, width, height); }
    explicit CellSet(const Rectangle2D& area) { Add(area.X, area.Y, area.Width, area.Height); }
    explicit CellSet(const std::vector<Cell>& members);

    void Add(Cell cell);
    void Add(int x, int y, int width, int height);  // Column by column.
    void Remove(Cell cell);
    void Remove(int x, int y, int width, int height);
    void Clear();
    void Merge(const CellSet& other);

    const_iterator begin() const { return Cells().begin(); }
    const_iterator end() const { return Cells().end(); }
    const std::vector<Cell>& Cells() const;
    size_t Count() const { return Cells().size(); }
    bool Empty() const { return Cells().empty(); }
    const Rectangle2D& Bounds() const;

    bool Contains(Cell cell) const;
    bool Contains(const CellSet& other) const;
    bool Intersects(const CellSet& other) const;
    // Also when they share an edge; a corner is not enough.
    bool HasContactOrContains(Cell cell) const;
    bool HasContactOrIntersects(const CellSet& other) const;
    bool HasSameCells(const CellSet& other) const { return Count() == other.Count() && Contains(other); }

    CellSet Translated(Cell by) const;
    CellSet Flipped() const;  // Mirrored along the diagonal: x and y change places.

    Vector2 Barycenter() const;                        // The mean of all cells. Of an empty set: (0, 0).
    std::optional<Vector3> WorldCenter() const;        // The same point of the ground; none for an empty set.
    std::optional<Cell> Closest(Vector2 point) const;  // The earlier one of equals.
    CellSet BorderingCells() const;                    // Those outside that share an edge with the set.
    // From the set towards a cell of its border: a unit step, or none.
    std::optional<Cell> DirectionTo(Cell borderCell) const;
    // Rectangles that cover the set together; they may overlap.
    std::vector<Rectangle2D> LargestRectangles() const;

    // A map of the bounds, with this value at each cell of the set.
    template <class T>
    Array2D<T> ToArray(T data) const {
        Array2D<T> map(Bounds());
        for (const Cell cell : *this) map.Set(cell, data);
        return map;
    }

    // The form in which enclosures travel: count as 32 bits, then x and y as 16 bits each, little-endian. Throws
    // std::out_of_range for cells that are too far away for that.
    std::string Serialize() const;
    static std::optional<CellSet> Deserialize(std::string_view bytes);  // None when the length is wrong.

private:
    Rectangle2D GrowRectangle(Cell start) const;
    void Append(Cell cell);  // That is not there yet.
    bool IsRectangle() const;

    struct Members {
        Members() = default;
        Members(const Members& other) : Cells(other.Cells), Bounds(other.Bounds) {}
        std::vector<Cell> Cells;
        std::optional<Rectangle2D> Bounds;
        // Made when it is asked for, and only of large sets that are no rectangle: for a few cells it is faster to look
        // at each.
        std::unique_ptr<std::unordered_set<Cell>> Index;
    };
    Members& Own();
    std::shared_ptr<Members> members;  // Null: there are none.
};

}  // namespace Verantis::Pavilo
