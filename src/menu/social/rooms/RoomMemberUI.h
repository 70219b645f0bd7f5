/*
 * Declares the view of one seat, which its owner keeps up to date through setters that return the
 * view and can be chained. The member id tells whose seat it is, the two indexes tell where it is,
 * and the room supplies the level limit. Init comes first, since placing the name depends on the
 * position it records.
 */
#pragma once

#include "engine/motion/Tween.h"
#include "menu/social/IMemberView.h"
#include "menu/social/rooms/RoomScreens.h"

namespace engine {
class UiRect;
}

namespace game {

class GroupChatMessageUI;
class LocalizedText;
class UIButtonBase;
class VivoxMemberUI;

namespace tessel {
struct RoomMemberStatusMessage;
}

// A player, a bot or a free seat. It stays with its member when he moves.
class RoomMemberUI : public Component, public IMemberView {
  DESCRIBED(RoomMemberUI, Component)

 public:
  FIELD(vivoxUI, Ref<VivoxMemberUI>);
  FIELD(rectTrans, Ref<UiRect>);
  FIELD(onEmptyButton, Ref<UIButtonBase>);  // a bot's, too
  FIELD(onJoinedButton, Ref<UIButtonBase>);
  FIELD(emptyIco, Ref<Object>);
  FIELD(botIco, Ref<Object>);
  FIELD(heroImage, Ref<Image>);
  FIELD(lvlText, Ref<LocalizedText>);
  FIELD(trophyText, Ref<LocalizedText>);
  FIELD(leaderIco, Ref<Image>);
  FIELD(nameText, Ref<LocalizedText>);
  FIELD(chatMessageUI, Ref<GroupChatMessageUI>);
  FIELD(heroSprites, Ref<SpriteContainer>);
  FIELD(teamBacks, List<Ref<Image>>);
  FIELD(teamSprites, List<Ref<Sprite>>);  // for those, by the side
  FIELD(displayNameColor, Color) = Color::White();
  FIELD(localDisplayNameColor, Color) = Color::White();
  FIELD(lvlLimitColor, Color) = Color::White();

  // Not a spot until SetIndexes is called; the -1 also makes sure that the first real indexes are
  // applied.
  int GroupIdx = -1, MemberIdx = -1;
  // Read for the level limit only; while absent, levels are shown without one. Spot and the swaps
  // use the current room instead.
  Shared<RoomModel> Room;

  Text MemberId() const override { return m_MemberId; }
  // False for a bot, which has an id, although its seat reacts to taps as a free one does.
  bool IsEmpty() const { return m_MemberId.IsEmpty(); }
  Shared<RoomMember> Spot() const;  // in the room as it is now; absent when there is none

  void Init();
  // Leaves the indexes and Room as they are, so the view is still tied to its spot.
  RoomMemberUI& Clear();
  RoomMemberUI& SetIndexes(int group, int member);
  // An empty id does the same as Clear.
  RoomMemberUI& SetMemberId(const Text& id);
  RoomMemberUI& SetIsLeader(bool isLeader);
  RoomMemberUI& SetVoiceChatIsEnabled(bool on);
  RoomMemberUI& Visualize(const Shared<tessel::RoomMemberStatusMessage>& status);

  // Requests the spot with a swap at once, whereas AskToSwapSpots puts the question to its member.
  void SwapSpots();
  void AskToSwapSpots();

  void OnFirstFrame() override;

 private:
  void SetIsBot(bool isBot);
  void SetIsEmpty(bool isEmpty);
  void SetIsLocal(bool isLocal);
  void ShowHero(const Ref<Sprite>& sprite);
  void OnEmptyClick();
  void OnJoinedClick();

  Text m_MemberId;
  Vector2 defaultNameTextPos;
  Tween onRefreshTween;
};

}  // namespace game
