/*
 * Keeps distinct cells in a list and answers questions of membership, contact and shape about
 * them. Changes to the list go through Own, which first gives the set a list that no copy shares.
 * Add tests for duplicates and hands new cells to Append, which doesn't test. Bounds and the hash
 * index are worked out when a question needs them and stay in the shared members, so Append and
 * Remove must keep both in step with the list.
 */
#include "park/model/CellSet.h"

#include <array>
#include <stdexcept>

namespace Verantis::Pavilo {

namespace {
constexpr size_t SmallSet = 16;
constexpr std::array<Cell, 4> Neighbours{{{-1, 0}, {1, 0}, {0, 1}, {0, -1}}};

void AppendNumber(std::string& bytes, uint32_t value, int size) {
    for (int byte = 0; byte < size; ++byte) bytes += static_cast<char>(value >> (8 * byte));
}
void AppendCoordinate(std::string& bytes, int value, const char* name) {
    // Only -32768 to 32767 survive the trip through 16 bits; a farther coordinate throws instead
    // of wrapping round.
    if (value != static_cast<int16_t>(value)) throw std::out_of_range(name);
    AppendNumber(bytes, static_cast<uint32_t>(value), 2);
}
uint32_t ReadNumber(std::string_view bytes, size_t offset, int size) {
    uint32_t value = 0;
    for (int byte = 0; byte < size; ++byte) {
        // Without the step through unsigned char, a byte from 128 up could be widened as a
        // negative number and set all higher bits.
        value |= static_cast<uint32_t>(static_cast<unsigned char>(bytes[offset + byte])) << (8 * byte);
    }
    return value;
}
}  // namespace

CellSet::CellSet(const std::vector<Cell>& members) {
    if (!members.empty()) Own().Cells.reserve(members.size());
    for (const Cell cell : members) Add(cell);
    // A rectangle is answered from its bounds, so an index built on the way is dropped. Empty is
    // asked first because an empty set counts as a rectangle too.
    if (!Empty() && IsRectangle()) Own().Index.reset();
}

const std::vector<Cell>& CellSet::Cells() const {
    static const std::vector<Cell> none;
    return members ? members->Cells : none;
}

// --- Changes

CellSet::Members& CellSet::Own() {
    if (!members) members = std::make_shared<Members>();
    if (members.use_count() > 1) members = std::make_shared<Members>(*members);
    return *members;
}

void CellSet::Add(Cell cell) {
    if (!Contains(cell)) Append(cell);
}

// The caller vouches that the cell is new: a duplicate would break the count that IsRectangle
// relies on.
void CellSet::Append(Cell cell) {
    const Rectangle2D here{cell.X, cell.Y, 1, 1};
    Members& own = Own();
    own.Cells.push_back(cell);
    if (own.Bounds) own.Bounds = own.Cells.size() == 1 ? here : own.Bounds->Merged(here);
    if (own.Index) own.Index->insert(cell);
}

void CellSet::Add(int x, int y, int width, int height) {
    // Taken once, before the loops: they produce each cell a single time, so a set that starts
    // empty can't meet a duplicate and needs no tests.
    const bool allNew = Empty();
    if (allNew && width > 0 && height > 0)
        Own().Cells.reserve(static_cast<size_t>(width) * static_cast<size_t>(height));
    for (int column = x; column < x + width; ++column) {
        for (int row = y; row < y + height; ++row) {
            if (allNew || !Contains({column, row})) Append({column, row});
        }
    }
}

void CellSet::Remove(Cell cell) {
    if (!Contains(cell)) return;
    Members& own = Own();
    own.Cells.erase(std::ranges::find(own.Cells, cell));
    // The cell may have been the one that held an edge, so the bounds have to be worked out anew.
    own.Bounds.reset();
    if (own.Index) own.Index->erase(cell);
}

void CellSet::Remove(int x, int y, int width, int height) {
    for (const Cell cell : CellSet(x, y, width, height)) Remove(cell);
}

void CellSet::Clear() { *this = {}; }

void CellSet::Merge(const CellSet& other) {
    for (const Cell cell : other) Add(cell);
}

// --- Questions

const Rectangle2D& CellSet::Bounds() const {
    static const Rectangle2D nowhere;
    if (Empty()) return nowhere;
    std::optional<Rectangle2D>& bounds = members->Bounds;
    if (bounds) return *bounds;
    bounds = {members->Cells.front().X, members->Cells.front().Y, 1, 1};
    for (const Cell cell : *this) bounds = bounds->Merged({cell.X, cell.Y, 1, 1});
    return *bounds;
}

bool CellSet::IsRectangle() const {
    // Works because the cells are distinct: three cells in an L have bounds of 2 by 2, and 3 is
    // not 4.
    return Count() == static_cast<size_t>(Bounds().Width) * static_cast<size_t>(Bounds().Height);
}

// Up to 16 cells are searched one by one, a larger rectangle needs only its bounds, and anything
// else gets an index, which Append and Remove then keep up to date.
bool CellSet::Contains(Cell cell) const {
    if (Count() <= SmallSet) return std::find(begin(), end(), cell) != end();
    if (IsRectangle()) return Bounds().Contains(cell);
    if (!members->Index) members->Index = std::make_unique<std::unordered_set<Cell>>(begin(), end());
    return members->Index->contains(cell);
}

bool CellSet::Contains(const CellSet& other) const {
    return std::ranges::all_of(other, [this](Cell cell) { return Contains(cell); });
}

bool CellSet::Intersects(const CellSet& other) const {
    return Bounds().Intersects(other.Bounds()) &&
           std::ranges::any_of(other, [this](Cell cell) { return Contains(cell); });
}

bool CellSet::HasContactOrContains(Cell cell) const {
    // The bounds test also lets corners through, so the four neighbours decide. For a set of just
    // (0, 0), the cell (1, 1) passes the bounds, but none of its neighbours is a member.
    return Contains(cell) ||
           (Bounds().HasContactOrContains(cell) &&
            std::any_of(Neighbours.begin(), Neighbours.end(), [&](Cell step) { return Contains(cell + step); }));
}

bool CellSet::HasContactOrIntersects(const CellSet& other) const {
    return Bounds().HasContactOrIntersects(other.Bounds()) &&
           std::ranges::any_of(other, [this](Cell cell) { return HasContactOrContains(cell); });
}

// --- Other sets

CellSet CellSet::Translated(Cell by) const {
    CellSet moved;
    if (!Empty()) moved.Own().Cells.reserve(Count());
    for (const Cell cell : *this) moved.Append(cell + by);
    return moved;
}

CellSet CellSet::Flipped() const {
    CellSet flipped;
    for (const Cell cell : *this) flipped.Append(cell.Flipped());
    return flipped;
}

Vector2 CellSet::Barycenter() const {
    Vector2 sum;
    for (const Cell cell : *this) sum += {static_cast<float>(cell.X), static_cast<float>(cell.Y)};
    return Empty() ? sum : sum * (1 / static_cast<float>(Count()));
}

std::optional<Vector3> CellSet::WorldCenter() const {
    if (Empty()) return {};
    const Vector2 middle = Barycenter();
    return Vector3{middle.x, 0, -middle.y};
}

std::optional<Cell> CellSet::Closest(Vector2 point) const {
    std::optional<Cell> best;
    for (const Cell cell : *this) {
        const bool closer = !best || cell.DistanceSquared(point.x, point.y) < best->DistanceSquared(point.x, point.y);
        if (closer) best = cell;
    }
    return best;
}

CellSet CellSet::BorderingCells() const {
    CellSet border;
    for (const Cell cell : *this) {
        for (const Cell step : Neighbours) {
            if (!Contains(cell + step)) border.Add(cell + step);
        }
    }
    return border;
}

std::optional<Cell> CellSet::DirectionTo(Cell borderCell) const {
    for (const Cell step : Neighbours) {
        // The step leads from the border cell into the set, so the answer is its opposite: from
        // (1, 0) the step (-1, 0) reaches the member (0, 0), and (1, 0) is returned. If several
        // sides touch, the first in Neighbours wins.
        if (Contains(borderCell + step)) return Cell{-step.X, -step.Y};
    }
    return {};
}

std::vector<Rectangle2D> CellSet::LargestRectangles() const {
    std::vector<Rectangle2D> rectangles;
    for (const Cell cell : *this) {
        const bool covered =
            std::ranges::any_of(rectangles, [cell](const Rectangle2D& rectangle) { return rectangle.Contains(cell); });
        if (!covered) rectangles.push_back(GrowRectangle(cell));
    }
    return rectangles;
}

// Grows on any side whose neighbours all belong to the set, until no side is left.
Rectangle2D CellSet::GrowRectangle(Cell start) const {
    Rectangle2D grown{start.X, start.Y, 1, 1};
    const auto tryToAdd = [&](const Rectangle2D& strip) {
        for (int x = strip.X; x < strip.X2(); ++x) {
            for (int y = strip.Y; y < strip.Y2(); ++y) {
                if (!Contains(Cell{x, y})) return false;
            }
        }
        grown = grown.Merged(strip);
        return true;
    };
    // After each strip that fits, the sides are tried again from the first. With the cells (0, 0),
    // (1, 0), (0, 1), growth from (0, 0) ends at 2 by 1, as (1, 1) is missing; (0, 1) then grows
    // to 1 by 2, and both rectangles share (0, 0).
    while (tryToAdd({grown.X - 1, grown.Y, 1, grown.Height}) || tryToAdd({grown.X2(), grown.Y, 1, grown.Height}) ||
           tryToAdd({grown.X, grown.Y - 1, grown.Width, 1}) || tryToAdd({grown.X, grown.Y2(), grown.Width, 1})) {
    }
    return grown;
}

// --- Binary form

std::string CellSet::Serialize() const {
    std::string bytes;
    AppendNumber(bytes, static_cast<uint32_t>(Count()), 4);
    for (const Cell cell : *this) {
        AppendCoordinate(bytes, cell.X, "x");
        AppendCoordinate(bytes, cell.Y, "y");
    }
    return bytes;
}

std::optional<CellSet> CellSet::Deserialize(std::string_view bytes) {
    // The first test keeps ReadNumber from reading past the end. Two cells need 4 + 4 * 2 = 12
    // bytes.
    if (bytes.size() < 4 || bytes.size() != 4 + size_t{4} * ReadNumber(bytes, 0, 4)) return {};
    std::vector<Cell> members;
    for (size_t offset = 4; offset < bytes.size(); offset += 4) {
        // The cast to int16_t brings the sign back: -1 travels as 65535.
        members.push_back({static_cast<int16_t>(ReadNumber(bytes, offset, 2)),
                           static_cast<int16_t>(ReadNumber(bytes, offset + 2, 2))});
    }
    return CellSet(members);
}

}  // namespace Verantis::Pavilo
