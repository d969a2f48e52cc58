#pragma once

#include "core/Namespace.h"
#include "engine/widgets/View.h"

namespace Verantis::Core {

struct ILevel;

// The player's level and how far the next one is.
class LevelBar : public View {
public:
    void Bind(Bindings& bind) override;
    void UpdateLevel(const ILevel& level);

private:
    Ref<Image> currentXpFill;
    Ref<Label> currentLevel;
    Ref<Label> xp;
};

}  // namespace Verantis::Core
