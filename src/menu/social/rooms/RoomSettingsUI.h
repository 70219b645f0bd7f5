#pragma once

#include "menu/social/rooms/RoomSettingsBaseUI.h"

namespace game {

// The room's settings: all may look, the leader may change them.
class RoomSettingsUI : public RoomSettingsBaseUI {
  DESCRIBED(RoomSettingsUI, RoomSettingsBaseUI)

 public:
  FIELD(saveButton, Ref<UIButtonBase>);

  void OnFirstFrame() override;

 protected:
  void OnShow() override;

 private:
  void Visualize();
  void OnRoomsLeaderChanged(const Text&, const Text&) { Visualize(); }
  void OnSaveClicked();

  void Select(const RoomModel& room);

  std::optional<int32_t> m_Shown;       // of the settings that the lists were last set to
  Shared<RoomModel> m_Edited;           // the last record that was changed in advance
  tessel::UpdateRoomSettings m_Former;  // as the backend sent it
};

}  // namespace game
