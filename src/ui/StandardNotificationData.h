#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/base/Math.h"
#include "engine/draw/Text.h"
#include "ui/Popups.h"

namespace Verantis::Core {

// One value row of the standard popup: "+250 experience".
struct PopupDisplayData {
    enum class ValueTypes { Money = 0, Premium = 1, Xp = 2, BreedingChance = 3, Achievement = 4, NotDisplayedData = 5 };
    ValueTypes ValueType = ValueTypes::Money;
    std::string Value;
    std::string Description;
};

// What most popups show: a title, a text, a picture, value rows.
class StandardNotificationData : public INotificationData {
public:
    std::string SubTitle;
    std::string Icon;            // A sprite.
    std::string IconOverlay;     // Drawn over it.
    int FixedImageHeight = 0;    // 0: the picture keeps its own size.
    float FixedImageAspect = 0;  // Width by height, with a fixed height.
    Engine::Vector2 IconOffset;
    std::vector<PopupDisplayData> AdditionalData;
    Engine::TextAlign Alignment = Engine::TextAlign::Center;
    int Id = 0;
};

}  // namespace Verantis::Core
