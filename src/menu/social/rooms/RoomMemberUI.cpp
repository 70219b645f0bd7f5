/*
 * Draws one seat of a room and handles taps on it and swaps with it. Its owner sets the indexes,
 * the member, the leader mark and the voice chat through chained setters, and Visualize adds what
 * the member's status tells. A tap opens the panel for adding a member when the seat is free or
 * held by a bot, and the options panel when a player sits there. Indexes say which spot of the
 * current room is meant, while the member id says who is drawn.
 */
#include "menu/social/rooms/RoomMemberUI.h"

#include "backend/client/modules/UserRooms.h"
#include "backend/protocol/Statuses.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/UiRect.h"
#include "menu/shell/MenuManager.h"
#include "menu/social/Social.h"
#include "menu/social/chat/GroupChatMessageUI.h"
#include "menu/social/rooms/RoomAddMemberUI.h"
#include "menu/social/rooms/RoomGroupsUI.h"
#include "menu/social/rooms/RoomMemberOptionsUI.h"
#include "menu/social/rooms/RoomUI.h"
#include "menu/social/voice/VivoxMemberUI.h"
#include "models/GD.h"
#include "models/RoomExtensions.h"
#include "online/LocalPlayerInfo.h"
#include "online/social/TesselRooms.h"
#include "ui/core/UIButtonBase.h"
#include "ui/localization/LocalizationOrder.h"
#include "ui/localization/LocalizedText.h"
#include "ui/localization/PlayerName.h"
#include "ui/numbers/GroupedNumber.h"
#include "ui/widgets/SpriteContainer.h"

