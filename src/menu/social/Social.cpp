/*
 * Helpers that the social screens share: names and codes, toasts and confirmations, invitations,
 * and links. They hold no state of their own but read the session's friends, teams and rooms and
 * show their results in the common popup windows. NameOf also serves as the test for strangers, on
 * which the invitation helpers rely. Since links and answers can come late, ShareLink and
 * AskToAccept check again whether they still matter.
 */
#include "menu/social/Social.h"

#include "backend/client/modules/UserGroups.h"
#include "backend/protocol/Statuses.h"
#include "engine/world/Clipboard.h"
#include "foundation/scene/SceneCallbacks.h"
#include "menu/shell/MenuManager.h"
#include "models/TitleSettings.h"
#include "online/TesselError.h"
#include "online/TesselManager.h"
#include "online/data/Title.h"
#include "online/social/TesselFriends.h"
#include "online/social/TesselRooms.h"
#include "online/social/TesselTeams.h"
#include "services/ShareSheet.h"
#include "telemetry/links/FirebaseDynamicLinks.h"
#include "ui/core/UIElement.h"
#include "ui/localization/LoKeys.h"
#include "ui/localization/Localization.h"
#include "ui/localization/PlayerName.h"
#include "ui/windows/IncomingQuestions.h"
#include "ui/windows/UIPopup.h"
#include "ui/windows/UISceneLoader.h"

