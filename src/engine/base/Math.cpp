/*
 * Does the longer calculations behind the value types: turns, affine transforms, colors,
 * rectangles and boxes. Euler angles become a Quaternion, Matrix::Compose turns the scaled axes
 * with it, and Bounds::Transformed uses the resulting Matrix to move a box. Nothing here keeps
 * state, and each function returns a new value. Quaternions are expected to have length 1, as
 * Euler makes them.
 */
#include "engine/base/Math.h"

#include <limits>
#include <numbers>

namespace Engine {

namespace {
// Radians in one degree: multiplying converts to radians, dividing converts back.
constexpr float Radians = std::numbers::pi_v<float> / 180;
}

Quaternion Quaternion::Euler(Vector3 degrees) {
    // A quaternion holds the sine and cosine of half the angle.
    const Vector3 half = degrees * (Radians / 2);
    const Quaternion aboutX{std::sin(half.x), 0, 0, std::cos(half.x)};
    const Quaternion aboutY{0, std::sin(half.y), 0, std::cos(half.y)};
    const Quaternion aboutZ{0, 0, std::sin(half.z), std::cos(half.z)};
    // The rightmost factor acts first: z, then x, then y. Another order would give other turns for
    // the same angles, and ToEuler would no longer match.
    return aboutY * aboutX * aboutZ;
}

Vector3 Quaternion::ToEuler() const {
    const float sinX = 2 * (w * x - y * z);
    // The limit is reached about 0.8 degrees before the pole. The branch also catches sines that
    // rounding has pushed past 1, for which asin has no result. All of the remaining turn is given
    // to y, and z is 0.
    if (std::abs(sinX) > 0.9999F) {  // Looking straight up or down: only y - z is defined.
        return {std::copysign(90.0F, sinX), std::atan2(2 * (w * y - x * z), 1 - 2 * (y * y + z * z)) / Radians, 0};
    }
    return Vector3{std::asin(sinX), std::atan2(2 * (x * z + w * y), 1 - 2 * (x * x + y * y)),
                   std::atan2(2 * (x * y + w * z), 1 - 2 * (x * x + z * z))} *
           (1 / Radians);
}

Quaternion Quaternion::operator*(const Quaternion& other) const {
    return {
        w * other.x + x * other.w + y * other.z - z * other.y, w * other.y - x * other.z + y * other.w + z * other.x,
        w * other.z + x * other.y - y * other.x + z * other.w, w * other.w - x * other.x - y * other.y - z * other.z};
}

Vector3 Quaternion::Rotate(Vector3 vector) const {
    const Vector3 axis{x, y, z};
    // Two cross products instead of a full matrix. For 90 degrees about y, y and w are 0.7071: (0,
    // 0, 1) gives turned = (1.4142, 0, 0), and the sum is (0, 0, 1) + (1, 0, 0) + (0, 0, -1) = (1,
    // 0, 0).
    const Vector3 turned = Cross(axis, vector) * 2;
    return vector + turned * w + Cross(axis, turned);
}

Matrix Matrix::Compose(Vector3 position, const Quaternion& rotation, Vector3 scale) {
    // Without a turn the axes are just scaled, which saves the three rotations.
    if (rotation == Quaternion{}) return {{scale.x, 0, 0}, {0, scale.y, 0}, {0, 0, scale.z}, position};
    // Scaled first and turned afterwards, so the scale acts along the object's own axes.
    return {rotation.Rotate({scale.x, 0, 0}), rotation.Rotate({0, scale.y, 0}), rotation.Rotate({0, 0, scale.z}),
            position};
}

Matrix Matrix::operator*(const Matrix& inner) const {
    // Axes are directions and must not be shifted; only the origin takes this transform's origin
    // along.
    return {Direction(inner.right), Direction(inner.up), Direction(inner.forward), Point(inner.origin)};
}

Matrix Matrix::Inverse() const {
    const float determinant = Dot(right, Cross(up, forward));
    if (determinant == 0) return {{}, {}, {}, {}};  // Something scaled to nothing has no inside.
    // Each row is perpendicular to two of the axes and gives 1 with the third, which is what
    // undoes them.
    const Vector3 rowX = Cross(up, forward) * (1 / determinant);
    const Vector3 rowY = Cross(forward, right) * (1 / determinant);
    const Vector3 rowZ = Cross(right, up) * (1 / determinant);
    // Matrix stores columns, so the rows are laid out across them. The new origin is chosen so
    // that the old one lands on zero.
    return {{rowX.x, rowY.x, rowZ.x},
            {rowX.y, rowY.y, rowZ.y},
            {rowX.z, rowY.z, rowZ.z},
            {-Dot(rowX, origin), -Dot(rowY, origin), -Dot(rowZ, origin)}};
}

Color Color::FromHex(uint32_t rgba) {
    // For 0xFF800000, red is 255 / 255 = 1, green 128 / 255 = 0.502, blue and alpha are 0.
    const auto channel = [rgba](int shift) { return static_cast<float>((rgba >> shift) & 0xFF) / 255; };
    return {channel(24), channel(16), channel(8), channel(0)};
}

Rectangle Rectangle::Intersection(const Rectangle& other) const {
    const float left = std::max(x, other.x);
    const float bottom = std::max(y, other.y);
    // Rectangles that are apart give a size of 0, never a negative one: for 0 to 4 and 6 to 8,
    // left is 6 and the width max(0, 4 - 6) = 0.
    return {left, bottom, std::max(0.0F, std::min(Right(), other.Right()) - left),
            std::max(0.0F, std::min(Top(), other.Top()) - bottom)};
}

bool Bounds::Contains(Vector3 point) const {
    const Vector3 low = Low();
    // Points on any face count as inside, unlike in Rectangle, which leaves out its right and top
    // edges.
    const Vector3 high = High();
    return point.x >= low.x && point.x <= high.x && point.y >= low.y && point.y <= high.y && point.z >= low.z &&
           point.z <= high.z;
}

bool Bounds::Intersects(const Ray& ray) const {
    // Starts at 0, so a box behind the origin is not hit. Each axis narrows the stretch of the ray
    // that lies between its two planes; once nothing is left, the ray misses.
    float nearest = 0;
    float farthest = std::numeric_limits<float>::max();
    const auto clip = [&](float origin, float direction, float low, float high) {
        // A ray parallel to the planes never crosses them: it is between them all along or not at
        // all. This also avoids dividing by 0.
        if (direction == 0) return origin >= low && origin <= high;
        const float first = (low - origin) / direction;
        const float second = (high - origin) / direction;
        // A ray against the axis meets the high plane first, hence min and max. From -10 along +1,
        // a box from -1 to 1 is entered at 9 and left at 11.
        nearest = std::max(nearest, std::min(first, second));
        farthest = std::min(farthest, std::max(first, second));
        return nearest <= farthest;
    };
    const Vector3 low = Low();
    const Vector3 high = High();
    return clip(ray.origin.x, ray.direction.x, low.x, high.x) && clip(ray.origin.y, ray.direction.y, low.y, high.y) &&
           clip(ray.origin.z, ray.direction.z, low.z, high.z);
}

Bounds Bounds::Union(const Bounds& other) const {
    const Vector3 low = Low();
    const Vector3 high = High();
    const Vector3 otherLow = other.Low();
    const Vector3 otherHigh = other.High();
    const Vector3 lowest{std::min(low.x, otherLow.x), std::min(low.y, otherLow.y), std::min(low.z, otherLow.z)};
    const Vector3 highest{std::max(high.x, otherHigh.x), std::max(high.y, otherHigh.y), std::max(high.z, otherHigh.z)};
    return {(lowest + highest) * 0.5F, highest - lowest};
}

Bounds Bounds::Transformed(const Matrix& matrix) const {
    // The absolute values add up how far the turned edges reach along one axis. A box of 2 by 2 by
    // 2, turned 45 degrees about y, becomes 2 * 0.7071 + 2 * 0.7071 = 2.83 wide.
    const auto extent = [this](float right, float up, float forward) {
        return std::abs(right) * size.x + std::abs(up) * size.y + std::abs(forward) * size.z;
    };
    return {
        matrix.Point(center),
        {extent(matrix.right.x, matrix.up.x, matrix.forward.x), extent(matrix.right.y, matrix.up.y, matrix.forward.y),
         extent(matrix.right.z, matrix.up.z, matrix.forward.z)}};
}

}  // namespace Engine
