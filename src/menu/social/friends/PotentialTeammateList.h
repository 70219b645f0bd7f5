#pragma once

#include "foundation/scene/SceneCallbacks.h"
#include "menu/shared/items/ListVisualizerBase.h"
#include "menu/social/friends/PotentialTeammateVisualizer.h"
#include "models/UserDataModel.h"

namespace game {

namespace tessel {
class Group;
}

// The friends who are online and not with the player. An invitation leads into his room, or else into his team.
class PotentialTeammateList : public ListVisualizerBase<PotentialTeammateVisualizer>, public ISceneStartListener {
  DESCRIBED(PotentialTeammateList, ListVisualizerBase<PotentialTeammateVisualizer>)

 public:
  static inline const LocalizedKey inviteSent = "Invite Sent", requestSent = "Request Sent";

  FIELD(goToFriendsButton, Ref<Object>);   // while nobody is listed; may be missing
  FIELD(inviteButton, Ref<UIButtonBase>);  // the last of the list; likewise
  std::optional<uint8_t> side;             // of his room, where the invited are to sit; absent: the player's own
  Event<List<Ref<PotentialTeammateVisualizer>>> OnUpdated;

  Ref<PotentialTeammateVisualizer> Create(const Text& playerId) override;
  void Rebuild();
  void InviteOrJoin(const Text& playerId);

  void OnSceneStart() override;

 private:
  void OnJoined(const Shared<tessel::Group>& group);
  void OnInviteClicked();
};

}  // namespace game
