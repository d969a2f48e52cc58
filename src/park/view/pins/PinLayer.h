#pragma once

#include <array>
#include <cmath>
#include <map>
#include <optional>
#include <string>
#include <tuple>
#include <unordered_map>
#include <vector>

#include "engine/draw/Drawable.h"
#include "engine/draw/Sprite.h"
#include "park/model/IEntityManager.h"
#include "park/model/PinModule.h"

namespace Verantis::Pavilo {

struct HitTestMessage;
class ParkView;

// The player has tapped a pin.
struct PinClickedMessage : MessageBase {
    std::string PinType;
};

// The signs over the objects of the park that is shown. An object has one at most, for its oldest pin; the others
// follow. Where signs would cover each other, one stands for all, and the next takes its place.
//
// A large park has more than a thousand. They have no scene objects: what is in view is looked up and drawn by this
// layer, everything else costs nothing.
class PinLayer : public Drawable {
public:
    void Show(IEntityManager* newPark, const ParkView& view);
    std::optional<Vector3> MiddleOf(const GameEntity& entity) const;  // Of its sign; none when it isn't seen.
    const GameEntity* Find(const std::string& pin) const;  // In the middle of the screen rather than at its edge.
    // A visitor with a wish has walked below the finger: is the tap meant for a sign beside them? Then that answers it,
    // or has just done so.
    bool Claims(const Ray& tap);
    // Below the finger is only what can wait: somebody needed care there, and has walked on since.
    bool ReachesAnimal(const Ray& tap);
    bool IsInUse() const;                       // The player goes from sign to sign.
    void BringForward(const std::string& pin);  // Where it waits behind others of its object.
    // While the player places something, only litter calls them that is in its way.
    void SetHandsAreFull(bool value);

    void OnCreated() override;
    void OnLateFrame() override;
    Bounds WorldBounds() const override;
    void Draw(Canvas& canvas) const override;

private:
    struct Pin {
        Ref<IPinProvider> Provider;
        std::string Type;
        bool ServesWholePen = false;  // That of a trough or a toy.
        bool operator==(const Pin& other) const { return Provider == other.Provider && Type == other.Type; }
    };
    struct Look {
        SpritePointer Base, Icon;
    };
    // Points lie in the plane of the screen, in units of the park.
    struct Sign {
        std::vector<Pin> Pins;       // The oldest first.
        Vector2 Ground;              // Where its object stands.
        bool Stands = false;         // Otherwise another one stands for it, or the player has not been there yet.
        const Look* Face = nullptr;  // That it shows, since:
        double Since = 0;
        std::array<Vector2, 2> FormerTips = {};  // Over who walks: it was there when the finger set off.
        double NextLook = 0;
    };
    struct SignInView {
        const GameEntity* Entity;  // Only a key: it may be gone.
        Sign* Of;                  // While they are gathered.
        Vector2 Tip;
        bool Walks = false;
        float Scale = 1;  // Larger over those who walk away, and in a low view.
        float Size = 0;   // While it grows to that.
        Look Face = {};
    };

    struct Finger {
        Vector2 Place;
        float Width = 0;     // So large are signs for it, at the least.
        bool InRow = false;  // It goes from sign to sign.
    };
    using Aim = std::tuple<bool, bool, float>;

    static int Urgency(const Pin& pin);
    void AddPinsOf(const GameEntity& entity);
    void Add(IPinProvider& provider, const std::string& type);
    void Remove(const HidePinMessage& message);
    void Forget(const GameEntity* entity);
    void PutOnMap(const GameEntity& entity, Sign& sign);
    void TakeOffMap(const GameEntity* entity, const Sign& sign);

    std::vector<SignInView> Gather();
    bool MayCall(const GameEntity* entity, const Sign& sign) const;
    static std::optional<std::vector<Sign*>> WhoGivesWay(const SignInView& sign,
                                                         const std::vector<SignInView>& candidates);
    void MakeRoom(std::vector<SignInView>& candidates) const;
    void Show(SignInView& sign);
    static void RememberPlace(SignInView& sign, double now);
    Vector2 TipOver(const GameEntity& entity, const Sign& sign) const;
    const Look& LookOf(const Pin& pin);

    static std::optional<Aim> AimAt(const SignInView& sign, Vector2 tip, const Finger& finger);
    const SignInView* SignAt(const Finger& finger) const;  // The one that it hits best; null: none.
    void AnswerTap(const HitTestMessage& message);
    void Answer(const SignInView& sign);
    void Click(const GameEntity* entity);

    Ref<IEntityManager> park;
    Ref<const ParkView> view;
    std::unordered_map<const GameEntity*, Sign> signs;
    std::unordered_map<Cell, std::vector<const GameEntity*>> map;  // Those that stand still, by squares of the plane.
    std::vector<const GameEntity*> walkers;
    std::map<std::string, Look> looks;         // By the name of the pin and of its base.
    std::vector<SignInView> inView;            // The farthest first.
    std::vector<GameEntityPointer> obstacles;  // To what the player places.
    bool handsAreFull = false;
    double lastTap = -HUGE_VAL;  // At one of them, on the real-time clock.
    const GameEntity* lastTapped = nullptr;
};

}  // namespace Verantis::Pavilo