namespace game {

REGISTER(RoomMemberUI);

using RoomScreens::CurrentRoom;

// Has to run before SetVoiceChatIsEnabled, which moves the name: taken afterwards, the shifted
// place would pass for the default one.
void RoomMemberUI::Init() { defaultNameTextPos = nameText->RectTransform()->AnchoredPosition(); }

void RoomMemberUI::OnFirstFrame() {
  onEmptyButton->onClickKadraEvent.Add(this, &RoomMemberUI::OnEmptyClick);
  onJoinedButton->onClickKadraEvent.Add(this, &RoomMemberUI::OnJoinedClick);
  // Made once and restarted by SetMemberId whenever another member takes the view.
  onRefreshTween = Tweens::Punch(GetTransform(), PosePart::Scale, Vector3(0.2f), 0.25f, 10, 1).Ease(Ease::InOutSine);
}

void RoomMemberUI::OnEmptyClick() { MenuManager::Inst()->roomUI->groupsUI->addMemberUI->Open(this); }
void RoomMemberUI::OnJoinedClick() { MenuManager::Inst()->roomUI->groupsUI->memberOptionsUI->Open(this); }

// ---- Whose seat, and where

RoomMemberUI& RoomMemberUI::Clear() {
  ShowHero({});
  for (const Ref<LocalizedText>& label : {lvlText, trophyText, nameText}) label->SetTextValue("");
  lvlText->SetTextColor(Color::White());
  chatMessageUI->Hide();
  m_MemberId = {};
  // SetIsBot also switches the buttons to those of a taken seat, so SetIsEmpty(true) must come
  // after it.
  SetIsBot(false);
  SetIsEmpty(true);
  SetIsLocal(false);
  return SetIsLeader(false);
}

RoomMemberUI& RoomMemberUI::SetIndexes(int group, int member) {
  // Indexes that have not changed cost nothing, so this can be called on every refresh.
  if (group == GroupIdx && member == MemberIdx) return *this;
  GroupIdx = group, MemberIdx = member;
  GetObject()->SetName(Format("member_{0}_{1}", group, member));
  // The sprites repeat when there are more groups than sprites: with two, group 2 gets the first
  // again. The list must not be empty, as it is the divisor.
  for (const Ref<Image>& back : teamBacks) back->sprite = teamSprites[group % teamSprites.Count()];
  return *this;
}

RoomMemberUI& RoomMemberUI::SetMemberId(const Text& id) {
  if (id.IsEmpty()) return Clear();
  // Only a change of member plays the animation, not a refresh with the same id. After Clear the
  // stored id is empty, so even the same player counts as new.
  bool isNew = std::exchange(m_MemberId, id) != id;
  // Whether this is a user is told from the id alone, hence the member made up of nothing else.
  SetIsBot(!RoomExtensions::IsUser({.id = id}));
  SetIsLocal(id == LocalPlayerInfo::PlayerID());
  vivoxUI->UpdateUI();
  if (isNew) onRefreshTween.Restart();
  return *this;
}

void RoomMemberUI::SetIsBot(bool isBot) {
  botIco->SetActive(isBot);
  emptyIco->SetActive(!isBot);
  // A bot's seat gets the button of a free one, so tapping it opens the panel for adding a member.
  SetIsEmpty(isBot);
}

void RoomMemberUI::SetIsEmpty(bool isEmpty) {
  onEmptyButton->GetObject()->SetActive(isEmpty);
  onJoinedButton->GetObject()->SetActive(!isEmpty);
}

void RoomMemberUI::SetIsLocal(bool isLocal) {
  leaderIco->color = isLocal ? localDisplayNameColor : displayNameColor;
  nameText->SetTextColor(leaderIco->color);
}

// ---- What it says of him

RoomMemberUI& RoomMemberUI::SetIsLeader(bool isLeader) {
  leaderIco->GetObject()->SetActive(isLeader);
  return *this;
}

RoomMemberUI& RoomMemberUI::SetVoiceChatIsEnabled(bool on) {
  for (const Ref<Image>& icon : vivoxUI->voiceIco) icon->GetObject()->SetActive(on);
  // With voice chat off its icons are hidden and the name moves to x = 0; a default x of 40 comes
  // back when it is turned on.
  nameText->RectTransform()->SetAnchoredPosition({on ? defaultNameTextPos.x : 0, defaultNameTextPos.y});
  return *this;
}

RoomMemberUI& RoomMemberUI::Visualize(const Shared<tessel::RoomMemberStatusMessage>& status) {
  // Without a status the view keeps what it showed before.
  if (!status) return *this;
  // The level in the status counts from zero. It is widened before one is added, so that the
  // largest value of a narrower type does not overflow.
  int64_t level = int64_t(status->characterLevel) + 1;
  // With a limit of 10, a status level of 9 shows as 10 in white, and 11, which would be 12, shows
  // as 10 in the limit's color. A limit below 1 means none.
  bool isCapped = Room && Room->heroMaxLvl >= 1 && level > Room->heroMaxLvl;
  lvlText->SetTextValue(LocalizationOrder::FixOrder(isCapped ? Room->heroMaxLvl : level));
  lvlText->SetTextColor(isCapped ? lvlLimitColor : Color::White());
  trophyText->SetTextValue("<sprite name=trophy>" +
                           LocalizationOrder::FixOrder(GroupedNumber(float(status->characterTrophies))));
  nameText->SetTextValue(PlayerName::Shown(status->playerName));
  bool isHero = GD::IDs::HERO_IDS.Contains(status->characterId);  // another player named him
  ShowHero(isHero ? heroSprites->FallbackGetSprite(status->characterId) : Ref<Sprite>());
  return *this;
}

void RoomMemberUI::ShowHero(const Ref<Sprite>& sprite) {
  heroImage->sprite = sprite;
  heroImage->GetObject()->SetActive(bool(sprite));
}

// ---- Swapping

Shared<RoomMember> RoomMemberUI::Spot() const {
  return CurrentRoom() ? RoomExtensions::GetMember(CurrentRoom()->groups, GroupIdx, MemberIdx) : nullptr;
}

void RoomMemberUI::SwapSpots() {
  RoomScreens::Requests().TakeSpot.Execute(
      {.id = CurrentRoom()->id, .groupIdx = uint8_t(GroupIdx), .memberIdx = uint8_t(MemberIdx), .swap = true});
}

void RoomMemberUI::AskToSwapSpots() {
  // Looked up at the moment of asking, so the request goes to whoever holds the spot now.
  Shared<RoomMember> spot = Spot();
  if (!spot) return Log::Error(Format("Unable to find the member {0}, {1}", GroupIdx, MemberIdx));
  Social::Rooms().AskToSwapSpots(spot->id);
}

}  // namespace game