namespace game::Social {
namespace {

Text About(const LocalizedKey& sentence, const Text& userId) {
  return Format(sentence.Value(), PlayerName::Coloured(NameOf(userId)));
}

Ref<UIElement> ShownScreen() {
  // Null outside the menu. ShareLink compares two of these, so null both times counts as the same
  // screen.
  return MenuManager::HasInstanceCheck() ? MenuManager::Inst()->navigationManager.ShownScreen() : nullptr;
}

void Share(const Text& link, const Callback<>& onShared) {
  using services::ShareSheet;
  ShareSheet::Inst().Share(link, [onShared](ShareSheet::Result result, const Text& target) {
    if (result != ShareSheet::Result::Shared) return Log::Info(Format("Failed to share: {0}, {1}", result, target));
    if (target == ShareSheet::kClipboard) Toast(Localization::Translate("#link_copied"));
    onShared();
  });
}

}  // namespace

Callback<tessel::ErrorResponse> ErrorPopup() {
  // The lambda holds a plain pointer, so the session must be alive whenever the callback runs; it
  // is passed as the callback's owner too.
  TesselManager* session = TesselManager::Inst().Get();
  return {session, [session](const tessel::ErrorResponse& error) { session->Error->ErrorPopup(error); }};
}

Callback<tessel::ErrorResponse> ErrorPopupForEmotes() {
  return [tell = ErrorPopup()](const tessel::ErrorResponse& error) {
    if (error.code != int(tessel::ErrorCode::TooManyRequests)) tell(error);
  };
}

bool IsEnding() { return *SceneCallbacks::IsSceneBeingDestroyed || !TesselManager::HasInstanceCheck(); }

bool IsLeavingMenu() { return IsEnding() || UISceneLoader::IsLoading() || UISceneLoader::IsQuitting(); }

Text CodeOf(const Text& groupId) {
  // At most one prefix is cut off: an 11-character id with a 5-character prefix gives a
  // 6-character code. An id with neither prefix is returned whole.
  for (std::string_view prefix : {TeamKind::kPrefix, RoomKind::kPrefix})
    if (groupId.StartsWith(prefix)) return groupId.View().substr(prefix.size());
  return groupId;
}

Text NameOf(const Text& userId) {
  // Turns an absent name into an empty one, so that absent is left to mean a stranger. AskToAccept
  // and TellRejected test for exactly that.
  auto known = [](const Text& name) { return name.IsAbsent() ? Text("") : name; };
  if (Friends().Profiles.Contains(userId)) return known(Friends().GetDisplayName(userId));
  if (auto mate = Teams().GetMemberStatus(userId)) return known(mate->playerName);
  if (auto mate = Rooms().GetMemberStatus(userId)) return known(mate->playerName);
  return {};
}

// ---- Telling and asking

void Toast(const Text& text) {
  // Without a toast window the text is dropped.
  if (Ref<UIPopup> toast = UIPopup::Toast()) toast->Clear().SetTitleValue(text).Open();
}

void Confirm(const LocalizedKey& question, const Callback<>& onYes, const LocalizedKey& no) {
  // Neither the other button nor closing the window reports back, so the caller only hears of a
  // yes.
  UIPopup::Main()
      ->Clear()
      .AddText(question)
      .AddButton(no, {}, ButtonStyle::Red)
      .AddButton(LoKeys::Yes, onYes, ButtonStyle::Yellow)
      .AddCloseButtons()
      .Open();
}

void ConfirmIfInRoom(const Callback<>& joinTeam) {
  // Members counts the player himself, hence the 1: alone in the room he joins at once, with one
  // mate the count is 2 and he is asked.
  bool hasCompany = Rooms().Current && Rooms().Current->Members.Count() > 1;
  hasCompany ? Confirm("#confirm_leave_room_join_team", joinTeam) : joinTeam();
}

void ConfirmIfInTeam(const Callback<>& joinRoom) {
  bool leavesMates = Teams().Current && Teams().Current->Members.Count() > 1 && !Teams().IsLeader();
  leavesMates ? Confirm("#confirm_leave_team_join_room", joinRoom) : joinRoom();
}

void AskToAccept(const LocalizedKey& question, const Text& senderId, const Callback<bool>& answer,
                 const std::function<bool()>& isMoot) {
  if (Friends().MyStatus->doNotDisturb || NameOf(senderId).IsAbsent()) return;
  // The lambdas capture by value, because the question may be answered long after this call has
  // returned.
  IncomingQuestions::Inst()->Ask({.senderId = senderId,
                                  .text = About(question, senderId),
                                  .onYes = [answer] { answer(true); },
                                  .onNo = [answer] { answer(false); },
                                  .isMoot =
                                      [=] {
                                        // The session is tested first, so that teams and rooms
                                        // aren't asked once it is gone.
                                        return !TesselManager::HasInstanceCheck() || Teams().HasMember(senderId) ||
                                               Rooms().HasMember(senderId) || isMoot();
                                      }});
}

void TellRejected(const Text& senderId) {
  if (!NameOf(senderId).IsAbsent()) Toast(About("{0} rejected your invite", senderId));
}

// ---- Codes and links

void CodeQuestion::Ask(const Text& typed, const Callback<Text>& onConfirmed, const Callback<Text>& onDismissed) const {
  UIPopupWindow& popup = UIPopup::Dark()->Clear();
  // The button gets no action here; the confirmed code comes through the field's click callback,
  // trimmed.
  popup.SetTitle(title).AddText(text).AddButton(button, {}, ButtonStyle::Yellow).AddCloseButtons();
  UIPopUpInputFieldBase& field = *popup.AddInputField(true);
  field.SetText(typed);
  field.SetPlaceholderText(placeholder.Value());
  field.SetOnClickCallback([onConfirmed](const Text& code) { onConfirmed(code.Trim()); });
  // Hands over what was typed when the window closes. JoinWithCodeButton keeps it and passes it as
  // `typed` the next time.
  field.SetOnCloseCallback(onDismissed);
  popup.Open();
}

bool IsStillAt(const Component& asker) {
  return asker.GetObject()->IsActiveInHierarchy() && !UIPopup::Dark()->IsOpen() && !UIPopup::Main()->IsOpen();
}

void CopyCode(const Text& code) {
  Clipboard::Set(code);
  Toast(Localization::Translate("ID code copied to the clipboard"));
}

void ShareLink(const Text& param, const Text& value, const Callback<>& onShared) {
  if (!FirebaseDynamicLinks::HasInstanceCheck()) return;
  // The screen is noted when the link is requested, to be compared with the one shown when the
  // link is ready.
  auto share = [onShared, screen = ShownScreen()](const Text& link) {
    if (ShownScreen() == screen) Share(link, onShared);  // else he has gone on
  };
  FirebaseDynamicLinks::Inst()->CreateLink(share, Title::Settings->Other.Value->shortenFirebaseLinks, {{param, value}});
}

void FollowLinks(const Text& param, const Callback<Text, Map<Text, Text>>& onLinkReceived) {
  // Removing first keeps a repeated call from subscribing the same callback twice, which would
  // handle each link twice.
  FirebaseDynamicLinks::OnLinkReceived->Remove(onLinkReceived);
  FirebaseDynamicLinks::OnLinkReceived->Add(onLinkReceived);
  // The subscription above stands even without an instance, so later links are still heard; only
  // the stored ones are skipped.
  if (!FirebaseDynamicLinks::HasInstanceCheck()) return;
  for (const auto& [link, query] : FirebaseDynamicLinks::Inst()->GetLinksWithParameter(param))
    onLinkReceived(link, query);
}

}  // namespace game::Social
