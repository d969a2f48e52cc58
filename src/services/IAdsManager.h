#pragma once

#include "cards/Card.h"

namespace Verantis::Pavilo {

// Films that bring the player parts of a card.
class IAdsManager {
public:
    virtual ~IAdsManager() = default;
    virtual int GetVideosLeft() const = 0;               // Today.
    virtual bool OffersVideos() const = 0;               // To players who want any.
    virtual void OnShowVideoAdPopup() = 0;               // Offers one.
    virtual void OnShowNewVideoAdPopup() = 0;            // Likewise, by a simple question.
    virtual void ShowConfirm() = 0;                      // The next one; before the first it asks for consent.
    virtual CardPointer GetRewardCard() const = 0;       // The part that the films bring.
    virtual CardPointer GetCardForProgress() const = 0;  // The one that the last film brought; null before it.
    // Makes the whole card of them, or tells that there are too few.
    virtual void RedeemCardParts(const CardPointer& part) = 0;
};

}  // namespace Verantis::Pavilo
