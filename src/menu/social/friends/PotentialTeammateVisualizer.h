#pragma once

#include "menu/social/friends/PlayerProfileVisualizer.h"

namespace game {

namespace tessel {
struct PlayerStatusMessage;
}

// A friend who is there: what he is doing, and the button that invites or joins him.
class PotentialTeammateVisualizer : public FriendProfileVisualizer {
  DESCRIBED(PotentialTeammateVisualizer, FriendProfileVisualizer)

 public:
  static inline const LocalizedKey inMenus = "in menus", matching = "matching", brawling = "brawling",
                                   doNotDisturb = "do not disturb", invite = "Invite", join = "Join";

  FIELD(statusText, Ref<LocalizedText>);
  FIELD(inviteActionText, Ref<LocalizedText>);
  FIELD(inviteActionButton, Ref<UIButtonBase>);

  static int CapacityOf(const tessel::PlayerStatusMessage& status);  // of his team or room
  void SetStatus(const Shared<tessel::PlayerStatusMessage>& status);

 private:
  static Text LineOf(const tessel::PlayerStatusMessage& status);
};

}  // namespace game
