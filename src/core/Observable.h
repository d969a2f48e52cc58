#pragma once

#include <utility>

#include "core/Namespace.h"
#include "engine/base/Event.h"

namespace Verantis::Core {

// A value that tells whenever it is written, also when it stays the same. What listeners write back meanwhile doesn't
// count.
template <class T>
class Observable : public Object {
public:
    explicit Observable(T value = {}) : value(std::move(value)) {}

    const T& Value() const { return value; }
    void SetValue(T newValue) {
        if (isSetting) return;
        value = std::move(newValue);
        const struct Setting {  // Ends also when a listener fails.
            explicit Setting(bool& flag) : flag(flag) { flag = true; }
            ~Setting() { flag = false; }
            bool& flag;
        } setting(isSetting);
        ValueChanged();
    }
    Event<> ValueChanged;

private:
    T value;
    bool isSetting = false;
};

}  // namespace Verantis::Core
