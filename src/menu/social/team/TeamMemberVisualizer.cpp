/*
 * Fills a podium from the statuses given to Visualize: level, trophies, name, ready mark, hero and
 * skins. Visualize also stores the member's id, and the team-wide events for leader, chat and
 * typing are compared with it, so a podium reacts to its own member alone. Clear empties the
 * labels, removes the hero and drops the id, after which chat and typing are ignored until
 * somebody is shown again. The ragdoll's visibility is a separate matter, which depends on two
 * screens.
 */
#include "menu/social/team/TeamMemberVisualizer.h"

#include "backend/client/modules/Group.h"
#include "backend/protocol/Payloads.h"
#include "backend/protocol/Statuses.h"
#include "menu/heroes/showcase/ShowcaseRagdollVisualizer.h"
#include "menu/social/Social.h"
#include "menu/social/chat/GroupChatMessageUI.h"
#include "menu/social/voice/VivoxMemberUI.h"
#include "models/GD.h"
#include "online/social/TesselTeams.h"
#include "ui/core/UIElementBase.h"
#include "ui/localization/Localization.h"
#include "ui/localization/LocalizationOrder.h"
#include "ui/localization/LocalizedText.h"
#include "ui/localization/PlayerName.h"
#include "ui/numbers/GroupedNumber.h"

namespace game {

REGISTER(TeamMemberVisualizer);

namespace {

// Another player named them, and they become paths.
List<Text> KnownSkins(const List<Text>& skinIds) {
  // Ids outside SKIN_IDS are dropped and repeats kept once, in order of first appearance: a, x, a
  // with an unknown x gives just a.
  auto known = List<Text>::Empty();
  for (const Text& id : skinIds)
    if (GD::IDs::SKIN_IDS().Contains(id) && !known.Contains(id)) known.Add(id);
  return known;
}

}  // namespace

void TeamMemberVisualizer::OnSceneAwake() {
  for (const Ref<UIElementBase>& screen : {arenaElement, matchmakingElement}) {
    screen->onShowKadraEvents.Add(this, &TeamMemberVisualizer::CheckVisability);
    screen->onHideKadraEvents.Add(this, &TeamMemberVisualizer::CheckVisability);
  }
}

void TeamMemberVisualizer::OnSceneStart() {
  CheckVisability();
  TesselTeams& teams = Social::Teams();
  teams.OnJoined.Add(this, &TeamMemberVisualizer::OnJoined);
  teams.OnLeft.Add(this, &TeamMemberVisualizer::OnLeft);
  teams.OnChatMessage.Add(this, &TeamMemberVisualizer::OnChatMessage);
  teams.OnTypingEvent.Add(this, &TeamMemberVisualizer::OnTypingEvent);
  // The team may have been joined before this scene began, and then no event would announce it.
  // Current may be null here, which OnJoined accepts.
  OnJoined(teams.Current);
}

void TeamMemberVisualizer::CheckVisability() {
  ragdoll->SetVisibility(arenaElement->IsVisible() || matchmakingElement->IsVisible());
}

// ---- The team

void TeamMemberVisualizer::OnJoined(const Shared<tessel::Group>& group) {
  if (!group) return;
  group->OnLeaderChanged.Add(this, &TeamMemberVisualizer::OnLeaderChanged);
  // The event reports changes only, so the present leader has to be shown by hand.
  OnLeaderChanged(group->Leader, {});
}

void TeamMemberVisualizer::OnLeft(const Shared<tessel::Group>&) { OnLeaderChanged({}, {}); }

void TeamMemberVisualizer::OnLeaderChanged(const Text& leaderId, const Text&) {
  // An empty podium has an absent id too. Without the first check it could match an absent leader
  // and light its icon.
  if (!Social::IsLeavingMenu()) leaderIco->SetActive(!leaderId.IsAbsent() && leaderId == m_MemberId);
}

void TeamMemberVisualizer::OnChatMessage(const ChatMessage& msg) {
  if (!Social::IsEnding() && !m_MemberId.IsAbsent() && msg.senderId == m_MemberId) chatMessageUI->OnChatMessage(msg);
}

void TeamMemberVisualizer::OnTypingEvent(const Text& memberId, tessel::TypingEvent event) {
  if (Social::IsEnding() || memberId.IsAbsent() || memberId != m_MemberId) return;
  chatMessageUI->OnTypingEvent(event);
}

// ---- The member

void TeamMemberVisualizer::Visualize(const Text& memberId, const Status& status) {
  if (Social::IsEnding()) return;
  // The exchange stores the new id and yields the former one, so a further status of the same
  // member leaves his message on screen.
  if (std::exchange(m_MemberId, memberId) != memberId) chatMessageUI->Hide();  // those were another's words
  // Levels are stored from 0 and shown from 1: a stored 4 reads 5.
  lvlText->SetTextValue(LocalizationOrder::FixOrder(int64_t(status.characterLevel) + 1));
  trophyText->SetTextValue("<sprite name=trophy>" +
                           LocalizationOrder::FixOrder(GroupedNumber(float(status.characterTrophies))));
  if (nameText) nameText->SetTextValue(PlayerName::Shown(status.playerName));
  if (enableOnReady) ShowReady(status.ImReady);
  ShowHero(status);
  uiElement->Show();
  vivoxUI->UpdateUI();
}

void TeamMemberVisualizer::ShowReady(bool isReady) {
  enableOnReady->SetActive(isReady);
  // Only the step from not ready to ready gets past this line. Statuses of false, true, true,
  // false, true would announce it twice, not three times. The flag is stored even when the checks
  // below keep him silent.
  if (std::exchange(prevStatusWasReady, isReady) || !isReady) return;
  const Shared<tessel::Group>& team = Social::Teams().Current;
  // The leader doesn't announce himself, and a message already on display isn't replaced.
  if (team && team->Leader != m_MemberId && GetObject()->IsActiveInHierarchy() && !chatMessageUI->IsVisible())
    chatMessageUI->SayText(Localization::Translate("Ready"));
}

// Most statuses change neither him nor his clothes.
void TeamMemberVisualizer::ShowHero(const Status& status) {
  // Taken before Create, so that the comparison below can tell whether the hero was made anew. An
  // unknown hero id skips Create and leaves the former hero standing.
  Ref<RagdollMaker> former = ragdoll->Maker();
  if (GD::IDs::HERO_IDS.Contains(status.characterId)) ragdoll->Create(status.characterId);
  List<Text> skinIds = KnownSkins(status.skinIds);
  // A new ragdoll needs its skins even if the list is unchanged. The exchange stands on the left
  // of the || so that it runs every time; on the right, a new maker would skip it and leave m_Worn
  // outdated.
  if (std::exchange(m_Worn, skinIds) != skinIds || ragdoll->Maker() != former) ragdoll->ApplySkins(skinIds);
}

void TeamMemberVisualizer::Clear() {
  for (const Ref<LocalizedText>& label : {lvlText, trophyText, nameText})
    if (label) label->SetTextValue("");
  ragdoll->Destroy();
  chatMessageUI->Hide();
  uiElement->Hide();
  leaderIco->SetActive(false);
  m_MemberId = {};
  // Otherwise the next member, if ready from the start, would not count as having just become so.
  prevStatusWasReady = false;
}

}  // namespace game
