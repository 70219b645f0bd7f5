#pragma once

#include "engine/input/ScreenKeyboard.h"
#include "engine/world/Component.h"
#include "foundation/scene/SceneCallbacks.h"
#include "online/social/ChatMessage.h"
#include "ui/localization/LocalizedKey.h"
#include "ui/localization/LocalizedText.h"
#include "ui/windows/NotificationTagManager.h"

namespace engine {
class Image;
class ScrollView;
}  // namespace engine

namespace game {

class ChatPreset;
class UIButtonBase;
class UIElementBase;
class UIVideoPlayer;

namespace tessel {
class Group;
struct MemberStatus;
}  // namespace tessel

// The chat of a team or a room. What the player sends shows when it comes back, like everybody's.
class GroupChatBaseUI : public Component, public ISceneStartListener {
  DESCRIBED(GroupChatBaseUI, Component)

 public:
  FIELD(openKeyboardButton, Ref<UIButtonBase>);
  FIELD(templateMessageText, Ref<LocalizedText>);  // of names and notices
  FIELD(templateWords, Ref<LocalizedTextMesh>);    // on a back, in a row of its own
  FIELD(templateMessageEmoji, Ref<Image>);         // each of these two in a row of its own
  FIELD(templateMessageVideo, Ref<UIVideoPlayer>);
  FIELD(scrollRect, Ref<ScrollView>);
  FIELD(emptyNote, Ref<Object>);
  FIELD(chatPreset, Ref<ChatPreset>);
  FIELD(incrementWhenNotVisible, Ref<UIElementBase>);
  FIELD(incrementNotifications, NotificationTag) = NotificationTag::None;
  FIELD(localNameFormat, Text) = "<size=30><color=#FFEBA5>{0}</color></size>";
  FIELD(remoteNameFormat, Text) = "<size=30><color=#FFEBA5>{0}</color></size>";
  FIELD(localBackColor, Color) = Color::White();
  FIELD(remoteBackColor, Color) = Color::White();
  FIELD(widestWords, float) = 560;
  FIELD(memberJoinedFormat, Text) = "<color=#5BA2F5>{0}</color>";
  FIELD(memberLeftFormat, Text) = "<color=#5BA2F5>{0}</color>";

  virtual void SendEmoji(uint16_t id) = 0;
  virtual void SendVideo(uint16_t id) = 0;
  virtual void SendText(const Text& text) = 0;
  void OpenKeyboard();

  void OnSceneStart() override;  // overrides call it first, then Follow
  void OnEnabled() override { m_IsScrollDue = true; }
  void OnEachFrame() override;
  void OnLateFrame() override;
  void OnDisabled() override;

 protected:
  // Shows the chat of `Teams` or `Rooms`, with what has been said so far.
  template <class Module>
  void Follow(Module& groups) {
    groups.OnChatMessage.Add(this, &GroupChatBaseUI::AddMessage);
    groups.OnJoined.Add(this, &GroupChatBaseUI::OnJoined);
    groups.OnLeft.Add(this, &GroupChatBaseUI::OnLeft);
    if (groups.Current)
      OnJoined(groups.Current);
    else
      OnNotificationOnClicked(incrementNotifications);  // it was left during a match
    for (const ChatMessage& msg : groups.ChatMessages) AddMessage(msg);
  }

  virtual LocalizedKey XJoinedGroupKey() const { return "{0} joined the chat"; }
  virtual void SendTypingStarted() = 0;  // both only in a group
  virtual void SendTypingCancelled() = 0;
  virtual Text GetPlayerName(const Text& memberId) const;  // the player's own or a friend's; else absent
  virtual Text GetHeroId(const Text& memberId) const = 0;  // absent until he has told it
  virtual void OnJoined(const Shared<tessel::Group>& group);
  virtual void OnLeft(const Shared<tessel::Group>& group);
  virtual void AddMessage(const ChatMessage& msg);

  Text groupId;  // absent outside

 private:
  void OnMemberJoined(const Text& memberId);
  void OnMemberLeft(const Text& memberId);
  void OnStatusChanged(const tessel::MemberStatus& status);
  void Announce(const Text& memberId);
  Text NameOf(const Text& memberId);

  void AddWords(const ChatMessage& msg);
  void AddNotice(const LocalizedKey& sentence, const Text& nameFormat, const Text& memberId);
  void AddSender(const Text& memberId);
  Text SenderLine(const Text& memberId);
  Text FaceOf(const Text& memberId) const;
  LocalizedText& AddTextMessage(const Text& text, TextAlignment alignment);
  Image& AddEmojiMessage(uint16_t id, bool isLocal);
  UIVideoPlayer& AddVideoMessage(uint16_t id, bool isLocal);
  Transform& AddRow(const Component& picture, const char* prefix, bool isLocal);
  Object& AddLine(const Object& model, const char* prefix);
  void ClearLines();

  void CountUnread();
  void OnNotificationOnClicked(NotificationTag tag);
  void OnKeyboardClosed();

  List<Ref<Object>> m_Lines;  // the oldest first
  int m_LinesAdded = 0;
  bool m_IsScrollDue = false;
  Set<Text> namelessJoinedUsers;
  List<std::pair<Text, Ref<LocalizedText>>> m_UnknownSenders;  // the history may come before the statuses
  Map<Text, Text> m_Names;                                     // who leaves has lost his status already
  Text lastReceivedMessageUserId;
  Shared<ScreenKeyboard::Typing> chatKeyboard;
  Text cancelledText = "";
  double groupJoinedTime = std::numeric_limits<float>::max();
};

}  // namespace game
