#pragma once

#include <optional>
#include <string>

#include "social/guilds/GuildShoutboxRecords.h"
#include "social/guilds/IGuildWindowViewModel.h"
#include "ui/ViewModelBehavior.h"
#include "ui/parts/ListProvider.h"
#include "ui/parts/RemotePager.h"
#include "ui/popups/AbstractNotification.h"
#include "ui/popups/Popups.h"

namespace Verantis::Pavilo {

class GuildProgressViewModel;

// A note on the wall, or a line of the log.
class GuildShoutboxEntry : public ViewModelBehavior {
public:
    void Setup(const VOGuildShoutboxEntry& shown, int index);
    void Selected(const std::optional<VOGuildShoutboxEntry>& selected);
    void Bind(Bindings& bind) override;

private:
    void ShowAuthor();

    VOGuildShoutboxEntry entry;
    Color color;  // While it is not selected.
    Ref<Label> text;
    Ref<Image> background, author, rank;  // The log names nobody beside its lines.
    Ref<SceneObject> pin;
};

// What members write to each other, and what has happened in the guild.
class GuildShoutboxViewModel : public ViewModelBehavior, public IGuildWindowViewModel {
public:
    static constexpr int ChatEntriesPerPage = 14;
    static constexpr int LogEntriesPerPage = 10;

    void Setup(GuildWindowBase& baseWindow) override;
    void Bind(Bindings& bind) override;

protected:
    void OnAwake() override;
    void Init() override;

private:
    using Entries = ListProvider<GuildShoutboxEntry, VOGuildShoutboxEntry>;
    void Show(Entries& list, RemotePager& pager, const VOGuildShoutbox& page);
    void LookAgain();
    void ShowSelection();
    void SelectEntry(SceneObject& control);

    void OnSend();
    void GiveBack(const std::string& note);
    void OnRefresh();
    void OnPin();
    void OnRemove();
    void OnSettings();

    Entries chat, log;
    RemotePager chatPager{ChatEntriesPerPage}, logPager{LogEntriesPerPage};
    std::optional<VOGuildShoutboxEntry> selected;
    Ref<Label> guildName;
    Ref<GuildProgressViewModel> progress;
    Ref<TextInput> input;
    Ref<Button> pinButton, removeButton;
    Ref<SceneObject> emptyWall;
};

// What the log tells of.
class GuildLogFilterNotification : public AbstractNotification<> {
public:
    void Bind(Bindings& bind) override;

protected:
    void ProcessData(INotificationData& data) override;

private:
    void OnOkay();
    std::vector<Ref<Toggle>> toggles;  // Members, the guild, donations, contests.
};

}  // namespace Verantis::Pavilo
