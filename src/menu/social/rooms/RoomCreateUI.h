#pragma once

#include "menu/social/rooms/RoomSettingsBaseUI.h"

namespace game {

// Opens a room, with the player on its first seat.
class RoomCreateUI : public RoomSettingsBaseUI {
  DESCRIBED(RoomCreateUI, RoomSettingsBaseUI)

 public:
  FIELD(createButton, Ref<UIButtonBase>);

  void OnFirstFrame() override;

 private:
  void OnCreateRoomClicked();
  void CreateRoom();
};

}  // namespace game
