#pragma once

#include <optional>
#include <string>

#include "social/guilds/GuildContestRecords.h"
#include "social/guilds/IGuildWindowViewModel.h"
#include "ui/ViewModelBehavior.h"
#include "ui/parts/ListProvider.h"
#include "ui/parts/RemotePager.h"

namespace Verantis::Pavilo {

class GuildLanguageSelection;
struct GuildInvitationResponse;
class SendGuildMessageViewModel;

// One of all guilds.
class GuildHighscoreEntry : public ViewModelBehavior {
public:
    void Setup(const VOGuildHighScoreEntry& entry, int rank);
    void Select(int guildId);  // 0: none.
    void Bind(Bindings& bind) override;

private:
    int guild = 0;
    Ref<Image> background, flag;
    Ref<Label> rankLabel, name, level, members;
};

// All guilds, by what they have reached: to compare, to write to one, to join one or to found another.
class GuildHighscoreViewModel : public ViewModelBehavior, public IGuildWindowViewModel {
public:
    void Setup(GuildWindowBase& baseWindow) override;
    // A page of what the player wants to see; without an offset, that of the own guild.
    void AskForPage(std::optional<int> offset);

    void Bind(Bindings& bind) override;

protected:
    void OnAwake() override;
    void Init() override;
    void DeInit() override { filter.clear(); }  // Who comes back sees all guilds.

private:
    void ShowPage();
    void ScrollToOwn();
    void ShowOrder();
    void ShowInvitations();
    void SelectEntry(const VOGuildHighScoreEntry* entry);  // Null: none.
    void OnEntryClicked(SceneObject& control) { SelectEntry(guilds.ItemOf(control)); }

    void OnSubmitFilter();
    void WhereAreWe() { AskForPage({}); }
    void OnToggleMemberListOrder() { ToggleOrder("guild.members"); }
    void OnTogglePointsListOrder() { ToggleOrder("guild.points"); }
    void ToggleOrder(const std::string& newOrder);
    void OnSelectLanguage();
    void OnLanguageSelected(const std::string& newLanguage);

    void OnCreateGuild();
    void OnSendApplication();
    void OnApplied(const GuildInvitationResponse& answer);
    void OnWriteMessage();
    void OnShowGuildInvitations();

    static constexpr int GuildsOnPage = 11;
    ListProvider<GuildHighscoreEntry, VOGuildHighScoreEntry> guilds;
    RemotePager pager{GuildsOnPage};
    std::optional<VOGuildHighScoreEntry> selected;

    // What the player wants to see.
    std::string filter, language;
    std::string order = "guild.points";
    bool descending = true;
    bool lookingForOwn = false;
    int appliedTo = 0;  // The guild that thinks about the player's application, since the game began.

    Ref<ScrollView> list;
    Ref<TextInput> filterInput;
    Ref<Image> languageFlag, pointsOrder, membersOrder, selectedFlag;
    Ref<Button> createButton, applyButton, writeButton, whereButton, invitationButton;
    Ref<Label> applyLabel, selectedName, selectedMessage, invitationCount, nothingFound;
    Ref<GuildLanguageSelection> languages;
    Ref<SendGuildMessageViewModel> message;
};

}  // namespace Verantis::Pavilo
