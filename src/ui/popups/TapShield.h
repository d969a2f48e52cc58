#pragma once

#include <optional>

#include "engine/widgets/Widget.h"
#include "ui/ViewModelBehavior.h"

namespace Verantis::Core {

// Something has just come or gone: for a moment it takes no taps, which were meant for what was there before.
struct ShieldTapsMessage : MessageBase {
    static constexpr double WayOfTap = 0.4;
    double Seconds = WayOfTap;
    std::optional<Bounds> Place = {};  // Where that was; none: everywhere.
};

class TapShield : public ViewModelBehavior {
public:
    void Bind(Bindings& bind) override { bind("Shield", shield); }
    void OnFrame(float gameSeconds) override;

protected:
    void OnAwake() override;

private:
    void Cover(const ShieldTapsMessage& message);

    Ref<Widget> shield;
    double seconds = 0;  // That are left.
    double longest = 0;  // Likewise, however many taps follow.
    double lastFrame = 0;
};

}  // namespace Verantis::Core
