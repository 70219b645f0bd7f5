#include "menu/social/friends/FriendInviteList.h"

#include "backend/client/modules/UserInventory.h"
#include "backend/protocol/Friends.h"
#include "backend/protocol/Statuses.h"
#include "menu/economy/rewards/RewardDescription.h"
#include "menu/social/Social.h"
#include "online/GameEvents.h"
#include "online/TesselError.h"
#include "online/TesselManager.h"
#include "online/TesselUserData.h"
#include "online/social/TesselFriends.h"
#include "services/SocialLogin.h"
#include "ui/core/UIButtonBase.h"
#include "ui/localization/LoKeys.h"
#include "ui/localization/PlayerName.h"
#include "ui/windows/IncomingQuestions.h"
#include "ui/windows/NotificationTagManager.h"

namespace game {

REGISTER(FriendInviteList);

namespace {

void UpdateUITag() {
  NotificationTagManager::UpdateValue(NotificationTag::FriendRequests, Social::Friends().Requests.Count());
}

void SendResponse(const Text& playerId, bool accepted) {
  const TesselUserData& user = *TesselManager::Inst()->User;
  Social::Friends().SendFriendResponseMessage(playerId,
                                              {.facebookId = services::SocialLogin::Inst().UserId(),
                                               .displayName = user.Data.Value->displayName,
                                               .avatarUrl = user.Data.Value->avatarUrl,
                                               .accepted = accepted,
                                               .totalTrophies = user.TotalTrophies()},
                                              &UpdateUITag);
}

// They are friends only if the backend, too, knows that the other one has asked.
void Accept(const Text& playerId) {
  if (Social::Friends().Profiles.Contains(playerId)) return SendResponse(playerId, true);  // each has asked the other
  Social::Friends().AddFriend(playerId, [playerId](const tessel::AddFriendResponse& reply) {
    SendResponse(playerId, !reply.requiresConfirmation);
    if (reply.requiresConfirmation) return;
    Social::Toast(FriendInviteList::youHaveANewFriend.Value());
    GameEvents::OnFriendInviteAccepted->RaiseGuarded(playerId);
    GameEvents::OnFriendAdded->RaiseGuarded(playerId);
  });
}

void Reject(const Text& playerId) {
  SendResponse(playerId, false);
  GameEvents::OnFriendInviteDeclined->RaiseGuarded(playerId);
}

}  // namespace

void FriendInviteList::OnSceneStart() {
  Social::Friends().OnFriendRequestMessage.Add(this, &FriendInviteList::OnFriendRequest);
  UpdateUITag();
  ShowNextRequest();
}

// Of those that came while no menu stood: one at a time.
void FriendInviteList::ShowNextRequest() {
  for (const auto& [info, msg] : Social::Friends().Requests)
    if (!m_Heard.Contains(info.userId)) return OnFriendRequest(info, *msg);
}

// Anybody can say that he followed the player's link; the backend pays only for who did.
void FriendInviteList::OnFriendRequest(const tessel::DirectMessageInfo& info, const Request& msg) {
  m_Heard.Add(info.userId);
  if (msg.inviteType != tessel::InviteType::DeepLink) return ListRequest(info.userId, msg);
  auto onReply = [=, this](const tessel::ClaimReferredUserRewardResponse& reply) {
    reply.claimedItems.IsEmpty() ? ListRequest(info.userId, msg) : OnReferralPaid(info.userId, msg, reply.claimedItems);
  };
  auto onError = [=, this](const tessel::ErrorResponse&) {
    TesselManager::Inst()->Error->Hush();
    ListRequest(info.userId, msg);
  };
  TesselManager::Inst()->Client->Inventory->ClaimReferredUserReward.Execute({.referredUserId = info.userId},
                                                                            {this, onReply}, {this, onError});
}

void FriendInviteList::ListRequest(const Text& senderId, const Request& msg) {
  GetOrCreate(senderId)->Visualize(Shared<PlayerProfileModel>::Make(
      PlayerProfileModel{.id = senderId, .displayName = msg.displayName, .avatarUrl = msg.avatarUrl}));
  UpdateUITag();
  if (msg.silentNotification || Social::Friends().MyStatus->doNotDisturb) return;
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
  element->rejectButton->onClickKadraEvent.Add(Answer(playerId, false));
  element->acceptButton->onClickKadraEvent.Add(Answer(playerId, true));
  return element;
}

Callback<> FriendInviteList::Answer(const Text& playerId, bool accept) {
  return {this, [=, this] { Respond(playerId, accept); }};
}

void FriendInviteList::Respond(const Text& playerId, bool accept) {
  accept ? Accept(playerId) : Reject(playerId);
  Destroy(playerId);
  ShowNextRequest();
}

}  // namespace game
