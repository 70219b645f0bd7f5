#pragma once

#include "foundation/core/ModuleBase.h"

namespace game {

class MenuManager;
class RoomActionsUI;
class RoomChatUI;
class RoomGroupsUI;
class RoomInvitesUI;
class RoomSettingsUI;
class RoomVisualizerUI;
class UIElement;

// The room that the player is in. It shows what the backend says of it.
class RoomUI : public MonoModuleBase<MenuManager> {
  DESCRIBED(RoomUI, Component)

 public:
  FIELD(uiElement, Ref<UIElement>);
  FIELD(groupsUI, Ref<RoomGroupsUI>);
  FIELD(visualizer, Ref<RoomVisualizerUI>);
  FIELD(invitesUI, Ref<RoomInvitesUI>);
  FIELD(actionsUI, Ref<RoomActionsUI>);
  FIELD(settingsUI, Ref<RoomSettingsUI>);
  FIELD(chatUI, Ref<RoomChatUI>);

 protected:
  void OnInitialize() override;
};

}  // namespace game
