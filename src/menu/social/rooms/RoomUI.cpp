/*
 * Hands itself to four of its panels when it is initialized; the settings and the chat are held as
 * fields but not set up here.
 */
#include "menu/social/rooms/RoomUI.h"

#include "menu/social/rooms/RoomActionsUI.h"
#include "menu/social/rooms/RoomChatUI.h"
#include "menu/social/rooms/RoomGroupsUI.h"
#include "menu/social/rooms/RoomInvitesUI.h"
#include "menu/social/rooms/RoomSettingsUI.h"
#include "menu/social/rooms/RoomVisualizerUI.h"
#include "ui/core/UIElement.h"

namespace game {

REGISTER(RoomUI);

void RoomUI::OnInitialize() {
  groupsUI->SetUp(this);
  visualizer->SetUp(this);
  invitesUI->SetUp(this);
  actionsUI->SetUp(this);
}

}  // namespace game
