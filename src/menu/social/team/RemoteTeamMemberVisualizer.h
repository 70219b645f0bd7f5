/*
 * Declares the entry for one mate, chosen by memberIndex. Several of these can show a whole team
 * if each has its own index, and Refresh brings one up to date on demand.
 */
#pragma once

#include "menu/social/team/TeamMemberVisualizer.h"

namespace game {

class UIButtonBase;

// A mate, with what the player can do about him.
class RemoteTeamMemberVisualizer : public TeamMemberVisualizer {
  DESCRIBED(RemoteTeamMemberVisualizer, TeamMemberVisualizer)

 public:
  FIELD(memberOptions, Ref<UIElementBase>);
  FIELD(addFriendButton, Ref<UIButtonBase>);
  FIELD(setLeaderButton, Ref<UIButtonBase>);
  FIELD(kickButton, Ref<UIButtonBase>);
  // 0 is the first in the group's order once the player is left out.
  FIELD(memberIndex, int) = 0;  // among the others

  void Refresh();

  void OnSceneStart() override;

 protected:
  void OnJoined(const Shared<tessel::Group>& group) override;
  void OnLeft(const Shared<tessel::Group>& group) override;
  void OnLeaderChanged(const Text& leaderId, const Text& oldLeaderId) override;

 private:
  Text FindMember() const;
  void OnKickClicked();
  void OnSetLeaderClicked();
  void OnAddFriendClicked();
};

}  // namespace game
