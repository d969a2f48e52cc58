#pragma once

#include <string>

#include "core/Namespace.h"
#include "engine/base/Math.h"

namespace Verantis::Pavilo {

// Plays animations by name and turns a character: what those who walk and work in the park do is shown through it.
class IAnimator {
public:
    virtual ~IAnimator() = default;
    virtual bool IsPlaying(const std::string& animationName) const = 0;
    virtual void Play(const std::string& animationName, bool loop, int startFrame) = 0;
    virtual Vector3 Direction() const = 0;
    virtual void SetDirection(Vector3 value) = 0;
};

}  // namespace Verantis::Pavilo
