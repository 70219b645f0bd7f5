/*
 * Runs the team controls of the menu: creating, sharing, copying and leaving, the do-not-disturb
 * toggle, and invite links. Joining and leaving both end in ShowTeam, which switches the controls
 * by whether there is a current team. m_LastId remembers the team last announced, so that a return
 * to it stays quiet. Links wait for two things in turn: the menu must be ready, then the player
 * must have an unlocked hero.
 */
#include "menu/social/team/CreateTeamsUI.h"

#include "backend/client/modules/Group.h"
#include "backend/protocol/Statuses.h"
#include "menu/shell/MenuManager.h"
#include "menu/social/Social.h"
#include "menu/social/play/EventsUI.h"
#include "menu/social/rooms/RoomListUI.h"
#include "menu/social/rooms/RoomUI.h"
#include "menu/social/team/JoinTeamWithCodeButton.h"
#include "online/Errands.h"
#include "online/GameEvents.h"
#include "online/TesselManager.h"
#include "online/TesselUserInventory.h"
#include "online/social/TesselFriends.h"
#include "online/social/TesselTeams.h"
#include "telemetry/links/FirebaseDynamicLinks.h"
#include "ui/core/UIButtonBase.h"
#include "ui/core/UIElement.h"
#include "ui/core/UIToggle.h"
#include "ui/localization/LoKeys.h"
#include "ui/localization/Localization.h"
#include "ui/localization/LocalizationOrder.h"
#include "ui/localization/LocalizedText.h"

