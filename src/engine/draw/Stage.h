#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "engine/base/Math.h"
#include "engine/scene/SceneObject.h"

namespace Engine {

class Camera;
class Drawable;
class Renderer;

// While the camera stands still, pictures show the ground and the haze, which hardly ever change. Haze is what has this
// queue: nothing of it lies over another part of it.
enum class StagePart : unsigned char { Ground, Others, Haze };
constexpr int HazeQueue = 3500;

// What there is to see: the running cameras, and the drawables in drawing order. The order is kept between frames,
// and only what says that it has moved or changed is sorted in again. Internal to drawing.
class Stage {
public:
    static Stage& Current();

    struct Entry {
        uint64_t rank;  // Layer, queue group, sorting order and queue, packed so that they compare at once.
        float nearness;
        unsigned age;
        unsigned slot;
        Rectangle area;  // In the plane of the camera's picture, in world units.

        bool operator<(const Entry& other) const {
            if (rank != other.rank) return rank < other.rank;
            if (nearness != other.nearness) return nearness < other.nearness;
            return age < other.age;
        }
    };

    void Add(Drawable& drawable);
    void Remove(Drawable& drawable);
    void SortAgain(const Drawable& drawable);
    unsigned Version() const { return version; }  // Grows with every drawable that comes or goes.
    void Add(Camera& camera);
    void Remove(Camera& camera);

    const std::vector<Camera*>& Cameras() const { return cameras; }  // In drawing order.
    // All of a layer, seen in the direction that the rotation gives.
    std::span<const Entry> InOrder(Layer layer, const Quaternion& rotation);
    static StagePart PartOf(const Entry& entry);
    unsigned GroundVersion() const { return groundVersion; }  // Grows with every change of the ground or the haze.
    static Bounds BoundsOf(const Drawable& drawable);         // An error in there is logged, and the frame goes on.
    const Drawable& Get(const Entry& entry) const { return *slots[entry.slot].drawable; }

    Renderer* Output = nullptr;  // The one that gives the screen its size.

private:
    struct View {
        Quaternion rotation;
        Vector3 right{1, 0, 0}, up{0, 1, 0}, forward{0, 0, 1};
    };
    struct Slot {
        Drawable* drawable = nullptr;  // Null when it is gone.
        bool isStale = false;          // Its entry counts no longer, if it has one.
    };

    void Turn(Layer layer, const Quaternion& rotation);
    void Update();
    void MarkStale(unsigned slot);
    Entry Describe(unsigned slot) const;
    void SortIn(std::vector<Entry>& changed);

    std::vector<Camera*> cameras;
    View views[3];
    std::vector<Slot> slots;
    unsigned version = 0;
    unsigned groundVersion = 0;
    std::vector<unsigned> freeSlots;
    std::vector<unsigned> stale;
    std::vector<unsigned> underWork;  // Kept for its memory, like the list of what has changed.
    std::vector<Entry> entries;
    std::vector<Entry> changed;
};

}  // namespace Engine
