/*
 * Shows friends in three views: a place in the list, the details of the friend who was tapped, and
 * an icon for open guild invitations. The first is filled from outside and keeps no record, while
 * FriendDetails holds on to its friend, because its buttons and its note are judged against that
 * record. Saving a note sends it to the friends manager and blocks the save button until a
 * FriendNoteChangedMessage arrives. The invitations icon reads the present count once and then
 * follows messages.
 */
#include "social/friends/FriendViews.h"

#include <algorithm>

#include "cards/CardImage.h"
#include "core/DateUtils.h"
#include "core/ILocalization.h"
#include "core/Logger.h"
#include "engine/widgets/Button.h"
#include "engine/widgets/Image.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/TextInput.h"
#include "social/friends/FriendMessages.h"
#include "social/friends/IFriendsManager.h"
#include "social/guilds/GuildManager.h"
#include "social/guilds/GuildMessages.h"
#include "ui/parts/ToolTip.h"

namespace Verantis::Pavilo {

static const Views<FriendViewModel, FriendDetails, OpenInvitationsViewModel> knownFriendViews;

// --- A place in the list

void FriendViewModel::Bind(Bindings& bind) {
    bind("Empty", empty)("Taken", taken)("Accepted", accepted)("Deleted", deleted);
    bind("RemoveButton", removeButton)("SelectedFrame", selectedFrame)("Avatar", avatar)("Star", star);
    bind("Name", name)("Level", level)("InvitedDate", invitedDate);
}

void FriendViewModel::SetData(const FriendPointer& value) {
    empty->SetActive(!value);
    taken->SetActive(value != nullptr);
    // A free place stops here: the widgets below keep the values of whoever was shown last, and
    // only the switch between empty and taken covers that.
    if (!value) return;
    for (const auto& part : accepted) part->SetActive(value->State == FriendState::Accepted);
    invitedDate->Host().SetActive(value->State == FriendState::Invite);
    deleted->SetActive(value->State == FriendState::Deleted);
    removeButton->SetActive(value->State != FriendState::Deleted);
    CardImage::ShowAvatar(*avatar, value->AvatarId);
    name->SetText(value->Name);
    level->SetText(std::to_string(value->Level));
    star->SetSpriteName(value->StarIcon());
    ToolTip::FindOrCreateToolTip(star->Host()).LocaKey =
        value->JobsOpen < 1 ? "tt_friends_star_unavailable" : "tt_friends_star_available";
    // Created is in universal time, so it is converted before the time of day is dropped: 23:30 is
    // already the next day for a player two hours ahead.
    const std::string date = DateUtils::DateOnlyString(value->Created.UniversalToLocal());
    invitedDate->SetText(Loca::Get("friends_invited_date", {{"date", date}}));
}

void FriendViewModel::SetSelected(bool value) { selectedFrame->SetActive(value); }

// --- The friend whom the player has tapped

void FriendDetails::Bind(Bindings& bind) {
    bind("Avatar", avatar)("Title", title)("Level", level)("Size", size);
    bind("Rarity1Count", rarity1Count)("Rarity2Count", rarity2Count)("Rarity3Count", rarity3Count);
    bind("Rarity4Count", rarity4Count)("RarityBabyCount", rarityBabyCount);
    bind("Note", note)("SaveNoteButton", saveNoteButton)("VisitButton", visitButton)("GiftButton", giftButton);
    bind("OnNoteChanged", &FriendDetails::OnNoteChanged)("OnSaveNote", &FriendDetails::OnSaveNote);
}

void FriendDetails::Init() {
    noteIsOnItsWay = false;
    Listen<FriendNoteChangedMessage>([this] {
        noteIsOnItsWay = false;
        OnNoteChanged();
    });
}

// Decides whether the text in the field outlives the new record. All of it is worked out before
// shown is replaced, since it compares with the old note. If the old note is "a" and the player
// has typed "ab", a record of the same Id leaves "ab" alone. Once "ab" has been saved it no longer
// counts as typing, so a record with another note than "a" overwrites the field. A different Id
// brings its own note in any case.
void FriendDetails::SetFriend(const FriendPointer& value) {
    const std::string typed = note->Value();
    const bool isTyping = shown && typed != shown->Note && typed != savedNote;
    const bool keepsNote = value && shown && value->Id == shown->Id && (value->Note == shown->Note || isTyping);
    shown = value;
    if (!shown) return;
    if (!keepsNote) note->SetValue(shown->Note);
    Refresh();
}

void FriendDetails::Refresh() {
    constexpr int Titles = 7;
    const auto count = [](const Ref<Label>& label, int value) { label->SetText(std::to_string(value)); };
    Logger::Log("friends cardId: " + std::to_string(shown->AvatarId));
    CardImage::ShowAvatar(*avatar, shown->AvatarId);
    title->SetText(Loca::Get("friends_info_head", {{"username", WithoutMarkup(shown->Name)}}));
    count(level, shown->Level);
    // The number is shown as it is, but titles exist just for 1 to 7: size 0 takes the first one
    // and size 12 the seventh.
    size->SetText(Loca::Get("friends_info_zoosize", {{"size", shown->ZooSize}}) + " (" +
                  Loca::Get("zoo_title_size_" + std::to_string(std::clamp(shown->ZooSize, 1, Titles))) + ")");
    count(rarity1Count, shown->GetAnimalCount(CardRarity::Common));
    count(rarity2Count, shown->GetAnimalCount(CardRarity::Uncommon));
    count(rarity3Count, shown->GetAnimalCount(CardRarity::Rare));
    count(rarity4Count, shown->GetAnimalCount(CardRarity::Unique));
    count(rarityBabyCount, shown->GetBabyCount());
    const bool isFriend = shown->State == FriendState::Accepted;
    const bool hasEnded = shown->State == FriendState::Deleted;
    visitButton->SetUsable(isFriend);
    visitButton->Host().GetBelow<Label>(true)->SetText(Loca::Get(isFriend   ? "friends_info_visit"
                                                                 : hasEnded ? "friends_slot_ended"
                                                                            : "friends_info_invited"));
    giftButton->SetUsable(isFriend);
    OnNoteChanged();
}

// Runs for typing, for a new friend, and when saving starts or ends, so it must cope with having
// no friend yet.
void FriendDetails::OnNoteChanged() {
    saveNoteButton->SetUsable(shown && !noteIsOnItsWay && note->Value() != shown->Note);
}

void FriendDetails::OnSaveNote() {
    if (!shown || note->Value() == shown->Note) return;
    // Set before the request goes out and shown at once, so that the button is blocked while the
    // note travels.
    noteIsOnItsWay = true;
    OnNoteChanged();
    // Remembered before the call, so that SetFriend can tell the sent text from one still being
    // typed whenever the new record comes.
    savedNote = note->Value();
    Service<IFriendsManager>()->UpdateNote(shown->Id, savedNote);
}

// --- Guilds that have invited the player

void OpenInvitationsViewModel::Bind(Bindings& bind) {
    bind("Icon", icon)("OnClick", &OpenInvitationsViewModel::OnClick);
}

void OpenInvitationsViewModel::Init() {
    // The message tells of changes; invitations that were there before this view have to be read
    // here.
    Show(Service<GuildManager>()->InvitationBackendData.size());
    Listen<GuildInvitationsChangedMessage>(
        [this](const auto& message) { Show(message.InvitationNotifications.size()); });
}

void OpenInvitationsViewModel::Show(size_t invitations) { icon->SetActive(invitations > 0); }
void OpenInvitationsViewModel::OnClick() { Service<GuildManager>()->OpenInvitationsPopup(); }

}  // namespace Verantis::Pavilo
