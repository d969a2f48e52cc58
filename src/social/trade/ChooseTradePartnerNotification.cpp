/*
 * Lets the player choose whom a trade is meant for: one friend or anybody. An empty TradePartner
 * stands for anybody and is kept as the first entry. ProcessData shows that entry alone and asks
 * for the friends; OnBuddiesChanged then puts them behind it, whenever a list of them comes.
 */
#include "social/trade/ChooseTradePartnerNotification.h"

#include "cards/CardImage.h"
#include "engine/widgets/Button.h"
#include "engine/widgets/Image.h"
#include "engine/widgets/Label.h"
#include "social/friends/FriendMessages.h"
#include "social/friends/IFriendsManager.h"

namespace Verantis::Pavilo {

static const Views<TradeFriendViewModel, ChooseTradePartnerNotification> knownChooseTradePartnerNotification;

void TradeFriendViewModel::Bind(Bindings& bind) {
    bind("Name", name)("Level", level)("LevelBase", levelBase)("Avatar", avatar);
    bind("SelectedFrame", selectedFrame)("Choice", choice)("NoTrain", noTrain);
}

void TradeFriendViewModel::SetData(const TradePartner& partner) {
    name->SetText(partner ? partner->Name : Loca::Get("trade_partner_any"));
    levelBase->SetActive(partner.has_value());
    // Anybody can be chosen at all times; a friend who can't trade is shown dimmed and with the
    // NoTrain mark.
    const bool isPossible = !partner || partner->TradingPossible;
    choice->SetUsable(isPossible);
    noTrain->SetShown(!isPossible);
    choice->SetAlpha(isPossible ? 1 : 0.5F);
    // Without a partner there is no level or avatar to read.
    if (!partner) return avatar->SetSpriteName("icon_friends");
    level->SetText(std::to_string(partner->Level));
    CardImage::ShowAvatar(*avatar, partner->AvatarId);
}

void TradeFriendViewModel::SetSelected(bool value) { selectedFrame->SetActive(value); }

void ChooseTradePartnerNotification::Bind(Bindings& bind) {
    bind("Partners", partners)("FriendSelected", &ChooseTradePartnerNotification::FriendSelected);
}

void ChooseTradePartnerNotification::Init() {
    Listen<BuddiesChangedMessage>(&ChooseTradePartnerNotification::OnBuddiesChanged);
}

void ChooseTradePartnerNotification::ProcessData(INotificationData& /*data*/) {
    partners.UpdateData({TradePartner()});
    // This way there is a choice even before the friends have come.
    partners.Choose(&partners.Items().front());
    Service<IFriendsManager>()->RefreshBuddies();
}

// Others may have asked for the friends, too: whom the player has chosen meanwhile stays chosen.
void ChooseTradePartnerNotification::OnBuddiesChanged(const BuddiesChangedMessage& message) {
    std::vector<TradePartner> all{TradePartner()};
    all.insert(all.end(), message.Friends.begin(), message.Friends.end());
    partners.UpdateData(std::move(all));
    // Asked after the update, so that the first entry is taken only if no choice is left in the
    // new list.
    if (!partners.Chosen()) partners.Choose(&partners.Items().front());
}

}  // namespace Verantis::Pavilo
