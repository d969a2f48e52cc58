#pragma once

#include <optional>

#include "engine/widgets/View.h"
#include "park/definitions/CardType.h"
#include "park/view/animation/SetAnimator.h"

namespace Verantis::Pavilo {

class VOCard;

// Shows what a card places, animals alive, as in the news: <Image name="Preview" view="GameEntityPreview"
// fit="Inside"/>
class GameEntityPreview : public View {
public:
    void SetData(int cardId);  // Nothing is seen of a card that nobody knows.

    void OnFrame(float gameSeconds) override;
    void OnDisabled() override { animation.reset(); }

private:
    void ShowPicture(Image& image, const VOCard& card);
    void Place(const std::string& name, CardType type);

    std::optional<AnimationSetInstance> animation;
    const SetAnimationFrame* wanted = nullptr;  // Only compared.
};

}  // namespace Verantis::Pavilo
