/*
 * Builds the scrolling chat of a group out of cloned templates. Joining fills the name cache and
 * starts the clock for unread counting; each message then passes through AddMessage, which adds a
 * heading when the sender changes, a line for the content, and perhaps one to the unread count.
 * Statuses may come later than messages, so headings without a name or face wait in a list and are
 * rewritten by OnStatusChanged. Scrolling is put off to the late frame. The keyboard is polled
 * each frame, and its text is either sent or kept as a draft.
 */
#include "menu/social/chat/GroupChatBaseUI.h"

#include "backend/client/modules/Group.h"
#include "engine/base/Letters.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/Label.h"
#include "engine/canvas/LayoutGroup.h"
#include "engine/canvas/ScrollView.h"
#include "engine/world/Clock.h"
#include "match/presentation/hud/chat/ChatPreset.h"
#include "menu/shell/MenuManager.h"
#include "menu/social/Social.h"
#include "menu/social/chat/ChatPictures.h"
#include "models/GD.h"
#include "online/LocalPlayerInfo.h"
#include "online/TesselManager.h"
#include "online/TesselUserData.h"
#include "online/social/TesselFriends.h"
#include "ui/core/UIButtonBase.h"
#include "ui/core/UIElement.h"
#include "ui/localization/PlayerName.h"
#include "ui/localization/WrittenText.h"
#include "ui/windows/UIVideoPlayer.h"

