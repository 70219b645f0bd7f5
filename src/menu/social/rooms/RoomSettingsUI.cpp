/*
 * Shows the current room's settings in dropdowns and lets the leader save changes ahead of the
 * backend's answer. Updates of the room and changes of leader lead to Visualize, which hides the
 * panel when there is no room, sets the lists when the settings differ from those hashed in
 * m_Shown, and locks the lists for whoever isn't the leader. Saving writes the choices into the
 * shared room record, raises its update and sends them; on an error the former settings are put
 * back.
 */
#include "menu/social/rooms/RoomSettingsUI.h"

#include "backend/protocol/Hashing.h"
#include "match/rules/GameplaySettings.h"
#include "menu/shared/dropdown/DropdownIntegerUI.h"
#include "menu/shared/dropdown/DropdownSceneUI.h"
#include "menu/social/Social.h"
#include "menu/social/rooms/RoomScreens.h"
#include "online/records/GameModeSettings.h"
#include "online/records/SceneSettings.h"
#include "online/social/TesselRooms.h"

namespace game {

REGISTER(RoomSettingsUI);

using RoomScreens::CurrentRoom;
using Social::Rooms;

namespace {

tessel::UpdateRoomSettings SettingsOf(const RoomModel& room) {
  return {.mode = room.mode,
          .scene = room.scene,
          .privacy = room.privacy,
          .voiceChat = room.voiceChat,
          .heroMaxLvl = room.heroMaxLvl};
}

int32_t HashOf(const auto& record) { return tessel::Hashing::GetRecursiveHashCode(record, RoomScreens::kHashSeed); }

}  // namespace

void RoomSettingsUI::OnFirstFrame() {
  RoomSettingsBaseUI::OnFirstFrame();
  saveButton->onClickKadraEvent.Add(this, &RoomSettingsUI::OnSaveClicked);
  Rooms().Room.OnUpdated.Add(this, &RoomSettingsUI::Visualize);
  Rooms().OnCurrentLeaderChanged.Add(this, &RoomSettingsUI::OnRoomsLeaderChanged);
}

void RoomSettingsUI::OnShow() {
  RoomSettingsBaseUI::OnShow();
  // Forgetting the hash makes Visualize set the lists again even if the room is unchanged, so
  // unsaved choices from an earlier opening are dropped.
  m_Shown.reset();
  Visualize();
}

void RoomSettingsUI::Visualize() {
  if (Social::IsEnding() || !uiElement->IsVisible()) return;
  Shared<RoomModel> room = CurrentRoom();
  if (!room || room->id.IsEmpty() || !Rooms().Current) return uiElement->Hide();
  // Word of who comes and goes must not undo what the leader is choosing.
  if (int32_t settings = HashOf(SettingsOf(*room)); std::exchange(m_Shown, settings) != settings) Select(*room);
  Text refusal = Rooms().IsLeader() ? Text() : RoomScreens::LeaderOnly();
  ForEachDropdown([&](DropdownPanelUI& dropdown) { dropdown.SetDisabledReason(refusal); });
}

void RoomSettingsUI::Select(const RoomModel& room) {
  // The lists would show an unknown id as it is, and the leader wrote it.
  const GameplaySettings& known = *sceneDropdown->gameplaySettings;
  if (eventDropdown) eventDropdown->Select(known.GetMode(room.mode) ? room.mode : Text());
  sceneDropdown->Select(known.GetScene(room.scene) ? room.scene : Text());
  if (heroLevelDropdown) heroLevelDropdown->Select(room.heroMaxLvl);
  if (voiceChatDropdown) voiceChatDropdown->Select(int(room.voiceChat));
  if (privacyDropdown) privacyDropdown->Select(int(room.privacy));
}

void RoomSettingsUI::OnSaveClicked() {
  uiElement->Hide();
  Shared<RoomModel> room = CurrentRoom();
  if (!room || !Rooms().IsLeader()) return;
  std::optional<tessel::UpdateRoomSettings> settings = GetUpdateRoomSettings();
  if (!settings) return;
  // The same record may be saved twice before an answer comes, so m_Former is taken just the first
  // time. With heroMaxLvl 5 from the backend, then 7 and 9 saved, a refusal puts back 5, not 7.
  if (std::exchange(m_Edited, room) != room) m_Former = SettingsOf(*room);
  // Apply changes the record in place, so the hash has to be taken before it; an equal hash
  // afterwards means there is nothing to send.
  int32_t before = HashOf(*room);
  settings->Apply(*room);
  if (HashOf(*room) == before) return;
  Rooms().Room.RaiseOnUpdated();
  auto takeBack = [room, former = m_Former](const tessel::ErrorResponse&) {
    if (CurrentRoom() != room) return;  // the backend has spoken since
    former.Apply(*room);
    Rooms().Room.RaiseOnUpdated();
  };
  Rooms().Update(*settings, {}, {&Rooms(), takeBack});
}

}  // namespace game
