/*
 * Decides whether a podium offers an invitation and which friend it names. OnUpdated does all of
 * it, first with the entries the list already has and then on each of its updates. The add button
 * depends on the team's size alone, while the suggestion also needs a friend who can be invited
 * now.
 */
#include "menu/social/team/TeammateInviteUI.h"

#include "backend/client/modules/Group.h"
#include "menu/shell/MenuManager.h"
#include "menu/social/Social.h"
#include "menu/social/friends/PotentialTeammateList.h"
#include "models/UserDataModel.h"
#include "online/social/TesselFriends.h"
#include "online/social/TesselTeams.h"
#include "ui/core/UIButtonBase.h"
#include "ui/localization/LocalizedText.h"
#include "ui/localization/PlayerName.h"

namespace game {

REGISTER(TeammateInviteUI);

void TeammateInviteUI::OnSceneStart() {
  PotentialTeammateList& list = *MenuManager::Inst()->potentialTeammateList;
  list.OnUpdated.Add(this, &TeammateInviteUI::OnUpdated);
  OnUpdated(list.Spawned);
  Social::Friends().FetchProfiles();  // a new player may have found his name meanwhile
}

void TeammateInviteUI::OnUpdated(const List<Ref<PotentialTeammateVisualizer>>& visualizers) {
  if (Social::IsEnding()) return;
  const Shared<tessel::Group>& team = Social::Teams().Current;
  // No team and a team whose Members is still empty both count as 1, the player himself.
  int members = team ? std::max(team->Members.Count(), 1) : 1;  // those of a new team are still on their way
  bool isOffered = members >= minTeammateCount && members <= maxTeammateCount;
  addButton->SetActive(isOffered);
  // The first entry whose invite button can be pressed, or null if there is none.
  auto* free = visualizers.Find([](const auto& view) { return view->inviteActionButton->Interactable(); });
  if (!isOffered || !free) return suggestElement->Hide();
  playerNameText->SetTextValue(PlayerName::Shown((*free)->Profile()->displayName));
  suggestElement->Show();
}

}  // namespace game
