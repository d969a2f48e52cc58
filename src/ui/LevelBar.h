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
    Engine::Ref<Engine::Image> CurrentXpFill;
    Engine::Ref<Engine::Label> CurrentLevel;
    Engine::Ref<Engine::Label> Xp;
};

}  // namespace Verantis::Core
