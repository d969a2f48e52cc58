#pragma once

#include "engine/widgets/View.h"

namespace Engine {
class Image;
class Label;
}  // namespace Engine

namespace Verantis::Core {

struct ILevel;

// The player's level and how far the next one is.
class LevelBar : public Engine::View {
public:
    void Bind(Engine::Bindings& bind) override;
    void UpdateLevel(const ILevel& level);

private:
    Engine::Ref<Engine::Image> currentXpFill;
    Engine::Ref<Engine::Label> currentLevel;
    Engine::Ref<Engine::Label> xp;
};

}  // namespace Verantis::Core
