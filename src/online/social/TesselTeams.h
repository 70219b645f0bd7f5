#pragma once

#include "online/social/TesselGroup.h"

namespace game {

namespace tessel {
struct TeamChatEmojiMessage;
struct TeamChatTextMessage;
struct TeamChatTypingMessage;
struct TeamChatVideoMessage;
struct TeamInviteMessage;
struct TeamInviteResponse;
struct TeamJoinRequest;
struct TeamJoinResponse;
struct TeamMemberStatusMessage;
}  // namespace tessel

struct TeamKind {
  static constexpr std::string_view kName = "team", kPrefix = "T:";
  static constexpr const char* kLost = "#team_place_lost";

  using Status = tessel::TeamMemberStatusMessage;
  using ChatText = tessel::TeamChatTextMessage;
  using ChatEmoji = tessel::TeamChatEmojiMessage;
  using ChatVideo = tessel::TeamChatVideoMessage;
  using ChatTyping = tessel::TeamChatTypingMessage;
  using Invite = tessel::TeamInviteMessage;
  using InviteResponse = tessel::TeamInviteResponse;
  using JoinRequest = tessel::TeamJoinRequest;
  using JoinResponse = tessel::TeamJoinResponse;
};
extern template class TesselGroup<TeamKind>;

// Who the player looks for matches with. Whoever enters a room leaves his team, and its leader takes it along.
class TesselTeams : public TesselGroup<TeamKind> {
 public:
  static constexpr std::string_view TEAM_PREFIX = TeamKind::kPrefix;
  static constexpr int kMostMembers = 3;  // the backend sees to it

  Set<Text> pendingInvites;  // until the team is made
  Text removedFrom;          // a team or a room, until he has been told

  void Create(const GroupCallback& callback = {});  // or answers with the present one
  void Join(const Text& groupId, const GroupCallback& callback = {}, const ErrorCallback& onError = {});  // or its code
  void SendInvite(const Text& userId);  // makes a team if there is none
  void RespondToInvite(const Text& userId, const Text& groupId, bool accepted);

  bool MayStart() const;                // a match: alone, or as the leader
  Shared<Status> LeaderStatus() const;  // absent for whoever may start
  void SetReady(bool isReady);
  bool WasLeaderJustNow(const Text& userId) const;  // of the player's team, or still is

 protected:
  void OnInitialize() override;
  void OnError(const tessel::ErrorResponse& error) override;
  void JoinByCode(const Text& code) override { Join(code); }
  void RequestLeave(const Text& groupId, const Callback<>& callback) override;

 private:
  void SendPendingInvites(const Shared<tessel::Group>& team);
  void OnRoomsJoined(const Shared<tessel::Group>&);

  std::vector<GroupCallback> m_AwaitingTeam;  // that is being made
  Map<Text, double> m_LedUntil;               // real time, by former leader
};

}  // namespace game
