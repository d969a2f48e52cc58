#pragma once

#include "ui/ViewModelBehavior.h"

namespace Verantis::Pavilo {

// Leads to the guilds, or tells of them where there are none yet.
class GuildButton : public ViewModelBehavior {
public:
    void Bind(Bindings& bind) override;

private:
    void OpenGuilds();
};

// How many wait for the player: who has applied, for who may accept them, guilds that have invited the player, and
// notes on the wall that they haven't read. Nothing when there are none. In the window each tab counts its own:
//     <GuildCounter of="applications"/>    <GuildCounter of="wall"/>
class GuildCounter : public ViewModelBehavior {
public:
    void Bind(Bindings& bind) override;

protected:
    void Init() override;

private:
    void Show();
    size_t Count() const;

    std::string of;
    Ref<SceneObject> badge;
    Ref<Label> counter;
};

// A guild has taken the player in, who hasn't been there yet.
class GuildWelcomeSign : public ViewModelBehavior {
public:
    void Bind(Bindings& bind) override;

protected:
    void Init() override;

private:
    void Show();

    Ref<Widget> sign;
};

}  // namespace Verantis::Pavilo
