#pragma once

#include "menu/social/rooms/RoomScreens.h"

namespace game {

class LocalizedText;
class RoomListUI;
class UIButtonBase;

// A room of the list. Any of its widgets may be missing.
class RoomListEntryUI : public Component {
  DESCRIBED(RoomListEntryUI, Component)

 public:
  FIELD(roomListUI, Ref<RoomListUI>);
  FIELD(altColor, Ref<Image>);
  FIELD(flagImage, Ref<Image>);
  FIELD(codeText, Ref<LocalizedText>);
  FIELD(modeImage, Ref<Image>);
  FIELD(sceneImage, Ref<Image>);
  FIELD(playerCountText, Ref<LocalizedText>);
  FIELD(voiceChatImage, Ref<Image>);
  FIELD(joinButon, Ref<UIButtonBase>);
  FIELD(voiceChatOff, Ref<Sprite>);
  FIELD(voiceChatOn, Ref<Sprite>);
  FIELD(oddColor, Color) = Color::White();
  FIELD(evenColor, Color) = Color::White();
  Shared<RoomModel> Room;

  static int CountNonMutable(const RoomModel& room);  // who won't make way for a newcomer

  void Visualize(const Shared<RoomModel>& room);
  void Clear();
  void UpdateAltColor();

  void OnFirstFrame() override;

 private:
  void OnJoinClicked();
};

}  // namespace game
