/*
 * Compares two states of a page: the constructor notes the slot of each card before a rebuild, and
 * Animate, called with the page after it, shifts each card back to where it came from. From there
 * the items glide home by themselves.
 */
#include "cards/bar/CardBarChangeAnimator.h"

#include "engine/base/Contains.h"
#include "engine/widgets/PlayAnimation.h"

namespace Verantis::Pavilo {

CardBarChangeAnimator::CardBarChangeAnimator(const std::vector<CardBarTile*>& page, float slotWidth)
    : slotWidth(slotWidth) {
    for (size_t slot = 0; slot < page.size(); ++slot) slotsBefore.emplace(page[slot]->Card()->Id, slot);
}

// Cards from the next page come in behind those that were here.
void CardBarChangeAnimator::Animate(const std::vector<CardBarTile*>& page, const std::vector<int>& changedCards) const {
    constexpr float NewCardYOffset = 300;
    constexpr float NewCardTweenTime = 0.5F;
    size_t next = slotsBefore.size();
    for (size_t slot = 0; slot < page.size(); ++slot) {
        CardBarDragItem& item = page[slot]->DragItem();
        const int id = page[slot]->Card()->Id;
        const auto before = slotsBefore.find(id);
        const bool hasChanged = Contains(changedCards, id);
        if (before == slotsBefore.end() && hasChanged) {
            // Leaves before next is counted up, so that falling cards take no place in the row
            // behind the page.
            item.ComeFrom({0, NewCardYOffset});
            TweenFrom(item.Host(), WidgetAlpha, {0}, {.Duration = NewCardTweenTime});
            continue;
        }
        if (hasChanged) item.Bump();
        const size_t from = before == slotsBefore.end() ? next++ : before->second;
        // From slot 0 to slot 2 with a width of 80 gives -160: the card starts two slots further
        // left.
        item.ComeFrom({(static_cast<float>(from) - static_cast<float>(slot)) * slotWidth, 0});
    }
}

}  // namespace Verantis::Pavilo
