#pragma once

#include <map>

#include "engine/widgets/Containers.h"
#include "engine/widgets/Pointer.h"
#include "engine/widgets/Slider.h"

namespace Engine {

// Pages that the player swipes through, each as large as the view. However many there are, the few objects in it show
// them in turn: whoever listens to Filled puts the content of a page into an object when it comes near.
//
//     <PageView><Grid/><Grid/><Grid/></PageView>
//
// The page nearest to the middle springs there when the finger lets go; a short flick turns to the next one.
class PageView : public Panel, public IPointerReceiver {
public:
    Direction Along = Direction::Horizontal;

    int PageCount() const { return count; }
    int Page() const { return page; }  // From 0: the one in the middle, or where it is going.
    SceneObject* Shown() const;        // The object of that page; null without pages.
    // Fills all of them anew, and shows that one at once. If it is on its way already, also by a finger, it goes on.
    void SetPages(int newCount, int at);
    void TurnTo(int newPage);  // Slides there. Pages that don't exist: to the first or last.
    void LetGo();              // The finger meant something else: back to where it began.

    Event<SceneObject&, int> Filled;  // That object shows this page from now on.
    Event<> Turned;                   // Page() is another one: not by SetPages.

    void ListAttributes(Attributes& has) override;
    void OnCreated() override;
    void OnFrame(float gameSeconds) override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnDragStart(const PointerState& pointer) override;
    void OnDrag(const PointerState& pointer, Vector2 movement) override;
    void OnDragEnd(const PointerState& pointer) override;
    void OnScroll(const PointerState& pointer, float wheel) override;

protected:
    void ArrangeItems(const std::vector<Widget*>& items, Rectangle area) override;

private:
    bool Across() const { return Along == Direction::Horizontal; }
    int Nearest(float position) const;
    float Way(Vector2 from, Vector2 to) const;  // In pages, between two points of the screen.
    int FlickedPages(const PointerState& pointer) const;
    void SetPage(int newPage);
    void MoveTo(float newPlace);
    void FillNear();

    int count = 1;
    int page = 0;
    float place = 0;           // Which page is in the middle: 1.5 shows half of the second and half of the third.
    std::map<int, int> shows;  // Which page each of the objects was filled with.
    bool dragged = false;
    double draggedSince = 0;
    int draggedFrom = 0;
    float draggedNow = 0;  // Since the last frame.
    float speed = 0;       // Pages per second.
};

}  // namespace Engine
