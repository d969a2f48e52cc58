/*
 * Shows the player's own guild with its facts, motto and settings, and passes changes on to
 * GuildManager. Init empties the motto and asks for applications; Setup then draws everything from
 * GuildManager's Guild and can run again whenever that changes. The member's permissions decide
 * which controls can be used. The text in the motto input is compared with the last known motto,
 * so that a redraw does not wipe out what the player is typing.
 */
#include "social/guilds/GuildInfoViewModel.h"

#include "backend/IUserManager.h"
#include "core/DateUtils.h"
#include "core/ILocalization.h"
#include "engine/data/Text.h"
#include "engine/widgets/Button.h"
#include "engine/widgets/Image.h"
#include "engine/widgets/Interface.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/TextInput.h"
#include "park/model/EffectMessages.h"
#include "social/guilds/GuildLanguageSelection.h"
#include "social/guilds/GuildManager.h"
#include "social/guilds/GuildMessages.h"
#include "social/guilds/GuildProgressViewModel.h"
#include "social/guilds/GuildService.h"
#include "social/guilds/GuildWindow.h"
#include "social/guilds/SendGuildMessageViewModel.h"
#include "ui/popups/NotificationIcons.h"
#include "ui/popups/StandardPopup.h"

namespace Verantis::Pavilo {

static const Views<GuildInfoViewModel> knownGuildInfoViewModel;

void GuildInfoViewModel::Bind(Bindings& bind) {
    bind("GuildNameLabelUpper", nameUpper)("GuildNameLabelLower", nameLower)("ProgressViewModel", progress);
    bind("MembersLabel", members)("XpLabel", xp)("LevelLabel", level)("LeaderLabel", leader);
    bind("LastDonationLabel", lastDonation)("MottoInput", mottoInput)("ChangeMottoButton", mottoButton);
    bind("SetLanguageButton", languageButton)("CurrentLanguageSprite", languageFlag);
    bind("ApplicationsButton", applicationsButton);
    // Despite the name it is bound under, this toggle is on when messages are blocked: Setup fills
    // it from BlockMessages, and its value goes unchanged to BlockMessagesFromHighscore.
    bind("AllowMessagesToggle", blockMessages);
    bind("BlockApplicationsToggle", blockApplications)("DeleteGuildButton", deleteButton);
    bind("MassMailButton", massMailButton)("LanguageSelection", languages)("MessageViewModel", message);

    bind("OnUpdateMotto", &GuildInfoViewModel::OnUpdateMotto);
    bind("OnSelectLanguage", &GuildInfoViewModel::OnSelectLanguage);
    bind("OnAllowMessagesChanged", &GuildInfoViewModel::OnAllowMessagesChanged);
    bind("OnBlockApplicationsChanged", &GuildInfoViewModel::OnBlockApplicationsChanged);
    bind("OnShowApplications", &GuildInfoViewModel::OnShowApplications);
    bind("OnSendMassMail", &GuildInfoViewModel::OnSendMassMail)("OnLeaveGuild", &GuildInfoViewModel::OnLeaveGuild);
    bind("OnDeleteGuild", &GuildInfoViewModel::OnDeleteGuild);
}

void GuildInfoViewModel::OnAwake() { languages->Selected.Connect(this, &GuildInfoViewModel::OnLanguageSelected); }

void GuildInfoViewModel::Init() {
    Listen<GuildApplicationsChangedMessage>(&GuildInfoViewModel::ShowApplications);
    Listen(Service<GuildService>()->setGuildDescription.OnComplete, &GuildInfoViewModel::TellThatMottoIsSaved);
    languages->Host().SetActive(false);
    message->Host().SetActive(false);
    // Both are emptied together, so that ShowMotto sees no unsaved text and fills in the guild's
    // motto. An old text left in the input would count as typing and stay.
    motto.clear();
    mottoInput->SetValue("");
    Service<GuildManager>()->GetApplications();  // There may be new ones.
}

void GuildInfoViewModel::Setup(GuildWindowBase& /*baseWindow*/) {
    const auto& guild = Service<GuildManager>()->Guild;
    // ShowMotto, ShowFacts and ShowRights use Guild without checking it themselves, so they must
    // not be reached without a guild.
    if (!guild) return;
    nameUpper->SetText(guild->Name);
    nameLower->SetText(guild->Name);
    languageFlag->SetSpriteName(FlagOfLanguage(guild->Language));
    blockMessages->SetValue(guild->BlockMessages != 0);
    blockApplications->SetValue(guild->BlockApplications != 0);
    progress->UpdateData();
    ShowMotto();
    ShowFacts();
    ShowRights();
    ShowApplications();
}

void GuildInfoViewModel::ShowMotto() {
    // Has to be worked out before motto takes the new text, or a change made by someone else would
    // look like typing. With the motto "Hello", an input of "Hello " is equal once trimmed and
    // gets replaced, while "Hello all" stays.
    const bool isWriting = Trim(mottoInput->Value()) != motto;
    motto = Trim(Service<GuildManager>()->Guild->Description);
    if (!isWriting) mottoInput->SetValue(motto);
}

void GuildInfoViewModel::ShowFacts() {
    Service<GuildManager> guilds;
    const VOGuild& guild = *guilds->Guild;
    // Puts a value into the text of the given key, under the token "value".
    const auto show = [](Label& label, const std::string& key, const TokenValue& value) {
        label.SetText(Loca::Get(key, {{"value", value}}));
    };
    show(*members, "guild_info_members", std::to_string(guild.Members) + "/" + std::to_string(guild.MaxMembers));
    show(*xp, "guild_info_xp", guild.Points);
    show(*level, "guild_info_level", guild.Level);

    const VOGuildMember* first = guilds->Members.Leader();
    // Without a leader in the member list the line still appears, with an empty name.
    leader->SetText(Loca::Get("guild_info_leader", {{"leadertitle", Loca::Get("guild_rank_leader")},
                                                    {"value", first ? first->Username : ""}}));

    const VOGuildMember* payer = guilds->Members.LastDonation();
    // Nobody found, or a member whose two amounts are both 0, means that there has been no
    // donation to tell of.
    if (!payer || (payer->LastDonationMoney == 0 && payer->LastDonationPremium == 0)) {
        return show(*lastDonation, "guild_info_last_donation", Loca::Get("guild_info_last_donation_none"));
    }
    // One amount is shown, and money goes first: 500 money and 0 premium show 500 in the default
    // currency, 0 and 20 show 20 in the premium one.
    const bool coins = payer->LastDonationMoney >= 1;
    // Converted before the time of day is cut off, as the date can differ: 23:30 universal time is
    // already the next day two hours further east.
    const std::string date = DateUtils::DateOnlyString(payer->LastDonationTime.UniversalToLocal());
    show(*lastDonation, "guild_info_last_donation",
         Loca::Get("guild_info_last_donation_value",
                   {{"date", date},
                    {"value", coins ? payer->LastDonationMoney : payer->LastDonationPremium},
                    {"currency", Loca::Get(coins ? "currency_default" : "currency_premium")},
                    {"member", payer->Username}}));
}

void GuildInfoViewModel::ShowRights() {
    const GuildMemberPermissions rights = Service<GuildManager>()->Guild->Permissions();
    // One right covers the motto and the language alike.
    const bool mayDescribe = rights.Check(GuildMemberPermissions::ActionChangeDesc);
    mottoInput->SetUsable(mayDescribe);
    mottoButton->SetUsable(mayDescribe);
    languageButton->SetUsable(mayDescribe);
    deleteButton->SetUsable(rights.Check(GuildMemberPermissions::DeleteGuild));
    // With a single member there is nobody but the sender to read a mass mail.
    const bool hasReaders = Service<GuildManager>()->Guild->Members > 1;
    massMailButton->SetUsable(hasReaders && rights.Check(GuildMemberPermissions::SendMassMail));
    constexpr float Faded = 0.5F;
    // Each toggle is paired with the right it needs. The toggles are faded as well as made
    // unusable, yet still show how the guild is set.
    for (const auto& [toggle, right] : {std::pair(blockMessages, GuildMemberPermissions::BlockMessages),
                                        std::pair(blockApplications, GuildMemberPermissions::BlockApplications)}) {
        toggle->SetUsable(rights.Check(right));
        toggle->SetAlpha(toggle->Usable() ? 1 : Faded);
    }
}

// Called by Setup and again for GuildApplicationsChangedMessage, because the applications that
// Init asks for may arrive after the page was drawn.
void GuildInfoViewModel::ShowApplications() {
    applicationsButton->SetUsable(Service<GuildManager>()->CountWaitingApplications() > 0);
}

// --- The office

void GuildInfoViewModel::OnUpdateMotto() {
    const auto& guild = Service<GuildManager>()->Guild;
    const std::string typed = mottoInput->Value();
    // An unchanged text is not sent. The motto field is left alone until the service reports
    // completion, so a redraw in between still takes the text for unsaved and keeps it.
    if (guild && typed != guild->Description) Service<GuildManager>()->SetGuildDescription(typed);
}

void GuildInfoViewModel::TellThatMottoIsSaved() {
    // From here on the input counts as saved, so the next ShowMotto may replace it with the
    // guild's text again.
    motto = Trim(mottoInput->Value());
    bus->Publish(ShowScrollingUITextMessage(this, Loca::Get("guild_description_changed"),
                                            Interface::PlaceOf(mottoButton->Host())));
}

void GuildInfoViewModel::OnSelectLanguage() { languages->Toggle(); }

void GuildInfoViewModel::OnLanguageSelected(const std::string& language) {
    // Shows the new flag at once, without waiting for an answer. The next Setup sets it from the
    // guild's data again.
    languageFlag->SetSpriteName(FlagOfLanguage(language));
    Service<GuildManager>()->SetLanguage(language);
}

void GuildInfoViewModel::OnAllowMessagesChanged() {
    Service<GuildManager>()->BlockMessagesFromHighscore(blockMessages->Value());
}
void GuildInfoViewModel::OnBlockApplicationsChanged() {
    Service<GuildManager>()->BlockApplications(blockApplications->Value());
}
void GuildInfoViewModel::OnShowApplications() { Service<GuildManager>()->OpenApplicationsPopup(); }
void GuildInfoViewModel::OnSendMassMail() {
    // The recipient here is only a translated text to show; the type is what marks the message as
    // one to all members.
    message->Setup(Loca::Get("message_recipient_all_members"), SendGuildMessageViewModel::Type::AllMembers);
}

void GuildInfoViewModel::OnLeaveGuild() {
    Service<GuildManager> guilds;
    const IUser* user = Service<IUserManager>()->User();
    const VOGuildMember* self = user ? guilds->Members.Find(user->Id) : nullptr;
    // Leaving is expressed as a change of the player's own rank to 0. It needs the player's entry
    // in the member list, so without a user or such an entry nothing happens.
    if (self) guilds->OnRankChanged(*self, 0);
}

void GuildInfoViewModel::OnDeleteGuild() {
    // Runs only if the player confirms. The window is closed right after the request, as its pages
    // would be about a guild that is being dissolved.
    const auto dissolve = [this](auto&) {
        Service<GuildManager>()->DeleteGuild();
        bus->Publish(CloseWindow<GuildWindowBase>(this));
    };
    bus->Publish(Popup(this,
                       {.Title = Loca::Get("title_delete_guild_confirm"),
                        .Content = Loca::Get("text_delete_guild_confirm"),
                        .Icon = NotificationIcons::Error},
                       {RemoveButton("alert_button_yes", dissolve), TextButton("alert_button_no")}));
}

}  // namespace Verantis::Pavilo
