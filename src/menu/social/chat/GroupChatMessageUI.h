#pragma once

#include "engine/world/Component.h"
#include "online/social/ChatMessage.h"

namespace engine {
class Image;
}

namespace game {

class ChatPreset;
class LocalizedTextMesh;
class UIElementBase;
class UIVideoPlayer;

namespace tessel {
enum class TypingEvent;
}

// The bubble of a member's view: what he has just said, or that he is typing.
class GroupChatMessageUI : public Component {
  DESCRIBED(GroupChatMessageUI, Component)

 public:
  FIELD(speechElement, Ref<UIElementBase>);  // below this object
  FIELD(speechText, Ref<LocalizedTextMesh>);
  FIELD(speechEmoji, Ref<Image>);
  FIELD(speechVideo, Ref<UIVideoPlayer>);
  FIELD(chatPreset, Ref<ChatPreset>);
  FIELD(duration, float) = 3.5f;
  FIELD(trimTextLength, int) = 40;
  FIELD(widestText, float) = 300;

  bool IsVisible() const;
  virtual void OnChatMessage(const ChatMessage& msg);
  void SayText(const Text& text);  // as a player wrote it
  void SayEmoji(uint16_t id);
  void SayVideo(uint16_t id);
  void OnTypingEvent(tessel::TypingEvent event);
  void StartTyping(float maxDuration);
  void StopTyping();
  void Hide();

  void OnCreate() override;
  void OnEachFrame() override;

 private:
  void Show(ChatMessageType type);
  void SetText(const Text& shown, const Text& widest);
  void ShowDots();
  void OnSpeechHide();
  void VideoLoopCompled();

  double speechHideTimestamp = 0;
  std::optional<double> typing;  // since when; no routine, which would end whenever another screen shows
};

}  // namespace game
