#pragma once

#include <deque>
#include <vector>

#include "engine/widgets/Image.h"
#include "engine/widgets/Label.h"
#include "park/view/effects/FloatingTexts.h"
#include "ui/ViewModelBehavior.h"
#include "ui/parts/MoveToGameObject.h"

namespace Verantis::Pavilo {
class PlacementButtonProvider;
struct MoodChanged;
}  // namespace Verantis::Pavilo

namespace Verantis::Core {

// One floating text, at its cell wherever the park's camera looks.
class ScrollingTextBehavior : public MoveToGameObject {
public:
    void Show(const ShowScrollingMessageMessage& message);
    bool IsPersistent() const { return data && data->IsPersistent(); }

    void Bind(Bindings& bind) override;
    void OnLateFrame() override;
    std::optional<Vector3> GetWorldPosition() const override { return data->State->Cell().ToVector3(); }

protected:
    Vector2 GetScreenSpaceOffset() const override { return data->FixOffset + Vector2{0, risen}; }
    float Scale() const override { return ParkMagnification(); }

private:
    void Fade(float share);
    void KeepReadable();
    void StayAtSite();
    float BesideMenus(float place) const;
    float LowerEdgeOfBanner(float place) const;  // That it would meet there.
    bool IsBeside(const Widget& other, float place) const;
    float BesideButtons(Vector3 place, float lowest, float highest) const;

    std::optional<ShowScrollingMessageMessage> data;
    double startTime = 0;
    float risen = 0;
    Ref<Image> icon;
    Ref<Label> label;
};

// Shows the floating texts that the features ask for. It lies below the menus.
class ScrollingTextManager : public ViewModelBehavior {
public:
    static constexpr double PauseTime = 0.5;  // Seconds between two texts over one cell.

    void Bind(Bindings& bind) override;
    void OnFrame(float gameSeconds) override;
    const Widget* PlacementButtons() const;  // Null: there are none.

protected:
    void Init() override;

private:
    struct Queue {
        Pavilo::Cell cell;
        bool isWords = false;
        double next = 0;  // When the next text may come.
        std::deque<ShowScrollingMessageMessage> waiting = {};
    };
    void Enqueue(const ShowScrollingMessageMessage& message);
    void ShowMood(const Pavilo::MoodChanged& change);
    void ParkSwitched(bool isOwn);
    void RemoveAll();

    std::vector<Queue> queues;
    bool inOwnPark = true;
    Ref<Pavilo::PlacementButtonProvider> placementButtons;
    Template textPrefab, countdownPrefab;
    Ref<Widget> countdowns;
};

}  // namespace Verantis::Core
