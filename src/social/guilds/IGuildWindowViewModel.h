#pragma once

namespace Verantis::Pavilo {

class GuildWindowBase;

// A tab of the guild window. It is set up whenever it is shown, and again with everything that the back end tells.
class IGuildWindowViewModel {
public:
    virtual ~IGuildWindowViewModel() = default;
    virtual void Setup(GuildWindowBase& baseWindow) = 0;
};

}  // namespace Verantis::Pavilo
