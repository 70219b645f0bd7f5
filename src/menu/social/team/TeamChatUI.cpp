/*
 * Runs the team's chat: it sends texts, emojis, videos and typing notices, and switches parts of
 * the screen by whether there is a team. Each message is prepared in two forms, one for the team
 * and one for the player himself. Send picks the way: to the group, into m_Unsent while the team
 * is coming back, or just onto the player's own screen when he is alone.
 */
#include "menu/social/team/TeamChatUI.h"

#include "backend/client/modules/UserGroups.h"
#include "backend/protocol/Payloads.h"
#include "backend/protocol/Statuses.h"
#include "foundation/time/TaskMaster.h"
#include "menu/social/Social.h"
#include "menu/social/team/TeamMemberVisualizer.h"
#include "online/GameEvents.h"
#include "online/LocalPlayerInfo.h"
#include "online/TesselError.h"
#include "online/TesselManager.h"
#include "online/social/TesselTeams.h"
#include "ui/settings/GameSettings.h"

namespace game {

REGISTER(TeamChatUI);

using tessel::GroupMessageOptions;
using tessel::TeamChatTypingMessage;
using tessel::TypingEvent;

namespace {

// Typing notices matter for a moment, so they are kept out of the stored history.
void TellOfTyping(const Text& groupId, TypingEvent event) {
  Social::Groups().PushToGroup(groupId, TeamChatTypingMessage{.typingEvent = event}, GroupMessageOptions::DoNotStore,
                               {}, TesselManager::Inst()->Error->Unasked());
}

}  // namespace

void TeamChatUI::OnSceneStart() {
  GroupChatBaseUI::OnSceneStart();
  // Comes before Follow, so that this default can't cover a team that Follow reports.
  ShowIsInTeam(false);
  Follow(Social::Teams());
}

void TeamChatUI::OnJoined(const Shared<tessel::Group>& group) {
  GroupChatBaseUI::OnJoined(group);
  ShowIsInTeam(true);
  // Emptied before the check, so messages meant for the old team are dropped if another is joined.
  // The local copy also lets a replayed Send queue itself again without disturbing the loop.
  const auto unsent = std::exchange(m_Unsent, {});
  if (!Social::Teams().IsComingBack()) return;
  // Later than the history is asked for, or it would bring them a second time.
  TaskMaster::AddFrameDelayed({this, [unsent] {
                                 for (const auto& send : unsent) send();
                               }});
}

void TeamChatUI::OnLeft(const Shared<tessel::Group>& group) {
  GroupChatBaseUI::OnLeft(group);
  if (!Social::IsEnding()) ShowIsInTeam(false);
}

void TeamChatUI::ShowIsInTeam(bool isInTeam) {
  for (const Ref<Object>& part : disableWhenInTeam) part->SetActive(!isInTeam);
  for (const Ref<Object>& part : enableWhenInTeam) part->SetActive(isInTeam);
}

Text TeamChatUI::GetPlayerName(const Text& memberId) const {
  Text name = GroupChatBaseUI::GetPlayerName(memberId);
  auto status = Social::Teams().GetMemberStatus(memberId);
  // The base's name comes first and the one in the team status fills in; with neither it stays
  // absent.
  return name.IsAbsent() && status ? status->playerName : name;
}

Text TeamChatUI::GetHeroId(const Text& memberId) const {
  auto status = Social::Teams().GetMemberStatus(memberId);
  return status ? status->characterId : Text();
}

// ---- Sending

template <class Message>
void TeamChatUI::Send(const Message& toTeam, const ChatMessage& toHimself) {
  // Both forms are copied into the closure, as the references end with this call. When it is
  // replayed, Send runs anew and finds the group's id if there is one.
  if (groupId.IsAbsent() && Social::Teams().IsComingBack())
    return m_Unsent.push_back([=, this] { Send(toTeam, toHimself); });
  if (groupId.IsAbsent()) {
    // Alone, nothing is sent: the message appears over the player's own entry and in his list.
    localTeamMember->OnChatMessage(toHimself);
    return AddMessage(toHimself);
  }
  bool isText = toHimself.type == ChatMessageType::Text;
  Social::Groups().PushToGroup(groupId, toTeam, GroupMessageOptions::None, {},
                               isText ? Social::ErrorPopup() : Social::ErrorPopupForEmotes());
  // Raised for messages pushed to a group; a queued one gets here when it is replayed.
  GameEvents::OnTeamMessageSent->RaiseGuarded();
}

void TeamChatUI::SendText(const Text& text) {
  if (text.IsEmpty()) return;
  // The team's form is censored, while the player's own form keeps what he typed.
  Send(tessel::TeamChatTextMessage{.text = GameTools::GameSettings::BadWordFilter->CensorString(text)},
       {LocalPlayerInfo::PlayerID(), text});
}

void TeamChatUI::SendEmoji(uint16_t id) {
  Send(tessel::TeamChatEmojiMessage{.emojiId = id}, {LocalPlayerInfo::PlayerID(), id, ChatMessageType::Emoji});
}

void TeamChatUI::SendVideo(uint16_t id) {
  Send(tessel::TeamChatVideoMessage{.videoId = id}, {LocalPlayerInfo::PlayerID(), id, ChatMessageType::Video});
}

void TeamChatUI::SendTypingStarted() { TellOfTyping(groupId, TypingEvent::Started); }
void TeamChatUI::SendTypingCancelled() { TellOfTyping(groupId, TypingEvent::Canceled); }

}  // namespace game
