#pragma once

namespace Verantis::Core {

// For what the back end tells as a whole, while the client changes it, too: an answer that a change has overtaken may
// be outdated, and is asked for again.
class Freshness {
public:
    void Ask() { changesWhenAsked = changes; }
    void Change() { ++changes; }
    bool IsLost() const { return changes != changesWhenAsked; }

private:
    int changes = 0;
    int changesWhenAsked = 0;
};

}  // namespace Verantis::Core
