#pragma once

#include "menu/social/chat/GroupChatBaseUI.h"

namespace game {

class TeamMemberVisualizer;

// The team's chat. Without a team the player talks to himself.
class TeamChatUI : public GroupChatBaseUI {
  DESCRIBED(TeamChatUI, GroupChatBaseUI)

 public:
  FIELD(localTeamMember, Ref<TeamMemberVisualizer>);
  FIELD(disableWhenInTeam, List<Ref<Object>>);
  FIELD(enableWhenInTeam, List<Ref<Object>>);

  void SendEmoji(uint16_t id) override;
  void SendVideo(uint16_t id) override;
  void SendText(const Text& text) override;

  void OnSceneStart() override;

 protected:
  LocalizedKey XJoinedGroupKey() const override { return "{0} joined the team"; }
  void SendTypingStarted() override;
  void SendTypingCancelled() override;
  Text GetPlayerName(const Text& memberId) const override;
  Text GetHeroId(const Text& memberId) const override;
  void OnJoined(const Shared<tessel::Group>& group) override;
  void OnLeft(const Shared<tessel::Group>& group) override;

 private:
  template <class Message>
  void Send(const Message& toTeam, const ChatMessage& toHimself);
  void ShowIsInTeam(bool isInTeam);

  std::vector<std::function<void()>> m_Unsent;  // of what he said while his connection was lost
};

}  // namespace game
