/*
 * Fills the widgets that show guild members: a place in the list, the details of one member, and
 * the figures of that member's park. In each view Bind ties names from the scene to fields, and
 * SetData writes a member's data into them, so Bind has to come first. The details view keeps a
 * copy of its member for the buttons, hands the same data to the park view, and switches that one
 * on and off.
 */
#include "social/guilds/GuildMemberViews.h"

#include <algorithm>

#include "backend/IUserManager.h"
#include "cards/CardImage.h"
#include "cards/ICardManager.h"
#include "core/DateUtils.h"
#include "core/ILocalization.h"
#include "engine/widgets/Button.h"
#include "engine/widgets/Image.h"
#include "engine/widgets/Label.h"
#include "social/guilds/GuildManager.h"
#include "social/guilds/GuildPopups.h"
#include "social/guilds/GuildRankNotification.h"
#include "ui/parts/ProgressBarWithText.h"

namespace Verantis::Pavilo {

static const Views<GuildMemberViewModel, GuildMemberInfoViewModel, GuildMemberZooinfoViewModel> knownGuildMemberViews;

std::string RankSprite(const std::string& rank) {
    // The number in the rank table ends the name: "coleader" is 4 and gives "guild_rank_4".
    // Invited (-2) and unknown ranks (-1) give an empty string, for which the caller needs a
    // substitute.
    const int number = GuildMemberPermissions::GetRankNumber(rank);
    return number > 0 ? "guild_rank_" + std::to_string(number) : "";
}

// --- A place

void GuildMemberViewModel::Bind(Bindings& bind) {
    bind("State", states)("NameLabel", name)("LevelLabel", level)("AvatarImage", avatar)("RankSprite", rank);
    bind("SelectedFrame", selectedFrame);
}

void GuildMemberViewModel::SetData(const GuildSlot& slot) {
    // The order of states has to follow GuildSlot::State: a slot of kind Add (1) switches
    // states[1] on and the others off.
    for (size_t state = 0; state < states.size(); ++state) {
        states[state]->SetActive(state == static_cast<size_t>(slot.Kind));
    }
    // Taken over before the early return, so that a view filled again with a free place no longer
    // answers to the member it showed before.
    member = slot.Member.Id;
    if (slot.Kind != GuildSlot::State::Member) return;
    name->SetText(slot.Member.Username);
    level->SetText(std::to_string(slot.Member.Level));
    CardImage::ShowAvatar(*avatar, slot.Member.AvatarId);
    const std::string sprite = RankSprite(slot.Member.Rank);
    rank->SetSpriteName(sprite.empty() ? "icon_hourglass" : sprite);  // Who is invited has to answer.
}

// The test for 0 keeps a place whose member is still 0 from being framed when nobody is selected.
void GuildMemberViewModel::Select(int userId) { selectedFrame->SetActive(userId != 0 && userId == member); }

// --- A member

void GuildMemberInfoViewModel::Bind(Bindings& bind) {
    bind("SelectedMemberName", name)("SelectedMemberLevel", level)("SelectedMemberAvatarSprite", avatar);
    bind("SelectedMemberRankSprite", rankSprite)("SelectedMemberRankLabel", rankLabel);
    bind("SelectedMemberHonorTitleLabel", honorTitle)("HonorTitleIcon", honorIcon);
    bind("InvitationDateLabel", invitationDate);
    bind("VisitFriendButton", visitButton)("ZooinfoView", zooInfo);
    bind("OnVisit", &GuildMemberInfoViewModel::OnVisit)("OnRank", &GuildMemberInfoViewModel::OnRank);
    bind("OnZooInfo", &GuildMemberInfoViewModel::OnZooInfo);
}

void GuildMemberInfoViewModel::SetData(const VOGuildMember& shown) {
    // Compared before member is overwritten: another member closes the park figures, while fresh
    // data of the same one leaves them as the player has set them.
    if (shown.Id != member.Id) zooInfo->Host().SetActive(false);
    member = shown;
    name->SetText(member.Username);
    level->SetText(std::to_string(member.Level));
    CardImage::ShowAvatar(*avatar, member.AvatarId);
    const IUser* user = Service<IUserManager>()->User();
    // Somebody invited has a rank number below 0 and can't be visited, nor can the player's own
    // zoo. Without a known user the button stays unusable too.
    visitButton->SetUsable(member.GetNumericRank() > 0 && user && member.Id != user->Id);
    zooInfo->SetData(member);
    ShowRank();
}

void GuildMemberInfoViewModel::ShowRank() {
    // Rank and honour title exclude the invitation date: above 0 the first two are shown and the
    // date is blank, otherwise it is the other way round.
    const bool isMember = member.GetNumericRank() > 0;
    rankSprite->Host().SetActive(isMember);
    honorIcon->SetActive(isMember);
    rankSprite->SetSpriteName(RankSprite(member.Rank));
    // The text goes by the rank's name and the sprite by its number: a deputy has the text
    // "guild_rank_deputy" and the sprite "guild_rank_3".
    rankLabel->SetText(isMember ? Loca::Get("guild_rank_" + member.Rank) : "");
    const std::string title = "honorofic_level_" + std::to_string(member.GuildHonorificLevel) + "_name";
    honorTitle->SetText(isMember ? Loca::Get(title) : "");
    // Turned into local time before it is formatted, since the day may differ from that in UTC.
    const std::string date = DateUtils::DateString(member.InvitationDateObject().UniversalToLocal());
    invitationDate->SetText(isMember ? "" : Loca::Get("guild_overview_invitation_date", {{"date", date}}));
}

void GuildMemberInfoViewModel::OnVisit() { Service<GuildManager>()->VisitZoo(member.Id); }
void GuildMemberInfoViewModel::OnZooInfo() { zooInfo->Host().SetActive(!zooInfo->Host().Active()); }

void GuildMemberInfoViewModel::OnRank() {
    auto data = std::make_shared<GuildRankNotificationData>();
    data->Member = member;
    bus->Publish(GuildPopup<GuildRankNotification>(this, data));
}

// --- Their park

void GuildMemberZooinfoViewModel::Bind(Bindings& bind) {
    bind("ParkSizeLabel", parkSize)("EnclosureCountLabel", enclosures)("AnimalCountLabel", animals);
    bind("SpeciesCountProgressbar", species)("ShopCountLabel", shops)("TrashBinCountLabel", trashBins);
    bind("DecoCountLabel", decorations)("ToiletCountLabel", toilets)("MoneyDonationLabel", money);
    bind("PremiumDonationLabel", premium)("AnimalDonationLabel", animalsGiven);
}

void GuildMemberZooinfoViewModel::SetData(const VOGuildMember& member) {
    constexpr int Titles = 7;
    // There are titles for 1 to 7 only: size 12 gets title 7 and size 0 title 1, while the label
    // still shows the real size.
    const std::string title = Loca::Get("zoo_title_size_" + std::to_string(std::clamp(member.ZooSize, 1, Titles)));
    parkSize->SetText(Loca::Get("zoo_size_label") + " " + std::to_string(member.ZooSize) + " " +
                      Loca::Get("zoo_title_label", {{"title", title}}));
    const auto value = [](const char* key, int amount) { return Loca::Get(key, {{"value", amount}}); };
    enclosures->SetText(std::to_string(member.CountEnclosure));
    animals->SetText(value("guild_overview_zooinfo_value_animals", member.CountAnimal));
    shops->SetText(std::to_string(member.CountBuildingShop));
    trashBins->SetText(std::to_string(member.CountBuildingTrash));
    decorations->SetText(std::to_string(member.CountDecoration));
    toilets->SetText(std::to_string(member.CountBuildingToilet));
    money->SetText(value("guild_overview_zooinfo_value_donated", member.CollectedMoney));
    premium->SetText(value("guild_overview_zooinfo_value_donated", member.CollectedPremium));
    animalsGiven->SetText(value("guild_overview_zooinfo_value_animals_donated", member.DonatedValue));

    const std::vector<CardPointer> cards = Service<ICardManager>()->GetShopCards();
    // The total counts the animal cards of the shop. With 30 species of 120 the bar reads "30 /
    // 120" and is a quarter full.
    const auto all = std::ranges::count(cards, CardType::Animal, [](const CardPointer& card) { return card->Type; });
    species->SetText(std::to_string(member.CountAnimalType) + " / " + std::to_string(all));
    // Without animal cards the division would be by zero, so the bar stays empty.
    species->SetProgress(all == 0 ? 0 : static_cast<float>(member.CountAnimalType) / static_cast<float>(all));
}

}  // namespace Verantis::Pavilo
