/*
 * Shows one bubble at a time, holding text, an emote, a video or the typing dots. Show switches on
 * the one part needed and sets the time at which OnEachFrame hides the bubble. The typing state
 * shares the text part and the same timestamp, so the order in which they are set matters
 * throughout.
 */
#include "menu/social/chat/GroupChatMessageUI.h"

#include "backend/protocol/Payloads.h"
#include "engine/canvas/Image.h"
#include "engine/world/Clock.h"
#include "engine/world/Object.h"
#include "match/presentation/hud/chat/ChatPreset.h"
#include "menu/social/chat/ChatPictures.h"
#include "ui/core/UIElementBase.h"
#include "ui/localization/Localization.h"
#include "ui/localization/LocalizedText.h"
#include "ui/localization/WrittenText.h"
#include "ui/windows/UIVideoPlayer.h"

namespace game {

REGISTER(GroupChatMessageUI);

void GroupChatMessageUI::OnCreate() {
  speechElement->onHideKadraEvents.Add(this, &GroupChatMessageUI::OnSpeechHide);
  speechVideo->Player()->OnEnd.Add(this, &GroupChatMessageUI::VideoLoopCompled);
}

void GroupChatMessageUI::OnEachFrame() {
  if (!speechElement->IsVisible()) return;
  if (speechHideTimestamp < Clock::Now())
    Hide();
  else if (typing)
    ShowDots();
}

// Its time may have run out while its screen was off.
bool GroupChatMessageUI::IsVisible() const { return speechElement->IsVisible() && Clock::Now() < speechHideTimestamp; }

void GroupChatMessageUI::Hide() {
  typing.reset();
  speechElement->Hide();
}

void GroupChatMessageUI::OnSpeechHide() {
  for (Object* part : {speechText->GetObject(), speechEmoji->GetObject(), speechVideo->GetObject()})
    part->SetActive(false);
}

// ---- Messages

void GroupChatMessageUI::OnChatMessage(const ChatMessage& msg) {
  switch (msg.type) {
    case ChatMessageType::Text:
      return SayText(msg.textMessage);
    case ChatMessageType::Emoji:
      return SayEmoji(msg.id);
    case ChatMessageType::Video:
      return SayVideo(msg.id);
  }
}

void GroupChatMessageUI::SayText(const Text& text) {
  // With a limit of 40, a text of 52 units keeps 40 and gains "...". One that holds both "<" and
  // ">" stays whole, as a cut could split a tag.
  bool isCut = text.Units() > trimTextLength && !(text.Contains("<") && text.Contains(">"));
  Text shown = WrittenText::Of(isCut ? text.Cut(trimTextLength) + "..." : text);
  SetText(shown, shown);
  Show(ChatMessageType::Text);
}

void GroupChatMessageUI::SayEmoji(uint16_t id) {
  ChatPictures::ShowEmoji(*chatPreset, id, *speechEmoji);
  Show(ChatMessageType::Emoji);
}

void GroupChatMessageUI::SayVideo(uint16_t id) {
  ChatPictures::ShowVideo(*chatPreset, id, *speechVideo);
  Show(ChatMessageType::Video);
}

// Fits the label to the widest text first and then puts in the one to show, so the size doesn't
// follow the shown text.
void GroupChatMessageUI::SetText(const Text& shown, const Text& widest) {
  speechText->SetTextValue(widest);
  WrittenText::FitWidth(*speechText, widestText);
  speechText->SetTextValue(shown);
}

void GroupChatMessageUI::Show(ChatMessageType type) {
  speechText->GetObject()->SetActive(type == ChatMessageType::Text);
  speechEmoji->GetObject()->SetActive(type == ChatMessageType::Emoji);
  speechVideo->GetObject()->SetActive(type == ChatMessageType::Video);
  // Must come before the new time is set: ending the typing sets the timestamp to now, which would
  // close the bubble at once.
  StopTyping();
  speechHideTimestamp = Clock::Now() + duration;
  speechElement->Show();
}

// Replaces whatever time was left, so the bubble goes shortly after the clip's end.
void GroupChatMessageUI::VideoLoopCompled() { speechHideTimestamp = Clock::Now() + 0.2; }

// ---- Typing

void GroupChatMessageUI::OnTypingEvent(tessel::TypingEvent event) {
  constexpr float kLongestTyping = 20;  // s
  event == tessel::TypingEvent::Started ? StartTyping(kLongestTyping) : StopTyping();
}

void GroupChatMessageUI::StartTyping(float maxDuration) {
  // Dots never replace a message still being shown, nor restart while they are already there.
  if (IsVisible() || !GetObject()->IsActiveInHierarchy()) return;
  Show(ChatMessageType::Text);
  speechHideTimestamp = Clock::Now() + maxDuration;
  // Set after Show, which clears the typing state through StopTyping.
  typing = Clock::Now();
  ShowDots();
}

void GroupChatMessageUI::StopTyping() {
  // Lets the time run out instead of hiding: IsVisible is false from now on, and OnEachFrame hides
  // the bubble unless a message takes it over first.
  if (std::exchange(typing, {})) speechHideTimestamp = Clock::Now();
}

// The bubble keeps its size meanwhile.
void GroupChatMessageUI::ShowDots() {
  constexpr double kDotTime = 0.4;  // s
  auto with = [](size_t dots) {
    return "<size=40>" + Localization::Translate("Typing") + std::string(dots, '.') + "</size>";
  };
  // After 0.9 s, 0.9 / 0.4 gives 2, so three dots show; after 1.3 s it gives 3, the remainder is
  // 0, and one dot shows again.
  Text shown = with(1 + size_t((Clock::Now() - *typing) / kDotTime) % 3);
  // The label is fitted again only when the number of dots changes, not on each frame.
  if (shown != speechText->GetTextValue()) SetText(shown, with(3));
}

}  // namespace game
