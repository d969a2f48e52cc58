/*
 * Offers the languages of guilds in a grid and passes the chosen one to the listeners of Selected.
 * Init fills the grid from GuildManager::Languages, Toggle shows or hides the view, and a choice
 * hides it before it is announced.
 */
#include "social/guilds/GuildLanguageSelection.h"

#include "core/ILocalization.h"
#include "engine/base/Contains.h"
#include "engine/widgets/Image.h"
#include "engine/widgets/Label.h"
#include "social/guilds/GuildManager.h"

namespace Verantis::Pavilo {

static const Views<CreateGuildLanguageEntry, GuildLanguageSelection> knownGuildLanguageSelection;

static constexpr const char* AllLanguages = "all";

std::string FlagOfLanguage(const std::string& language) {
    const auto& languages = GuildManager::Languages;
    // "all" isn't in the list but has a flag of its own. Anything unknown falls back to the first
    // language, which gives "flag_english".
    const bool isKnown = language == AllLanguages || Contains(languages, language);
    return "flag_" + (isKnown ? language : languages.front());
}

void CreateGuildLanguageEntry::Bind(Bindings& bind) { bind("LanguageFlagSprite", flag)("LanguageLabel", name); }

void CreateGuildLanguageEntry::SetData(const std::string& language) {
    flag->SetSpriteName(FlagOfLanguage(language));
    name->SetText(Loca::Get("language_" + language));
}

void GuildLanguageSelection::Bind(Bindings& bind) {
    bind("LanguageEntryGrid", entries).Setting("all", all);
    bind("Toggle", &GuildLanguageSelection::Toggle)("OnLanguageSelected", &GuildLanguageSelection::OnLanguageSelected);
}

void GuildLanguageSelection::Init() {
    std::vector<std::string> languages = GuildManager::Languages;
    // Changes the local copy, not the shared list. The setting must have been read by Bind before
    // this.
    if (all) languages.insert(languages.begin(), AllLanguages);
    entries.UpdateData(std::move(languages));
}

void GuildLanguageSelection::Toggle() { Host().SetActive(!Host().Active()); }

void GuildLanguageSelection::OnLanguageSelected(SceneObject& control) {
    const std::string* language = entries.ItemOf(control);
    // The view closes even if the control has no entry; Selected is then not raised.
    Host().SetActive(false);
    if (language) Selected(*language);
}

}  // namespace Verantis::Pavilo
