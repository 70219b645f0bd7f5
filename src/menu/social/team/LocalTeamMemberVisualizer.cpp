/*
 * Draws the player's own entry from his team status and keeps a usable hero selected. Events for
 * skins, heroes and joining feed it, and readiness is compared each frame. Hero updates pass
 * through OnSelected, which stores the choice before the status is drawn. It also tells the player
 * that he was removed from a group, holding the news back in the shared removedFrom until the menu
 * can show it.
 */
#include "menu/social/team/LocalTeamMemberVisualizer.h"

#include "backend/client/TesselClient.h"
#include "backend/client/messaging/NetworkClient.h"
#include "backend/client/modules/Group.h"
#include "backend/protocol/Statuses.h"
#include "menu/shell/MenuManager.h"
#include "menu/social/Social.h"
#include "online/LocalPlayerInfo.h"
#include "online/TesselManager.h"
#include "online/TesselUserInventory.h"
#include "online/social/TesselTeams.h"
#include "ui/localization/Localization.h"
#include "ui/localization/LocalizationOrder.h"
#include "ui/windows/Attention.h"
#include "ui/windows/UILoadingWindow.h"

namespace game {

REGISTER(LocalTeamMemberVisualizer);

// TesselLinker has listened before: the status is up to date whenever these are called.
void LocalTeamMemberVisualizer::OnSceneStart() {
  TeamMemberVisualizer::OnSceneStart();
  TesselManager& session = *TesselManager::Inst();
  LocalPlayerInfo::OnSkinsSelected->Add(this, &LocalTeamMemberVisualizer::OnSkinsSelected);
  LocalPlayerInfo::OnCharacterSelected->Add(this, &LocalTeamMemberVisualizer::OnSelected);
  session.Client->Client->Messages.AddListener<tessel::GroupMemberKickedOutMessage>(
      this, &LocalTeamMemberVisualizer::OnMemberKicked);
  session.Inventory->Heroes.AddListener({this, &LocalTeamMemberVisualizer::OnHeroesUpdated}, true);
  MenuManager::IsReady->AddListener({this, &LocalTeamMemberVisualizer::TellOfRemoval}, true);
  // The loading window may not exist. If it does, its going away is another chance to tell what
  // was held back while it was up.
  if (UILoadingWindow::HasInstanceCheck())
    UILoadingWindow::Inst()->OnInvisible.Add(this, &LocalTeamMemberVisualizer::TellOfRemoval);
}

// No event tells of his own readiness before the backend has heard of it.
void LocalTeamMemberVisualizer::OnEachFrame() {
  // Redraws when the readiness differs from prevStatusWasReady, not on every frame.
  if (enableOnReady && !Social::IsEnding() && Social::Teams().MyStatus->ImReady != prevStatusWasReady) ShowMyStatus();
}

void LocalTeamMemberVisualizer::ShowMyStatus() { Visualize(LocalPlayerInfo::PlayerID(), *Social::Teams().MyStatus); }

void LocalTeamMemberVisualizer::OnJoined(const Shared<tessel::Group>& group) {
  // Set first, so that the base handler already finds the player's own id.
  m_MemberId = LocalPlayerInfo::PlayerID();
  TeamMemberVisualizer::OnJoined(group);
}

void LocalTeamMemberVisualizer::OnLeaderChanged(const Text& leaderId, const Text& oldLeaderId) {
  TeamMemberVisualizer::OnLeaderChanged(leaderId, oldLeaderId);
  // An absent old leader means that nobody handed the lead over, so there is nothing to announce.
  // A team of one gets no toast either.
  if (Social::IsLeavingMenu() || leaderId != LocalPlayerInfo::PlayerID() || oldLeaderId.IsAbsent()) return;
  if (const Shared<tessel::Group>& team = Social::Teams().Current; team && team->Members.Count() > 1)
    Social::Toast(Localization::Translate("You became the leader"));
}

// Keeps the selected hero if he is unlocked, or else falls back to the first unlocked one. With a
// and c unlocked, b locked and b selected, a is chosen. With none unlocked the selection stays as
// it is.
void LocalTeamMemberVisualizer::OnHeroesUpdated(const List<Shared<InventoryHero>>& heroes) {
  // The filter works on a copy, since the list that came in belongs to the inventory.
  List<Shared<InventoryHero>> unlocked = heroes;
  unlocked.RemoveIf([](const Shared<InventoryHero>& hero) { return !hero->IsUnlocked(); });
  Text id = LocalPlayerInfo::GetSelectedCharacter("");
  if (auto* selected = unlocked.Find([&](const auto& hero) { return hero->id == id; })) return OnSelected(*selected);
  if (!id.IsEmpty())
    Log::Info(Format("Hero with instance id is not found {0} inventory count : {1}", id, unlocked.Count()));
  if (!unlocked.IsEmpty()) OnSelected(unlocked.First());
}

void LocalTeamMemberVisualizer::OnSelected(const Shared<InventoryHero>& hero) {
  // Selection events come here directly too, so null, locked and nameless heroes are refused
  // before they are stored.
  if (!hero || !hero->IsUnlocked() || hero->id.IsEmpty()) return;
  LocalPlayerInfo::SetSelectedCharacter(hero);
  ShowMyStatus();
}

void LocalTeamMemberVisualizer::OnMemberKicked(int, const tessel::GroupMemberKickedOutMessage& msg) {
  // The message names whoever was kicked, which may be another member.
  if (msg.kickedUserId == LocalPlayerInfo::PlayerID()) TellOfRemoval();
}

// From a room, too. Whoever was playing, or on his way there, reads it when he comes home.
void LocalTeamMemberVisualizer::TellOfRemoval() {
  // Returning here leaves removedFrom filled, so a later call can still tell of it.
  if (Social::IsLeavingMenu() || !MenuManager::IsReady->Value || Attention::IsTaken(Attention::Loading)) return;
  if (Social::Teams().removedFrom.IsEmpty()) return;
  // Emptying it in the same step makes the toast appear once, though several events lead here.
  const Text code = Social::CodeOf(std::exchange(Social::Teams().removedFrom, {}));
  Social::Toast(Format(youGotKickedOutFromX.Value(), LocalizationOrder::FixOrder(code)));
}

}  // namespace game
