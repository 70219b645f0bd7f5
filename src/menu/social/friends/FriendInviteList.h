/*
 * Declares the list of incoming friend requests, with one row for a sender, keyed by his id.
 * Requests enter through OnFriendRequest, and leave through Respond when the player answers or
 * through Drop when the two are friends already. Both ways end by taking up the next stored
 * request.
 */
#pragma once

#include "backend/client/modules/DirectMessageInfo.h"
#include "backend/protocol/Payloads.h"
#include "foundation/scene/SceneCallbacks.h"
#include "menu/shared/items/ListVisualizerBase.h"
#include "menu/social/friends/PlayerProfileVisualizer.h"
#include "models/UserDataModel.h"

namespace game {

struct TheoreticalItem;

// The requests of those who want to be friends.
class FriendInviteList : public ListVisualizerBase<FriendInviteVisualizer>, public ISceneStartListener {
  DESCRIBED(FriendInviteList, ListVisualizerBase<FriendInviteVisualizer>)

 public:
  static inline const LocalizedKey XsentYouAFriendRequest = "{0} sent you a friend request.",
                                   XjoinedWithYourInvite = "{0} joined with your invite.", claimReward = "Claim reward";

  Ref<FriendInviteVisualizer> Create(const Text& playerId) override;
  // The row may be missing: a paid referral is accepted through here without having been listed.
  void Respond(const Text& playerId, bool accept);

  void OnSceneStart() override;

 private:
  using Request = tessel::FriendRequestMessage;

  void OnFriendRequest(const tessel::DirectMessageInfo& info, const Request& msg);
  void OnFriendsAdded(const List<Shared<PlayerProfileModel>>& friends);
  // Takes a copy, since the caller's id may belong to what is being dropped.
  void Drop(Text senderId);
  void ShowNextRequest();
  void UpdateUITag();
  void ListRequest(const Text& senderId, const Request& msg);
  void OnReferralPaid(const Text& senderId, const Request& msg, const List<Shared<TheoreticalItem>>& items);
  Callback<> Answer(const Text& playerId, bool accept);

  // Nothing is taken out again, and that is what brings the chain of ShowNextRequest calls to an
  // end.
  Set<Text> m_Heard;  // senders; their requests stay with the session until the backend knows the answer
};

}  // namespace game
