#pragma once

#include "backend/client/TesselClient.h"
#include "backend/client/messaging/MessageSerializer.h"
#include "backend/client/modules/Group.h"

namespace game::tessel {

// The groups that the player belongs to. An error that nobody takes is logged; one that says that a group is gone
// removes it first.
//   client.Groups->OnGroupAdded.Add(this, &Team::OnGroupAdded);
//   client.Groups->PushToGroup(id, TeamChatTextMessage{.text = line}, GroupMessageOptions::None);
class UserGroups : public Module<TesselClient> {
  using ErrorCallback = Callback<ErrorResponse>;
  using GroupCallback = Callback<Shared<Group>>;

 public:
  explicit UserGroups(TesselClient& manager);

  bool AutoFetchJoinedGroups = true;  // after each log-in
  bool AutoFetchMembers = true;       // of each group that is added
  bool AutoFetchMembersStatuses = true;

  Map<Text, Shared<Group>> Groups;      // by id
  Event<Shared<Group>> OnGroupAdded;    // nothing is known of its members yet
  Event<Shared<Group>> OnGroupRemoved;  // its own events never come again

  // On their way: the backend may tell of them before it answers.
  Set<Text> JoiningRequests, LeavingRequests;

  void Create(Text name, CreateGroupOptions options, Shared<GroupSettings> settings, GroupCallback callback = {},
              ErrorCallback errorCallback = {});
  void Join(Text groupId, GroupCallback callback = {}, ErrorCallback errorCallback = {});
  void Leave(Text groupId, Callback<> callback = {}, ErrorCallback errorCallback = {});
  void Destroy(Text groupId, Callback<> callback = {}, ErrorCallback errorCallback = {});
  void ChangeLeader(Text groupId, Text memberId, Callback<> callback = {}, ErrorCallback errorCallback = {});
  void KickMember(Text groupId, Text memberId, Callback<> callback = {}, ErrorCallback errorCallback = {});
  // The player's own. It comes back like those of the others.
  void ChangeStatus(Text groupId, Bytes status, Callback<> callback = {}, ErrorCallback errorCallback = {});

  void FetchInfo(Text groupId, Callback<GroupInfoResponse> callback = {}, ErrorCallback errorCallback = {});
  void FetchMembers(Text groupId, Callback<List<Text>> callback = {}, ErrorCallback errorCallback = {});
  void FetchMemberStatuses(Text groupId, List<Text> members = {}, Callback<List<Shared<MemberStatus>>> callback = {},
                           ErrorCallback errorCallback = {});
  void FetchUserMemberships(Text userId, Callback<List<Text>> callback = {}, ErrorCallback errorCallback = {});
  void FetchUserMemberships(Callback<List<Text>> callback = {}, ErrorCallback errorCallback = {});

  // The stored ones come as if they were sent now; without handlers the group's own get them.
  void FetchGroupMessages(Text groupId, int startIndex = 0, int stopIndex = -1, Ref<MessageHandler<Text>> handlers = {},
                          ErrorCallback errorCallback = {});
  template <std::derived_from<Message> T>
  void PushToGroup(Text groupId, const T& message, GroupMessageOptions options, Callback<OkResponse> callback = {},
                   ErrorCallback errorCallback = {}) {
    Push(std::move(groupId), {MessageSerializer::SerializeWithIdPrefix(message)}, options, callback, errorCallback);
  }
  template <std::derived_from<Message> T>
  void PushToGroup(Text groupId, const List<T>& messages, GroupMessageOptions options,
                   Callback<OkResponse> callback = {}, ErrorCallback errorCallback = {}) {
    Push(std::move(groupId), MessageSerializer::SerializeAllWithIdPrefix(messages), options, callback, errorCallback);
  }

  bool TryAdd(const Shared<Group>& group);  // false when it is there already
  bool TryAdd(const GroupInfoResponse& info);
  Shared<Group> Add(const GroupInfoResponse& info);  // the one that is there then
  // The answer may name the group that he is in: somebody of the other one was on his way to it.
  Shared<Group> AddJoined(const Text& wantedId, const GroupInfoResponse& info);
  bool TryRemove(const Text& groupId);

  // The caller hears of an error after the groups did.
  ErrorCallback OnError(ErrorCallback errorCallback, Callback<GroupErrorCode> first = {});
  ErrorCallback OnError(ErrorCallback errorCallback, Text groupId, GroupErrorCode isGone);

 private:
  Shared<Group> Find(const Text& groupId, std::string_view complaint) const;
  void Push(Text groupId, List<Bytes> messages, GroupMessageOptions options, Callback<OkResponse> callback,
            ErrorCallback errorCallback);

  void LearnMembers(const Text& groupId);
  void LearnStatuses(const Text& groupId);
  void OnLoggedIn();
  void OnLoggedOut();
  void OnUserJoined(int, const UserJoinedGroupMessage& message);
  void OnUserLeft(int, const UserLeftGroupMessage& message);
  void OnMemberKickedOut(int, const GroupMemberKickedOutMessage& message);
  void OnLeaderChanged(int, const GroupLeaderChangedMessage& message);
  void OnMemberStatusChanged(int, const GroupMemberStatusChangedMessage& message);
  void OnGroupMessage(int, const GroupMessage& message);
};

}  // namespace game::tessel
