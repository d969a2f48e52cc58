#pragma once

#include <optional>

#include "engine/draw/Renderers.h"
#include "engine/scene/Component.h"
#include "park/model/GameEntity.h"
#include "park/model/JobType.h"

namespace Verantis::Pavilo {

// In a visitor's words, with a way to the shop. JobType::None: nothing is missing.
void TellVisitorsWish(Object* sender, const char* title, JobType need);

// Over the head of a visitor who misses something. A tap tells what, and leads to the shop.
class VisitorBubble : public Component {
public:
    explicit VisitorBubble(GameEntityPointer visitor) : visitor(std::move(visitor)) {}
    void OnCreated() override;
    void OnFrame(float gameSeconds) override;

private:
    void Show(std::optional<JobType> need);

    const GameEntityPointer visitor;
    Ref<SpriteRenderer> picture;
    std::optional<JobType> shown;
    float untilNextLook = 0;
};

}  // namespace Verantis::Pavilo
