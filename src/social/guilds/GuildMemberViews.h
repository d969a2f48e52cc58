#pragma once

#include <vector>

#include "social/guilds/GuildRecords.h"
#include "ui/ViewModelBehavior.h"

namespace Verantis::Pavilo {

std::string RankSprite(const std::string& rank);  // Empty for who is no member.

// A place in the guild: somebody's, a free one, or one that its shop can add.
struct GuildSlot {
    enum class State { Member = 0, Add = 1, Purchase = 2 };
    State Kind = State::Purchase;
    VOGuildMember Member;
};

class GuildMemberViewModel : public ViewModelBehavior {
public:
    void SetData(const GuildSlot& slot);
    void Select(int userId);  // 0: nobody.
    void Bind(Bindings& bind) override;

private:
    int member = 0;
    std::vector<Ref<SceneObject>> states;
    Ref<Label> name, level;
    Ref<Image> avatar, rank;
    Ref<SceneObject> selectedFrame;
};

// What there is to know about a member's park, and what they have given.
class GuildMemberZooinfoViewModel : public ViewModelBehavior {
public:
    void SetData(const VOGuildMember& member);
    void Bind(Bindings& bind) override;

private:
    Ref<Label> parkSize, enclosures, animals, shops, trashBins, decorations, toilets, money, premium, animalsGiven;
    Ref<ProgressBarWithText> species;
};

// The member whom the player has tapped, and what they can do together.
class GuildMemberInfoViewModel : public ViewModelBehavior {
public:
    void SetData(const VOGuildMember& shown);
    void Bind(Bindings& bind) override;

private:
    void ShowRank();
    void OnVisit();
    void OnRank();
    void OnZooInfo();

    VOGuildMember member;
    Ref<Label> name, level, rankLabel, honorTitle, invitationDate;
    Ref<Image> avatar, rankSprite;
    Ref<SceneObject> honorIcon;
    Ref<Button> visitButton;
    Ref<GuildMemberZooinfoViewModel> zooInfo;
};

}  // namespace Verantis::Pavilo
