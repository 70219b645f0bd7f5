#pragma once

#include "backend/protocol/Rooms.h"
#include "engine/world/Component.h"

namespace game {

class DropdownEventUI;
class DropdownIntegerUI;
class DropdownSceneUI;
class UIButtonBase;
class UIElementBase;

// A panel with the choices that a room has. Only the arenas' list must be there.
class RoomSettingsBaseUI : public Component {
  DESCRIBED(RoomSettingsBaseUI, Component)

 public:
  FIELD(uiElement, Ref<UIElementBase>);
  FIELD(eventDropdown, Ref<DropdownEventUI>);
  FIELD(sceneDropdown, Ref<DropdownSceneUI>);
  FIELD(heroLevelDropdown, Ref<DropdownIntegerUI>);
  FIELD(voiceChatDropdown, Ref<DropdownIntegerUI>);
  FIELD(privacyDropdown, Ref<DropdownIntegerUI>);

  void UpdateDropdowns();

  void OnFirstFrame() override;

 protected:
  virtual void OnShow() { UpdateDropdowns(); }
  // What is left open is drawn by lot. None when no arena has the mode.
  std::optional<tessel::UpdateRoomSettings> GetUpdateRoomSettings() const;
  Text ChosenMode() const;                   // absent for "any"
  Text ChosenScene(const Text& mode) const;  // also for one in which that isn't played

  template <class Work>
  void ForEachDropdown(Work work) const {
    auto visit = [&](const auto&... dropdowns) { ((dropdowns ? work(*dropdowns) : void()), ...); };
    visit(eventDropdown, sceneDropdown, heroLevelDropdown, voiceChatDropdown, privacyDropdown);
  }

 private:
  List<Text> AllScenes() const;
  List<Text> ScenesOf(const Text& mode) const;
};

}  // namespace game
