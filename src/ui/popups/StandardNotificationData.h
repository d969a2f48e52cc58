#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "backend/Price.h"
#include "engine/base/Math.h"
#include "ui/popups/Popups.h"

namespace Engine {
class Image;
enum class TextAlign : unsigned char;
}  // namespace Engine

namespace Verantis::Core {

// One value row of the standard popup: "+250 experience".
struct PopupDisplayData {
    static PopupDisplayData Experience(int64_t gained);

    enum class ValueTypes { Money = 0, Premium = 1, Xp = 2, BreedingChance = 3, Achievement = 4, NotDisplayedData = 5 };
    ValueTypes ValueType = ValueTypes::Money;
    std::string Value;
    std::string Description;
};

// What most popups show: a title, a text, a picture, a price, value rows. Only the text must be there.
class StandardNotificationData : public INotificationData {
public:
    std::string SubTitle;
    std::string Icon;                           // A sprite: see NotificationIcons.
    std::function<void(Image& image)> Picture;  // Draws something else there: see CardImage::Show.
    std::string IconOverlay;                    // Drawn over it.
    int FixedImageHeight = 0;                   // 0: the picture is as large as its frame allows.
    float FixedImageAspect = 0;                 // Width by height, with a fixed height.
    Vector2 IconOffset;                         // Moves the picture in its frame, up and to the right.
    std::optional<VOPrice> Price;
    std::optional<VOPrice> ExchangePrice;  // With both: the one is exchanged for the other.
    std::vector<PopupDisplayData> AdditionalData;
    TextAlign Alignment{};  // Left.
    bool Closes = false;    // By a cross: where no button says "no".
};

}  // namespace Verantis::Core
