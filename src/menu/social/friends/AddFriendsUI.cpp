/*
 * Lets the player find friends by code or by link. Showing the screen fetches his own short code
 * once and displays it. A code he types is checked by length, turned into a user id if it is
 * short, and sent as a friend request; a failure brings the question back with his text still in
 * it. Once the menu is ready, invite links are followed too, and their requests wait for the
 * sign-in.
 */
#include "menu/social/friends/AddFriendsUI.h"

#include "backend/client/modules/ShortenString.h"
#include "menu/economy/offers/InviteFriendsOffer.h"
#include "menu/economy/offers/ThumbnailManager.h"
#include "menu/shell/MenuManager.h"
#include "menu/social/Social.h"
#include "models/TitleSettings.h"
#include "online/Errands.h"
#include "online/GameEvents.h"
#include "online/LocalPlayerInfo.h"
#include "online/TesselError.h"
#include "online/TesselManager.h"
#include "online/data/Title.h"
#include "online/social/FriendRequests.h"
#include "telemetry/links/FirebaseDynamicLinks.h"
#include "ui/core/UIButtonBase.h"
#include "ui/core/UIElement.h"
#include "ui/localization/LocalizationOrder.h"
#include "ui/localization/LocalizedText.h"
#include "ui/windows/UIPopup.h"

namespace game {

REGISTER(AddFriendsUI);

namespace {

constexpr int kOwnCode = 6, kShortestCode = 3, kLongestCode = 9;  // letters

tessel::ShortenString& Codes() { return *TesselManager::Inst()->Client->ShortenString; }

}  // namespace

void AddFriendsUI::OnSceneStart() {
  *ShortPlayerId = {};
  inviteButton->onClickKadraEvent.Add(this, &AddFriendsUI::ShowInviteFirends);
  openAddFriendPanel->onClickKadraEvent.Add(this, &AddFriendsUI::OpenAddFriendPanel);
  copyIdButton->onClickKadraEvent.Add(this, &AddFriendsUI::OnCopyId);
  parentElement->onShowKadraEvents.Add(this, &AddFriendsUI::OnShow);
  MenuManager::IsReady->AddListener({this, &AddFriendsUI::OnMenuReady}, true);
}

void AddFriendsUI::AddFriend(const Text& userId, const Callback<bool>& callback) {
  FriendRequests::Send(userId, callback);
}

// ---- The player's own code

void AddFriendsUI::OnShow() {
  auto onCode = [this](const Text& code) {
    *ShortPlayerId = code;
    ShowShortId();
  };
  // Asked only while there is no code, so if none arrived, the next showing tries again. The
  // answer may come later and then refreshes the label itself.
  if (ShortPlayerId->IsEmpty()) Codes().Shorten(LocalPlayerInfo::PlayerID(), kOwnCode, {}, {this, onCode});
  ShowShortId();
}

void AddFriendsUI::ShowShortId() { yourId->SetTextValue(LocalizationOrder::FixOrder(*ShortPlayerId)); }

void AddFriendsUI::OnCopyId() {
  // Until the short code is there, the full id is copied.
  Social::CopyCode(ShortPlayerId->IsEmpty() ? LocalPlayerInfo::PlayerID() : ShortPlayerId->ToLower());
}

// ---- Somebody else's

void AddFriendsUI::OpenAddFriendPanel() {
  Social::CodeQuestion question{"Add friend", "#to_add_friend_pop_up", "Send request", "Enter Player ID"};
  // The typed text is also stored through the second callback, so the next opening starts with it.
  question.Ask(inputText, {this, &AddFriendsUI::OnAddFriend}, {this, [this](const Text& typed) { inputText = typed; }});
}

void AddFriendsUI::OnAddFriend(const Text& text) {
  inputText = text;
  Text id = text.ToUpper();
  auto add = [this](const Text& userId) { AddFriend(userId, {this, &AddFriendsUI::OnAddFriendResult}); };
  // An empty entry would equal an own code that hasn't arrived yet, hence the first test. Both
  // sides are raised to capitals, since OnCopyId hands the code out in small letters.
  if (!id.IsEmpty() && id == ShortPlayerId->ToUpper()) return Social::Toast(FriendRequests::invalidPlayerId.Value());
  // Longer than any short code, so it is taken as a full user id. With the limits above, 12
  // letters go straight to the request, 2 are refused, and 3 to 9 are looked up first.
  if (id.Units() > kLongestCode) return add(id);
  auto refuse = [this](const Text& why) {
    UIPopup::Toast()->Clear().SetCloseTimer(2).SetTitleValue(why).Open();
    // Goes through the common result handler, which may open the question again.
    OnAddFriendResult(false);
  };
  if (id.Units() < kShortestCode) return refuse(FriendRequests::invalidPlayerId.Value());
  auto onError = [refuse](const tessel::ErrorResponse& error) {
    // BadRequest is read as a code that nobody has; other errors get advice of their own.
    bool isUnknown = error.code == int(tessel::ErrorCode::BadRequest);
    refuse(isUnknown ? FriendRequests::invalidPlayerId.Value() : TesselError::AdviceFor(error.code));
  };
  Codes().Unshorten(id, {}, {this, add}, {this, onError});
}

void AddFriendsUI::OnAddFriendResult(bool ok) {
  if (ok)
    inputText = {};
  else if (Social::IsStillAt(*openAddFriendPanel))
    OpenAddFriendPanel();
}

// ---- Links

void AddFriendsUI::ShowInviteFirends() { inviteFriends->Show(); }

void AddFriendsUI::ShareInvite() {
  Social::ShareLink(FRIEND_INVITE_PARAM, LocalPlayerInfo::PlayerID(),
                    [] { GameEvents::OnFriendInviteShared->RaiseGuarded(); });
}

void AddFriendsUI::OnMenuReady(bool ready) {
  if (!ready) return;
  Social::FollowLinks(FRIEND_INVITE_PARAM, {this, &AddFriendsUI::OnLinkReceived});
  UpdateThumbnail();
}

void AddFriendsUI::UpdateThumbnail() {
  bool isWanted = Title::Settings->Offers.Value->showFriendInviteThumbnail;
  // The check for an existing thumbnail keeps it to one, however often this runs.
  if (isWanted && !thumbnail) thumbnail = MenuManager::Inst()->thumbnails->Spawn(friendsInviteThumbnail.Value());
  if (!isWanted && thumbnail) Destroy(thumbnail->GetObject());
}

void AddFriendsUI::OnLinkReceived(const Text& link, const Map<Text, Text>& queryParams) {
  const Text* userId = queryParams.Find(FRIEND_INVITE_PARAM);
  // Links without the invite parameter are ignored.
  if (!userId) return;
  // Captures the link by value and not this object, which may be gone when the answer comes.
  auto onAnswer = [link](bool isTaken) {  // perhaps in another scene
    if (!isTaken) FirebaseDynamicLinks::Reopen(link);
    if (FirebaseDynamicLinks::HasInstanceCheck()) FirebaseDynamicLinks::Inst()->RemoveLinks({link});
  };
  auto ask = [=, id = *userId] { FriendRequests::Send(id, onAnswer, tessel::InviteType::DeepLink); };
  // The request waits for the sign-in, while the event below is raised at once.
  Errands::WhenSignedIn({this, ask});
  GameEvents::OnFriendInviteLinkClicked->RaiseGuarded(*userId);
}

}  // namespace game
