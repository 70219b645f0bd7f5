#pragma once

#include "menu/social/rooms/RoomSettingsBaseUI.h"

namespace game {

class RoomListUI;

// The filters of the list of rooms.
class RoomSearchUI : public RoomSettingsBaseUI {
  DESCRIBED(RoomSearchUI, RoomSettingsBaseUI)

 public:
  FIELD(listUI, Ref<RoomListUI>);
  FIELD(resetButton, Ref<UIButtonBase>);
  FIELD(searchButton, Ref<UIButtonBase>);
  FIELD(closeButton, Ref<UIButtonBase>);  // searches, too; may be missing

  tessel::FetchRoomsRequest GenerateRequest() const;

  void OnFirstFrame() override;
  void OnDestroying() override;

 private:
  void OnAnyValueChanged();
  void OnResetClicked();
  void OnSearchClicked();
};

}  // namespace game
