/*
 * Shows the ignored players page by page and lets the player block a name or free one again. Init
 * subscribes to the manager's three answers before it asks for the first page. A list answer goes
 * to Show, while a finished block or removal asks for the current page anew instead of changing
 * the list here. Both steps wait for a popup to be confirmed.
 */
#include "social/friends/FriendIgnoreListView.h"

#include "core/DateUtils.h"
#include "core/ILocalization.h"
#include "engine/data/Text.h"
#include "engine/widgets/Button.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/TextInput.h"
#include "social/friends/IFriendsManager.h"
#include "social/friends/IgnoreManager.h"
#include "ui/popups/NotificationIcons.h"
#include "ui/popups/StandardPopup.h"

namespace Verantis::Pavilo {

static const Views<IgnoredUserViewModel, FriendIgnoreListView> knownFriendIgnoreListView;

void IgnoredUserViewModel::Bind(Bindings& bind) { bind("Name", name)("Created", created); }

void IgnoredUserViewModel::SetData(const VOFriend& user) {
    name->SetText(user.Name);
    // The date comes in universal time, hence the conversion for display.
    created->SetText(DateUtils::DateString(user.Created.UniversalToLocal()));
}

void FriendIgnoreListView::Bind(Bindings& bind) {
    bind("Users", users)("Nobody", nobody)("Pager", pager)("BlockInput", blockInput)("BlockButton", blockButton);
    bind("OnNameChanged", &FriendIgnoreListView::OnNameChanged)("OnBlockUser", &FriendIgnoreListView::OnBlockUser);
    bind("OnRemoveClicked", &FriendIgnoreListView::OnRemoveClicked);
}

void FriendIgnoreListView::OnAwake() { pager.Wanted.Connect(this, &FriendIgnoreListView::Ask); }

void FriendIgnoreListView::Init() {
    Listen(manager->OnGetIgnoresComplete, &FriendIgnoreListView::Show);
    Listen(manager->OnIgnoreUserComplete, &FriendIgnoreListView::Reload);
    Listen(manager->OnRemoveIgnoredUserComplete, &FriendIgnoreListView::Reload);
    blockInput->SetValue("");
    // Called by hand so that the button matches the field just emptied.
    OnNameChanged();
    Ask(0);
}

void FriendIgnoreListView::Ask(int newOffset) { manager->GetIgnores(EntriesPerPage, newOffset); }

void FriendIgnoreListView::Show(const GetIgnoredUsersResult& page) {
    // Comes before the offset is taken over. If the only entry of the page at 8 is removed, the
    // reload gets an empty page at 8; when the pager turns back then, that page is neither shown
    // nor remembered.
    if (pager.TurnsBack(page.Offset, page.Data.empty())) return;
    offset = page.Offset;
    pager.Setup(page.Offset, page.Total);
    users.UpdateData(page.Data);
    nobody->SetActive(page.Data.empty());
}

void FriendIgnoreListView::OnNameChanged() { blockButton->SetUsable(!Trim(blockInput->Value()).empty()); }

void FriendIgnoreListView::OnBlockUser() {
    const std::string name(Trim(blockInput->Value()));
    if (name.empty()) return;
    // Copies are captured, since the popup may outlive this view; the field is touched only if it
    // is still there.
    const auto block = [input = blockInput, manager = manager, name](auto&) {
        if (input) input->SetValue("");
        manager->CreateIgnoreByUsername(name);
    };
    const TextTokens whom{{"name", WithoutMarkup(name)}};
    std::string question = Loca::Get("confirmation_ignore_sender", whom);
    if (Service<IFriendsManager>()->IsFriend(name)) question += " " + Loca::Get("confirmation_ignore_friend", whom);
    bus->Publish(Popup(this,
                       {.Title = Loca::Get("confirmation_ignore_sender_title"),
                        .Content = question,
                        .Icon = NotificationIcons::FriendRemove},
                       {RemoveButton("alert_button_ok", block), TextButton("alert_button_cancel")}));
}

void FriendIgnoreListView::OnRemoveClicked(SceneObject& control) {
    const VOFriend* user = users.ItemOf(control);
    if (!user) return;
    // Only the id is kept: a new page may replace the list, and user with it, while the question
    // is open.
    const auto remove = [manager = manager, id = user->Id](auto&) { manager->RemoveIgnore(id); };
    bus->Publish(Popup(this,
                       {.Title = Loca::Get("confirmation_unignore_sender_title"),
                        .Content = Loca::Get("confirmation_unignore_sender", {{"name", WithoutMarkup(user->Name)}}),
                        .Icon = NotificationIcons::FriendInvite},
                       {TextButton("alert_button_ok", remove), TextButton("alert_button_cancel")}));
}

}  // namespace Verantis::Pavilo