namespace game {

REGISTER(GroupChatBaseUI);

namespace {

// Headings and notices count as lines too, so fewer than 200 messages may remain.
constexpr int kMostLines = 200;     // then the oldest go
constexpr double kHistoryTime = 1;  // s after joining: what comes so soon is no news

bool IsLocal(const Text& memberId) { return memberId == LocalPlayerInfo::PlayerID(); }

TextAlignment SideOf(const Text& memberId) {
  return IsLocal(memberId) ? TextAlignment::MiddleRight : TextAlignment::MiddleLeft;
}

// Wraps the text in an align tag, so that "Hi" with MiddleRight becomes "<align=right>Hi</align>".
// An alignment outside these three leaves the text as it is.
Text Aligned(const Text& text, TextAlignment alignment) {
  using enum TextAlignment;
  for (auto [known, name] : {std::pair(MiddleLeft, "left"), {MiddleCenter, "center"}, {MiddleRight, "right"}})
    if (alignment == known) return Format("<align={0}>{1}</align>", name, text);
  return text;
}

}  // namespace

void GroupChatBaseUI::OnSceneStart() {
  openKeyboardButton->onClickKadraEvent.Add(this, &GroupChatBaseUI::OpenKeyboard);
  if (incrementNotifications != NotificationTag::None)
    NotificationTagManager::OnClicked->Add(this, &GroupChatBaseUI::OnNotificationOnClicked);
}

// ---- The group and its members

void GroupChatBaseUI::OnJoined(const Shared<tessel::Group>& group) {
  groupId = group->GroupId;
  group->OnMemberJoined.Add(this, &GroupChatBaseUI::OnMemberJoined);
  group->OnMemberLeft.Add(this, &GroupChatBaseUI::OnMemberLeft);
  group->OnStatusChanged.Add(this, &GroupChatBaseUI::OnStatusChanged);
  // CountUnread measures from here, to keep the replayed history out of the count.
  groupJoinedTime = Clock::Now();
  // Called for its side effect: it fills m_Names while the members can still be looked up.
  for (const Text& memberId : group->Members) NameOf(memberId);
}

// A group that was left tells of nothing any more.
void GroupChatBaseUI::OnLeft(const Shared<tessel::Group>&) {
  groupId = {};
  m_Names.Clear();
  // While Social is ending, the lines are left alone and the unread count isn't reset.
  if (!Social::IsEnding()) ClearLines();
}

Text GroupChatBaseUI::GetPlayerName(const Text& memberId) const {
  if (IsLocal(memberId)) return TesselManager::Inst()->User->Data.Value->displayName;
  return Social::Friends().GetDisplayName(memberId);
}

// A name found now replaces the remembered one; an empty lookup falls back on m_Names. That is how
// the notice about a member who left can still name him. The result is empty if he was never
// known.
Text GroupChatBaseUI::NameOf(const Text& memberId) {
  Text name = GetPlayerName(memberId);
  return name.IsEmpty() ? m_Names.Get(memberId) : m_Names.Set(memberId, name);
}

// A member without a name yet isn't announced; he waits in namelessJoinedUsers until
// OnStatusChanged finds him there.
void GroupChatBaseUI::OnMemberJoined(const Text& memberId) {
  if (NameOf(memberId).IsEmpty())
    namelessJoinedUsers.Add(memberId);
  else
    Announce(memberId);
}

void GroupChatBaseUI::Announce(const Text& memberId) {
  AddNotice("{0} joined the chat", memberJoinedFormat, memberId);
  // The notice in the chat is added in any case; only the toast is left out, while the arena
  // element is visible or when the local player himself joined.
  if (MenuManager::Inst()->navigationManager.arenaElement->IsVisible() || IsLocal(memberId)) return;
  Social::Toast(Format(XJoinedGroupKey().Value(), PlayerName::Coloured(NameOf(memberId), "#FFDD22")));
}

void GroupChatBaseUI::OnMemberLeft(const Text& memberId) { AddNotice("{0} left the chat", memberLeftFormat, memberId); }

void GroupChatBaseUI::OnStatusChanged(const tessel::MemberStatus& status) {
  if (status.value.IsAbsent()) return;
  NameOf(status.member);
  // Remove succeeds only for a member who was waiting, so later status changes don't announce him
  // again. NameOf ran just before, so the announcement finds the newest name.
  if (namelessJoinedUsers.Remove(status.member)) Announce(status.member);
  // The predicate does two jobs: it rewrites the headings of this member, of which several may
  // wait, and drops them from the list. Entries whose line has been destroyed go as well.
  m_UnknownSenders.RemoveIf([&](const auto& sender) {
    auto& [memberId, line] = sender;
    if (line && memberId == status.member) line->SetTextValue(Aligned(SenderLine(memberId), SideOf(memberId)));
    return !line || memberId == status.member;
  });
}

// ---- Lines

void GroupChatBaseUI::AddMessage(const ChatMessage& msg) {
  // Refused before the last sender is noted, or an empty text would leave a heading with nothing
  // under it.
  if (msg.type == ChatMessageType::Text && msg.textMessage.IsEmpty())
    return Log::Error("Invalid text message " + msg.senderId);
  // Messages from A, A, B get headings before the first and the third. Notices don't touch the
  // last sender, so A may go on after one without a new heading.
  if (std::exchange(lastReceivedMessageUserId, msg.senderId) != msg.senderId) AddSender(msg.senderId);
  if (msg.type == ChatMessageType::Video)
    AddVideoMessage(msg.id, IsLocal(msg.senderId));
  else if (msg.type == ChatMessageType::Emoji)
    AddEmojiMessage(msg.id, IsLocal(msg.senderId));
  else
    AddWords(msg);
  CountUnread();
}

void GroupChatBaseUI::AddWords(const ChatMessage& msg) {
  // The template's parent is the back and its grandparent the row; the whole row is cloned, so
  // this nesting has to stay.
  const Transform& back = *templateWords->GetTransform()->Parent();
  Object& row = AddLine(*back.Parent()->GetObject(), "msg_");
  bool isLocal = IsLocal(msg.senderId);
  row.Get<LayoutGroup>()->anchor = isLocal ? Anchor::UpperRight : Anchor::UpperLeft;
  row.GetInChildren<Image>()->color = isLocal ? localBackColor : remoteBackColor;
  LocalizedTextMesh& words = *row.GetInChildren<LocalizedTextMesh>();
  // The row's side tells who wrote, while the alignment inside follows the direction of the
  // writing: a right-to-left text from another player sits at the left but is aligned right.
  words.SetTextValue(Aligned(WrittenText::Of(msg.textMessage), BeginsFromRight(msg.textMessage)
                                                                   ? TextAlignment::MiddleRight
                                                                   : TextAlignment::MiddleLeft));
  WrittenText::FitWidth(words, widestWords);
}

void GroupChatBaseUI::AddNotice(const LocalizedKey& sentence, const Text& nameFormat, const Text& memberId) {
  // The name gets its colour first and then goes into the translated sentence: "Ann" becomes
  // "<color=#5BA2F5>Ann</color>", followed by "joined the chat".
  Text name = Format(nameFormat, PlayerName::Shown(NameOf(memberId)));
  AddTextMessage(Format(sentence.Value(), name), TextAlignment::MiddleCenter).SetTextColor(Color(1, 1, 1, 0.6f));
}

void GroupChatBaseUI::AddSender(const Text& memberId) {
  LocalizedText& line = AddTextMessage(SenderLine(memberId), SideOf(memberId));
  // Headings destroyed with the oldest lines or by ClearLines are dropped here, which keeps the
  // list from growing.
  m_UnknownSenders.RemoveIf([](const auto& sender) { return !sender.second; });
  if (NameOf(memberId).IsEmpty() || FaceOf(memberId).IsEmpty()) m_UnknownSenders.Add({memberId, &line});
}

Text GroupChatBaseUI::SenderLine(const Text& memberId) {
  return FaceOf(memberId) +
         Format(IsLocal(memberId) ? localNameFormat : remoteNameFormat, PlayerName::Shown(NameOf(memberId)));
}

// Another player named the hero.
Text GroupChatBaseUI::FaceOf(const Text& memberId) const {
  Text heroId = GetHeroId(memberId);
  // An empty result also tells AddSender that the face is still to come, so the heading is kept
  // for rewriting.
  return GD::IDs::HERO_IDS.Contains(heroId) ? Format("<size=56><sprite name=Heroes/{0}> </size>", heroId) : Text("");
}

LocalizedText& GroupChatBaseUI::AddTextMessage(const Text& text, TextAlignment alignment) {
  LocalizedText& line = *AddLine(*templateMessageText->GetObject(), "msg_").Get<LocalizedText>();
  line.SetTextValue(Aligned(text, alignment));
  return line;
}

Image& GroupChatBaseUI::AddEmojiMessage(uint16_t id, bool isLocal) {
  Image& image = *AddRow(*templateMessageEmoji, "emoji_", isLocal).Get<Image>();
  ChatPictures::ShowEmoji(*chatPreset, id, image);
  return image;
}

UIVideoPlayer& GroupChatBaseUI::AddVideoMessage(uint16_t id, bool isLocal) {
  UIVideoPlayer& player = *AddRow(*templateMessageVideo, "video_", isLocal).Get<UIVideoPlayer>();
  ChatPictures::ShowVideo(*chatPreset, id, player);
  return player;
}

// Returns the copy of the picture, at the sender's edge.
Transform& GroupChatBaseUI::AddRow(const Component& picture, const char* prefix, bool isLocal) {
  Object& row = AddLine(*picture.GetTransform()->Parent()->GetObject(), prefix);
  // The picture must be the first child of its row.
  UiRect& copy = *row.GetTransform()->Children().front()->Get<UiRect>();
  float edge = isLocal ? 1 : 0;
  copy.SetAnchorMin({edge, 0});
  copy.SetAnchorMax({edge, 1});
  // Moves the picture inward by half its width: at 200 wide, x is -100 from the right edge for the
  // local player and 100 from the left for others. With a centred pivot it then touches the edge.
  copy.SetAnchoredPosition({(0.5f - edge) * copy.Size().x, 0});
  return copy;
}

Object& GroupChatBaseUI::AddLine(const Object& model, const char* prefix) {
  // Room is made before the clone is added, so the list never exceeds the limit, and testing for
  // equality is enough as lines come one at a time.
  if (m_Lines.Count() == kMostLines) {
    Destroy(m_Lines.First());
    m_Lines.RemoveAt(0);
  }
  Object& line = *Clone(&model, model.GetTransform()->Parent());
  line.SetName(prefix + ToText(++m_LinesAdded));
  line.SetActive(true);
  m_Lines.Add(&line);
  if (emptyNote) emptyNote->SetActive(false);
  // Only noted here, so a whole history added in one frame costs a single layout update.
  m_IsScrollDue = true;
  return line;
}

void GroupChatBaseUI::ClearLines() {
  for (const Ref<Object>& line : std::exchange(m_Lines, {})) Destroy(line);
  m_LinesAdded = 0;
  // Without this, the next message from the same sender would appear without a heading.
  lastReceivedMessageUserId = {};
  if (emptyNote) emptyNote->SetActive(true);
  OnNotificationOnClicked(incrementNotifications);  // nothing is left to read
}

void GroupChatBaseUI::OnLateFrame() {
  // The request is used up even during a drag, so a player looking through older lines isn't
  // pulled away when he lets go; the next line asks again.
  if (!std::exchange(m_IsScrollDue, false) || scrollRect->IsDragged()) return;
  // The layout must take in the new lines first, or the position would be worked out from the old
  // height.
  Canvas::UpdateNow();
  scrollRect->SetNormalizedPosition({0, 0});
}

// ---- What hasn't been read

void GroupChatBaseUI::CountUnread() {
  // For a group joined at 10.0, a message at 10.6 isn't counted and one at 11.2 is. Before the
  // first join groupJoinedTime is huge, the difference negative, and nothing counts.
  if (incrementNotifications == NotificationTag::None || Clock::Now() - groupJoinedTime <= kHistoryTime) return;
  if (incrementWhenNotVisible && incrementWhenNotVisible->IsVisiableHierarchy()) return;
  NotificationTagManager::UpdateValue(incrementNotifications,
                                      NotificationTagManager::GetValue(incrementNotifications) + 1);
}

void GroupChatBaseUI::OnNotificationOnClicked(NotificationTag tag) {
  if (tag == incrementNotifications) NotificationTagManager::UpdateValue(tag, 0);
}

// ---- The keyboard

void GroupChatBaseUI::OpenKeyboard() {
  if (chatKeyboard) cancelledText = chatKeyboard->text;  // closed by this very tap
  // The draft moves into the keyboard and is cleared here; OnKeyboardClosed stores it again unless
  // the text is sent.
  chatKeyboard = ScreenKeyboard::Open(std::exchange(cancelledText, ""));
  if (!groupId.IsAbsent()) SendTypingStarted();
}

void GroupChatBaseUI::OnEachFrame() {
  if (chatKeyboard && chatKeyboard->status != TypingStatus::Open) OnKeyboardClosed();
}

void GroupChatBaseUI::OnDisabled() {
  if (!chatKeyboard) return;
  if (chatKeyboard->status == TypingStatus::Open) ScreenKeyboard::Close();
  // Handled at once rather than left to the polling in OnEachFrame.
  if (!Social::IsEnding()) OnKeyboardClosed();
}

// A message ends the others' dots by itself.
void GroupChatBaseUI::OnKeyboardClosed() {
  // Emptied before anything is sent, so the same typing can't be handled twice.
  Shared<ScreenKeyboard::Typing> typed = std::exchange(chatKeyboard, {});
  // Returns before the draft is stored, so a sent text isn't offered again. Text of blanks alone
  // counts as cancelled.
  if (typed->status == TypingStatus::Done && !typed->text.Trim().IsEmpty()) return SendText(typed->text);
  cancelledText = typed->text;
  if (!groupId.IsAbsent()) SendTypingCancelled();
}

}  // namespace game
