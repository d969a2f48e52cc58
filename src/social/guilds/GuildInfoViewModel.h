#pragma once

#include <string>

#include "social/guilds/IGuildWindowViewModel.h"
#include "ui/ViewModelBehavior.h"

namespace Verantis::Pavilo {

class GuildLanguageSelection;
class GuildProgressViewModel;
class SendGuildMessageViewModel;

// What the guild stands for, how it does, and its office: what a rank may not do there can't be used.
class GuildInfoViewModel : public ViewModelBehavior, public IGuildWindowViewModel {
public:
    void Setup(GuildWindowBase& baseWindow) override;
    void Bind(Bindings& bind) override;

protected:
    void OnAwake() override;
    void Init() override;

private:
    void ShowMotto();
    void ShowFacts();
    void ShowRights();
    void ShowApplications();

    void OnUpdateMotto();
    void TellThatMottoIsSaved();
    void OnSelectLanguage();
    void OnLanguageSelected(const std::string& language);
    void OnAllowMessagesChanged();
    void OnBlockApplicationsChanged();
    void OnShowApplications();
    void OnSendMassMail();
    void OnLeaveGuild();
    void OnDeleteGuild();

    std::string motto;  // As the guild has it. Another text in the input is one that the player has not saved yet.

    Ref<Label> nameUpper, nameLower, members, xp, level, leader, lastDonation;
    Ref<GuildProgressViewModel> progress;
    Ref<TextInput> mottoInput;
    Ref<Button> mottoButton, languageButton, applicationsButton, deleteButton, massMailButton;
    Ref<Toggle> blockMessages, blockApplications;
    Ref<Image> languageFlag;
    Ref<GuildLanguageSelection> languages;
    Ref<SendGuildMessageViewModel> message;
};

}  // namespace Verantis::Pavilo
