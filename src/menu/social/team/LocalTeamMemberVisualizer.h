/*
 * Declares the team entry for the player himself. On top of the base entry it follows his heroes,
 * skins and readiness, and it reports his removal from a group. Nearly all the handlers end in
 * ShowMyStatus, which reads the status afresh.
 */
#pragma once

#include "menu/social/team/TeamMemberVisualizer.h"
#include "ui/localization/LocalizedKey.h"

namespace game {

class InventoryHero;

namespace tessel {
struct GroupMemberKickedOutMessage;
}

// The player himself, in a team or not.
class LocalTeamMemberVisualizer : public TeamMemberVisualizer {
  DESCRIBED(LocalTeamMemberVisualizer, TeamMemberVisualizer)

 public:
  // The group's code takes the place of {0}.
  static inline const LocalizedKey youGotKickedOutFromX = "You got kicked out from {0}";

  void OnSceneStart() override;
  void OnEachFrame() override;

 protected:
  void OnJoined(const Shared<tessel::Group>& group) override;
  void OnLeaderChanged(const Text& leaderId, const Text& oldLeaderId) override;

 private:
  void ShowMyStatus();
  void OnHeroesUpdated(const List<Shared<InventoryHero>>& heroes);
  void OnSelected(const Shared<InventoryHero>& hero);
  // The list isn't needed, as the drawing reads the player's status.
  void OnSkinsSelected(const List<Text>&) { ShowMyStatus(); }
  void OnMemberKicked(int connection, const tessel::GroupMemberKickedOutMessage& msg);
  void TellOfRemoval();
};

}  // namespace game
