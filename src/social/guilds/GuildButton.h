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

// How many wait for the player's answer: who has applied, for who may accept them, or guilds that have invited the
// player. Nothing when there are none.
class GuildApplicationCounter : public ViewModelBehavior {
public:
    void Bind(Bindings& bind) override;

protected:
    void Init() override;

private:
    void Show();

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
