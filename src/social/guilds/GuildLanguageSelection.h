#pragma once

#include <string>

#include "ui/ViewModelBehavior.h"
#include "ui/parts/ListProvider.h"

namespace Verantis::Pavilo {

// The sprite of a language that guilds have, or "all".
std::string FlagOfLanguage(const std::string& language);

// One language, with its flag.
class CreateGuildLanguageEntry : public ViewModelBehavior {
public:
    void SetData(const std::string& language);
    void Bind(Bindings& bind) override;

private:
    Ref<Image> flag;
    Ref<Label> name;
};

// All languages of guilds, to choose one. It lies over the view that opens it; with all="true" the player may want
// them all: <GuildLanguageSelection name="LanguageSelection" active="false"/>
class GuildLanguageSelection : public ViewModelBehavior {
public:
    Event<const std::string&> Selected;
    void Toggle();

    void Bind(Bindings& bind) override;

protected:
    void Init() override;

private:
    void OnLanguageSelected(SceneObject& control);

    ListProvider<CreateGuildLanguageEntry, std::string> entries;
    bool all = false;
};

}  // namespace Verantis::Pavilo
