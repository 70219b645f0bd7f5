#pragma once

#include "backend/client/modules/DirectMessageInfo.h"
#include "engine/base/Event.h"
#include "engine/base/Map.h"
#include "engine/base/Shared.h"
#include "foundation/core/ModuleBase.h"
#include "online/social/ChatMessage.h"

namespace game {

class TesselManager;

namespace tessel {
class Group;
class TesselClient;
enum class TypingEvent;
struct ErrorResponse;
struct MemberStatus;
}  // namespace tessel

// What teams and rooms have in common: the group of one kind that the player is in, with its chat and its members'
// statuses, and the asking and inviting between players. `Kind` names the messages and the prefix of the ids.
// The group is in backend/client/modules/Group.h, the messages in backend/protocol/Payloads.h and Statuses.h.
template <class Kind>
class TesselGroup : public ModuleBase<TesselManager> {
 public:
  using Status = typename Kind::Status;
  using Info = tessel::DirectMessageInfo;
  using GroupCallback = Callback<Shared<tessel::Group>>;
  using ErrorCallback = Callback<tessel::ErrorResponse>;

  TesselGroup();
  ~TesselGroup() override;

  Shared<tessel::Group> Current;  // absent outside, and without a connection
  List<ChatMessage> ChatMessages;
  const Shared<Status> MyStatus;       // kept from group to group
  Map<Text, Shared<Status>> Statuses;  // by member; absent for one who has withdrawn his

  Event<Shared<tessel::Group>> OnJoined;  // members and statuses are still on their way
  Event<Shared<tessel::Group>> OnLeft;
  Event<Text, Text> OnCurrentLeaderChanged;  // the new one, the old one; also at joining and leaving
  Event<Text, Shared<Status>> OnMemberStatusChanged;
  Event<ChatMessage> OnChatMessage;
  Event<Text, tessel::TypingEvent> OnTypingEvent;
  Event<Info, typename Kind::Invite> OnInvite;
  Event<Info, typename Kind::InviteResponse> OnInviteResponse;  // refusals: who accepts just comes
  Event<Info, typename Kind::JoinRequest> OnJoinRequest;
  Event<Info, typename Kind::JoinResponse> OnJoinResponse;  // if it was asked for, the joining has begun

  bool IsLeader() const;
  bool HasMember(const Text& userId) const;
  Shared<Status> GetMemberStatus(const Text& memberId) const;
  // He was in one with others as his connection ended, and will be in it again, or just is: within OnJoined.
  bool IsComingBack() const;
  void PublishMyStatus(bool force = false);  // without force only if it has changed
  void Leave(const Callback<>& callback = {});
  void SendJoinRequest(const Text& userId);
  void SendJoinResponse(const Text& userId, bool accept);

 protected:
  void OnInitialize() override;
  virtual void OnGroupAdded(const Shared<tessel::Group>& group);  // of any kind
  virtual void OnGroupRemoved(const Shared<tessel::Group>& group);
  virtual void OnInviteReceived(const Info& info, const typename Kind::Invite& invite);
  virtual void OnError(const tessel::ErrorResponse& error);
  virtual void Forget();  // all that was known of the group
  virtual void JoinByCode(const Text& code) = 0;
  virtual void RequestLeave(const Text& groupId, const Callback<>& callback) = 0;

  tessel::TesselClient& Client() const;
  ErrorCallback ErrorToast() { return {this, &TesselGroup::OnError}; }
  ErrorCallback ToastUnlessGone();
  // Has `request` ask for the group with this code. The present one is left only when that has come.
  void SwitchTo(const Text& code, const GroupCallback& callback, const ErrorCallback& onError,
                std::function<void(const Text& groupId, const ErrorCallback& onError)> request);
  void Invite(const Text& userId, const typename Kind::Invite& invite);
  void Refuse(const Text& inviterId);

 private:
  template <class Work>
  void ForEachEvent(tessel::Group& group, Work work);
  template <class Message>
  void Tell(const Text& userId, const Message& message);
  void TellFriends();
  void LookForLostGroup();

  void OnMembersChanged(const List<Text>& members);
  void OnLeaderChanged(const Text& leaderId, const Text& previousId);
  void OnStatusChanged(const tessel::MemberStatus& status);
  void OnMemberLeft(const Text& memberId);
  void OnChatText(const Text& senderId, const typename Kind::ChatText& message);
  void OnChatEmoji(const Text& senderId, const typename Kind::ChatEmoji& message);
  void OnChatVideo(const Text& senderId, const typename Kind::ChatVideo& message);
  void OnChatTyping(const Text& senderId, const typename Kind::ChatTyping& message);
  void AddToChat(const ChatMessage& message);
  void OnJoinResponseReceived(const Info& info, const typename Kind::JoinResponse& response);

  Text m_LostId;       // of a group with others, from the end of his connection until he is back in it
  Info m_LastInvite;   // one that comes twice must not be followed twice
  List<Text> m_Asked;  // for a place in their group, once for each request that is still to be answered
};

}  // namespace game
