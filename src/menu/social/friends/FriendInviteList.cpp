/*
 * Takes friend requests from the session's store and from live messages, and turns them into rows
 * and questions. OnFriendRequest marks the sender as heard, tries to claim a referral reward for
 * deep-link invites, and otherwise hands over to ListRequest. Answers from a row's buttons or from
 * a question meet in Respond, which goes to the backend, removes the row and calls
 * ShowNextRequest. That call and m_Heard together work through the stored requests without taking
 * the same one twice.
 */
#include "menu/social/friends/FriendInviteList.h"

#include "backend/client/modules/UserInventory.h"
#include "backend/protocol/Friends.h"
#include "backend/protocol/Statuses.h"
#include "menu/economy/rewards/RewardDescription.h"
#include "menu/social/Social.h"
#include "online/GameEvents.h"
#include "online/TesselError.h"
#include "online/TesselManager.h"
#include "online/social/FriendRequests.h"
#include "online/social/TesselFriends.h"
#include "ui/core/UIButtonBase.h"
#include "ui/localization/LoKeys.h"
#include "ui/localization/PlayerName.h"
#include "ui/windows/IncomingQuestions.h"
#include "ui/windows/NotificationTagManager.h"

namespace game {

REGISTER(FriendInviteList);

namespace {

// They are friends only if the backend, too, knows that the other one has asked.
void Accept(const Text& playerId) {
  // For somebody who is a friend already, the request is just closed: no backend call, no toast
  // and no events.
  if (Social::Friends().Profiles.Contains(playerId)) return FriendRequests::Answer(playerId, true);
  Social::Friends().AddFriend(playerId, [playerId](const tessel::AddFriendResponse& reply) {
    // If the backend still wants a confirmation, the request is answered with false and the method
    // stops there, so nobody is announced as a friend too early. Otherwise it is answered with
    // true, and the toast and both events follow.
    FriendRequests::Answer(playerId, !reply.requiresConfirmation);
    if (reply.requiresConfirmation) return;
    Social::Toast(FriendRequests::youHaveANewFriend.Value());
    GameEvents::OnFriendInviteAccepted->RaiseGuarded(playerId);
    GameEvents::OnFriendAdded->RaiseGuarded(playerId);
  });
}

void Reject(const Text& playerId) {
  FriendRequests::Answer(playerId, false);
  GameEvents::OnFriendInviteDeclined->RaiseGuarded(playerId);
}

}  // namespace

void FriendInviteList::OnSceneStart() {
  // The listeners are added before the stored requests are looked at, and ShowNextRequest then
  // starts on those.
  Social::Friends().OnFriendRequestMessage.Add(this, &FriendInviteList::OnFriendRequest);
  Social::Friends().OnAdded.Add(this, &FriendInviteList::OnFriendsAdded);
  UpdateUITag();
  ShowNextRequest();
}

void FriendInviteList::UpdateUITag() {
  // Counts rows, so stored requests that ShowNextRequest hasn't reached yet are not in the number.
  NotificationTagManager::UpdateValue(NotificationTag::FriendRequests, Spawned.Count());
}

// Of those that came while no menu stood: one at a time.
void FriendInviteList::ShowNextRequest() {
  // Returns with the first sender not heard yet. Handling him may change the stored requests, so
  // the loop must not go on afterwards; the next call starts over and skips him thanks to m_Heard.
  for (const auto& [info, msg] : Social::Friends().Requests)
    if (!m_Heard.Contains(info.userId)) return OnFriendRequest(info, *msg);
}

// Anybody can say that he followed the player's link; the backend pays only for who did.
void FriendInviteList::OnFriendRequest(const tessel::DirectMessageInfo& info, const Request& msg) {
  // Marked before anything else: the claim below is answered later, and a ShowNextRequest in the
  // meantime would otherwise take up the same sender again.
  m_Heard.Add(info.userId);
  if (msg.inviteType != tessel::InviteType::DeepLink) return ListRequest(info.userId, msg);
  // Both lambdas capture by value, which copies info and msg themselves; the references may be
  // gone when the reply comes.
  auto onReply = [=, this](const tessel::ClaimReferredUserRewardResponse& reply) {
    // An empty list means that nothing was paid for this sender, so his message counts as an
    // ordinary request.
    reply.claimedItems.IsEmpty() ? ListRequest(info.userId, msg) : OnReferralPaid(info.userId, msg, reply.claimedItems);
  };
  auto onError = [=, this](const tessel::ErrorResponse&) {
    // A failed claim is kept from the player and costs the sender nothing: his request is listed
    // like the others.
    TesselManager::Inst()->Error->Hush();
    ListRequest(info.userId, msg);
  };
  TesselManager::Inst()->Client->Inventory->ClaimReferredUserReward.Execute({.referredUserId = info.userId},
                                                                            {this, onReply}, {this, onError});
}

void FriendInviteList::OnFriendsAdded(const List<Shared<PlayerProfileModel>>& friends) {
  // Friends without a row here have no request on show and are passed over.
  for (const Shared<PlayerProfileModel>& profile : friends)
    if (Get(profile->id)) Drop(profile->id);
}

// Each has asked the other, so nothing is left to answer.
void FriendInviteList::Drop(Text senderId) {
  // The id is taken by value, because callers pass one that may live in the very request being
  // forgotten here, and it is needed again below.
  Social::Friends().ForgetRequestsOf(senderId);
  Destroy(senderId);
  UpdateUITag();
  ShowNextRequest();
}

// Makes or refreshes the sender's row, then asks the player as well unless he is not to be
// disturbed.
void FriendInviteList::ListRequest(const Text& senderId, const Request& msg) {
  // If he has become a friend in the meantime, there is nothing to ask, and Drop moves on to the
  // next request.
  if (Social::Friends().Profiles.Contains(senderId)) return Drop(senderId);
  GetOrCreate(senderId)->Visualize(Shared<PlayerProfileModel>::Make(
      PlayerProfileModel{.id = senderId, .displayName = msg.displayName, .avatarUrl = msg.avatarUrl}));
  UpdateUITag();
  // Silences the question alone; the row and the tag are already up to date, so the request can
  // still be answered from the list.
  if (msg.silentNotification || Social::Friends().MyStatus->doNotDisturb) return;
  // The question and the row's buttons lead to the same Respond. Once either is used the row is
  // gone, and isMoot then tells that the question has lost its point.
  IncomingQuestions::Inst()->Ask({.senderId = senderId,
                                  .text = Format(XsentYouAFriendRequest.Value(), PlayerName::Coloured(msg.displayName)),
                                  .yes = LoKeys::Confirm,
                                  .no = LoKeys::Delete,
                                  .onYes = Answer(senderId, true),
                                  .onNo = Answer(senderId, false),
                                  .isKept = true,
                                  .isMoot = [=, this] { return !Get(senderId); }});
}

void FriendInviteList::OnReferralPaid(const Text& senderId, const Request& msg,
                                      const List<Shared<TheoreticalItem>>& items) {
  // The friendship is accepted at once, without asking; the question below is about the reward
  // alone. Respond also moves on to the next request, so that one may be asked about before this
  // reward.
  Respond(senderId, true);
  RewardDescription reward = RewardDescription::Create(items).SetSkipSummary(true);
  IncomingQuestions::Inst()->Ask({.text = Format(XjoinedWithYourInvite.Value(), PlayerName::Coloured(msg.displayName)),
                                  .yes = claimReward,
                                  .no = {},
                                  .yesStyle = ButtonStyle::Yellow,
                                  .onYes = [reward] { reward.Reward(); }});
  GameEvents::OnFriendJoinedUsingDeepLink->RaiseGuarded(senderId);
}

Ref<FriendInviteVisualizer> FriendInviteList::Create(const Text& playerId) {
  Ref<FriendInviteVisualizer> element = ListVisualizerBase::Create(playerId);
  // The handlers carry the sender's id and not his message, so a later message that refreshes the
  // row leaves them valid.
  element->rejectButton->onClickKadraEvent.Add(Answer(playerId, false));
  element->acceptButton->onClickKadraEvent.Add(Answer(playerId, true));
  return element;
}

Callback<> FriendInviteList::Answer(const Text& playerId, bool accept) {
  // The id is copied into the lambda, as the callback outlives the reference passed in.
  return {this, [=, this] { Respond(playerId, accept); }};
}

void FriendInviteList::Respond(const Text& playerId, bool accept) {
  accept ? Accept(playerId) : Reject(playerId);
  // The row goes without waiting for the backend's reply. The stored request may still be there,
  // but its sender is in m_Heard, so ShowNextRequest doesn't bring it back.
  Destroy(playerId);
  UpdateUITag();
  ShowNextRequest();
}

}  // namespace game
