/*
 * Small value types for points, turns, transforms, colors, rectangles, rays and boxes, with their
 * short operations inline. A Quaternion holds a turn, and a Matrix joins it with scale and
 * position to carry points and directions from one space to another. Rays and boxes are built on
 * Vector3. The types are plain aggregates whose defaults are neutral, such as no turn or opaque
 * white, and their comparisons are exact, without tolerance for rounding.
 */
#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>

// Space: y up, the ground is the plane y = 0, cameras look along +z (left-handed).
// Rotations are Euler angles in degrees; (x, y, z) turns about z first, then x, then y.
namespace Engine {

struct Vector2 {
    float x = 0, y = 0;

    Vector2 operator+(Vector2 other) const { return {x + other.x, y + other.y}; }
    Vector2 operator-(Vector2 other) const { return {x - other.x, y - other.y}; }
    Vector2 operator*(float factor) const { return {x * factor, y * factor}; }
    Vector2& operator+=(Vector2 other) { return *this = *this + other; }
    bool operator==(const Vector2&) const = default;
    float Length() const { return std::hypot(x, y); }
};

struct Vector3 {
    float x = 0, y = 0, z = 0;

    Vector3 operator+(Vector3 other) const { return {x + other.x, y + other.y, z + other.z}; }
    Vector3 operator-(Vector3 other) const { return {x - other.x, y - other.y, z - other.z}; }
    Vector3 operator-() const { return {-x, -y, -z}; }
    Vector3 operator*(float factor) const { return {x * factor, y * factor, z * factor}; }
    // Component by component, as scales are combined; Dot and Cross are the other products.
    Vector3 operator*(Vector3 other) const { return {x * other.x, y * other.y, z * other.z}; }
    Vector3& operator+=(Vector3 other) { return *this = *this + other; }
    bool operator==(const Vector3&) const = default;
    float Length() const { return std::sqrt(x * x + y * y + z * z); }
    Vector3 Normalized() const {
        const float length = Length();
        // A vector of length 0 stays zero, instead of becoming a division by 0.
        return length > 0 ? *this * (1 / length) : Vector3{};
    }
};

inline float Dot(Vector3 a, Vector3 b) { return a.x * b.x + a.y * b.y + a.z * b.z; }
// The order matters, as swapping the arguments flips the sign. Right (1, 0, 0) with up (0, 1, 0)
// gives forward (0, 0, 1).
inline Vector3 Cross(Vector3 a, Vector3 b) {
    return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
}
// The share is not limited to 0 to 1: Lerp(2, 6, 0.5) is 4, and Lerp(2, 6, 1.5) is 8.
inline float Lerp(float from, float to, float share) { return from + (to - from) * share; }
inline Vector3 Lerp(Vector3 from, Vector3 to, float share) { return from + (to - from) * share; }

struct Quaternion {
    float x = 0, y = 0, z = 0, w = 1;

    static Quaternion Euler(Vector3 degrees);
    Vector3 ToEuler() const;
    Quaternion operator*(const Quaternion& other) const;
    // Flipping the axis undoes the turn only while the length is 1, because nothing is divided
    // here.
    Quaternion Inverse() const { return {-x, -y, -z, w}; }
    Vector3 Rotate(Vector3 vector) const;
    // A quaternion and its negative are the same turn but do not compare equal.
    bool operator==(const Quaternion&) const = default;
};

// An affine transform: three axes and the origin.
struct Matrix {
    // The images of the three unit axes, including their scale, so they need not have length 1.
    Vector3 right{1, 0, 0}, up{0, 1, 0}, forward{0, 0, 1}, origin{};

    static Matrix Compose(Vector3 position, const Quaternion& rotation, Vector3 scale);
    Matrix operator*(const Matrix& inner) const;  // First the inner transform, then this one.
    Matrix Inverse() const;
    Vector3 Point(Vector3 point) const { return origin + Direction(point); }
    // Leaves the origin out, so moving an object does not change its directions; Point adds it.
    Vector3 Direction(Vector3 vector) const { return right * vector.x + up * vector.y + forward * vector.z; }
    bool operator==(const Matrix&) const = default;
};

struct Color {
    // FromHex yields 0 to 1, but nothing here limits the channels to that.
    float red = 1, green = 1, blue = 1, alpha = 1;

    static Color FromHex(uint32_t rgba);  // 0xRRGGBBAA
    Color operator*(const Color& other) const {
        return {red * other.red, green * other.green, blue * other.blue, alpha * other.alpha};
    }
    bool operator==(const Color&) const = default;
};
inline Color Lerp(const Color& from, const Color& to, float share) {
    return {Lerp(from.red, to.red, share), Lerp(from.green, to.green, share), Lerp(from.blue, to.blue, share),
            Lerp(from.alpha, to.alpha, share)};
}

// A rectangle by its lowest corner; y goes up or down with the space that it lies in.
struct Rectangle {
    float x = 0, y = 0, width = 0, height = 0;

    float Right() const { return x + width; }
    float Top() const { return y + height; }
    Vector2 Center() const { return {x + width / 2, y + height / 2}; }
    // The left and lower edges belong to it, the right and upper ones don't, so of two rectangles
    // side by side only one contains a point on their border. From x = 0 with width 10, 0 is
    // inside and 10 is not.
    bool Contains(Vector2 point) const { return point.x >= x && point.x < Right() && point.y >= y && point.y < Top(); }
    bool Overlaps(const Rectangle& other) const {
        // Rectangles that only touch along an edge do not overlap.
        return x < other.Right() && other.x < Right() && y < other.Top() && other.y < Top();
    }
    Rectangle Intersection(const Rectangle& other) const;
    bool operator==(const Rectangle&) const = default;
};

struct Ray {
    Vector3 origin, direction;
    // Counts in lengths of the direction, so it is a true distance only when that length is 1.
    Vector3 At(float distance) const { return origin + direction * distance; }
    // Solves for height 0: from y = 10 with direction.y = -2, the distance is 5. The ray must not
    // be level, and one that leads away from the ground gives a point behind its origin.
    Vector3 OnGround() const { return At(-origin.y / direction.y); }
};

// An axis-aligned box.
struct Bounds {
    // The size is the full extent, not half of it: center 3 and size 6 reach from 0 to 6.
    Vector3 center, size;

    Vector3 Low() const { return center - size * 0.5F; }
    Vector3 High() const { return center + size * 0.5F; }
    bool Contains(Vector3 point) const;
    bool Intersects(const Ray& ray) const;  // A box without thickness can be hit too.
    Bounds Union(const Bounds& other) const;
    Bounds Transformed(const Matrix& matrix) const;
};

}  // namespace Engine
