#pragma once

namespace Verantis::Pavilo {

class ITutorialManager {
public:
    virtual ~ITutorialManager() = default;
    virtual bool InTutorial() const = 0;  // At least one is not finished: adverts wait.
};

}  // namespace Verantis::Pavilo
