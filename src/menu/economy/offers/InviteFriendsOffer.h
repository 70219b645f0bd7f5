#pragma once

#include "menu/economy/offers/OfferBase.h"
#include "menu/shared/items/UniversalTheoreticalItemVisualizer.h"

namespace game {

class AddFriendsUI;
class UIButton;

// Shows what a friend brings who joins by the player's link, and has the link shared.
class InviteFriendsOffer : public OfferWithIntervals {
  DESCRIBED(InviteFriendsOffer, OfferWithIntervals)

 public:
  FIELD(friendsUI, Ref<AddFriendsUI>);
  FIELD(etalonVisualizer, Ref<UniversalTheoreticalItemVisualizer>);
  FIELD(inviteButton, Ref<UIButton>);

  void Refresh();
  void OnFriendInviteClicked();

  void OnCreate() override;

 protected:
  Text PlayerPrefsKey() const override { return "friends_invite_offer"; }
  List<int> IntervalsInMinutes() const override;

 private:
  List<Ref<UniversalTheoreticalItemVisualizer>> spawnedVisualizers;
};

}  // namespace game
