#pragma once

#include <optional>

#include "engine/draw/Renderers.h"
#include "engine/scene/Component.h"
#include "park/model/GameEntity.h"
#include "park/model/JobType.h"

namespace Verantis::Pavilo {

// Over the head of a visitor who misses something. A tap tells what, and leads to the shop.
class VisitorBubble : public Component {
public:
    explicit VisitorBubble(GameEntityPointer visitor) : visitor(std::move(visitor)) {}
    void OnCreated() override;
    void OnFrame(float gameSeconds) override;

private:
    void Show(std::optional<JobType> need);
    void TellWish();

    const GameEntityPointer visitor;
    Ref<SpriteRenderer> picture;
    std::optional<JobType> shown;
    float untilNextLook = 0;
};

}  // namespace Verantis::Pavilo
