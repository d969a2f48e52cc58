#pragma once

#include <map>
#include <vector>

#include "cards/bar/CardBarTile.h"

namespace Verantis::Pavilo {

// Makes a rebuilt page readable: what was on it before glides to its new place, what is new falls into its own.
class CardBarChangeAnimator {
public:
    CardBarChangeAnimator(const std::vector<CardBarTile*>& page, float slotWidth);

    void Animate(const std::vector<CardBarTile*>& page, const std::vector<int>& changedCards) const;

private:
    const float slotWidth;
    std::map<int, size_t> slotsBefore;  // By the ids of their cards.
};

}  // namespace Verantis::Pavilo