namespace game {

REGISTER(CreateTeamsUI);

namespace {

const Shared<tessel::Group>& CurrentTeam() { return Social::Teams().Current; }
auto& Heroes() { return TesselManager::Inst()->Inventory->Heroes; }
// Needs a current team; the callers check for one first.
Text TeamCode() { return Social::CodeOf(CurrentTeam()->GroupId); }

}  // namespace

void CreateTeamsUI::OnSceneStart() {
  createButton->onClickKadraEvent.Add(this, &CreateTeamsUI::CreateTeam);
  shareButton->onClickKadraEvent.Add(this, &CreateTeamsUI::ShareTeamCode);
  copyIdButton->onClickKadraEvent.Add(this, &CreateTeamsUI::OnCopyId);
  for (const Ref<UIButtonBase>& button : leaveButtons) button->onClickKadraEvent.Add(this, &CreateTeamsUI::LeaveTeam);
  // The state is set before the listener is added, so this first setting doesn't go through
  // SetDoNotDisturb and publish the status.
  doNotDisturbToggle->SetState(Social::Friends().MyStatus->doNotDisturb);  // it outlasts a match
  doNotDisturbToggle->onStateChanged.Add(this, &CreateTeamsUI::SetDoNotDisturb);
  ShowTeam();
  Social::Teams().OnJoined.Add(this, &CreateTeamsUI::OnJoined);
  Social::Teams().OnLeft.Add(this, &CreateTeamsUI::OnLeft);
  MenuManager::IsReady->AddListener({this, &CreateTeamsUI::OnMenuReady}, true);
  // A team that already exists when the scene starts counts as told, so a later OnJoined for it
  // shows no toast.
  if (CurrentTeam()) m_LastId = CurrentTeam()->GroupId;
}

void CreateTeamsUI::OnJoined(const Shared<tessel::Group>&) {
  if (Social::IsEnding() || !CurrentTeam()) return;
  ShowTeam();
  // The exchange stores the new id and yields the old one for the comparison. With "A" remembered,
  // joining "A" is known, while joining "B" is news and leaves "B" remembered. It runs before the
  // test for coming back, so the id is kept up to date in that case too.
  const bool isKnown = std::exchange(m_LastId, CurrentTeam()->GroupId) == CurrentTeam()->GroupId;
  if (isKnown || Social::Teams().IsComingBack()) return;  // after a match or an outage
  bool isLeader = Social::Teams().IsLeader();
  Social::Toast(Localization::Translate(isLeader ? "Team code created" : "Joined the team"));
  MenuManager& menu = *MenuManager::Inst();
  const Ref<UIElement> leadersScreens[] = {parentElement, menu.eventsUI->uiElement, menu.roomListUI->uiElement,
                                           menu.roomUI->uiElement};
  auto isVisible = [](const Ref<UIElement>& screen) { return screen->IsVisible(); };
  // A mate who isn't the leader is taken to arenaElement if one of these four screens is open; the
  // leader stays where he is.
  if (!isLeader && std::ranges::any_of(leadersScreens, isVisible)) menu.navigationManager.arenaElement->Show();
}

void CreateTeamsUI::OnLeft(const Shared<tessel::Group>&) {
  if (Social::IsEnding()) return;
  ShowTeam();
  // Without a sign-in the id is kept, so a team lost along with the session is not announced again
  // when it returns.
  if (Errands::IsSignedIn()) m_LastId = {};  // he has left it, so coming back is news
}

void CreateTeamsUI::ShowTeam() {
  bool isInTeam = bool(CurrentTeam());
  createButton->GetObject()->SetActive(!isInTeam);
  for (Object* part : {teamCodeLabel.Get(), copyIdButton->GetObject(), shareButton->GetObject()})
    part->SetActive(isInTeam);
  for (const Ref<UIButtonBase>& button : leaveButtons) button->GetObject()->SetActive(isInTeam);
  for (const Ref<LocalizedText>& label : teamCodeText) {
    label->GetObject()->SetActive(isInTeam);
    // The code is read just while in a team, as TeamCode has no group to read otherwise.
    if (isInTeam) label->SetTextValue(LocalizationOrder::FixOrder(TeamCode()));
  }
}

// ---- Buttons

void CreateTeamsUI::CreateTeam() {
  if (CurrentTeam()) return Log::Error("Can't create a team, alreary in one");
  Social::ConfirmIfInRoom([] { Social::Teams().Create(); });
}

void CreateTeamsUI::ShareTeamCode() {
  if (!CurrentTeam()) return Log::Error("Can't share the team code, Team is null");
  Social::ShareLink(GROUP_INVITE_PARAM, TeamCode(), [] { GameEvents::OnGroupInviteShared->RaiseGuarded(); });
}

void CreateTeamsUI::OnCopyId() {
  if (CurrentTeam()) Social::CopyCode(TeamCode().ToLower());
}

void CreateTeamsUI::LeaveTeam() {
  Social::Confirm(
      "#leaveConfirm", [] { Social::Teams().Leave(); }, LoKeys::No);
}

void CreateTeamsUI::SetDoNotDisturb(ToggleState state) {
  // The status must change before it is published, or the old value would go out.
  Social::Friends().MyStatus->SetDoNotDisturb(state == ToggleState::On);
  Social::Friends().PublishMyStatus();
}

// ---- Links

void CreateTeamsUI::OnMenuReady(bool ready) {
  if (ready) Heroes().AddListener(Callback<>(this, &CreateTeamsUI::FollowLinks), true);
}

// Without a hero he would come to his mates' match as a spectator.
void CreateTeamsUI::FollowLinks() {
  // One unlocked hero is enough; with none, the links are left alone until this is called again.
  if (std::ranges::any_of(Heroes().Value, [](const auto& hero) { return hero->IsUnlocked(); }))
    Social::FollowLinks(GROUP_INVITE_PARAM, {this, &CreateTeamsUI::OnLinkReceived});
}

// Whoever has mates stays with them.
void CreateTeamsUI::OnLinkReceived(const Text& link, const Map<Text, Text>& queryParams) {
  const Text* code = queryParams.Find(GROUP_INVITE_PARAM);
  if (!code) return;
  // The link is captured by value, because the callback may run after this method and its
  // reference are gone.
  Callback<> reopen = [link] { FirebaseDynamicLinks::Reopen(link); };
  // A team of one is just the player himself, so he may move: with 1 member the code is used, with
  // 2 the link is reopened instead.
  if (!CurrentTeam() || CurrentTeam()->Members.Count() <= 1) {
    joinWithCodeButton->JoinWithCode(*code, reopen);
    GameEvents::OnGroupInviteLinkClicked->RaiseGuarded(*code);
  } else {
    reopen();
  }
  FirebaseDynamicLinks::Inst()->RemoveLinks({link});
}

}  // namespace game
