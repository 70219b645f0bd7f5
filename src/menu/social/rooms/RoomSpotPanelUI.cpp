/*
 * Keeps a panel tied to the seat view that opened it. Open stores the view before Refresh reads
 * it, and Refresh draws what the seat holds or hides the panel if that is null; hiding drops the
 * view.
 */
#include "menu/social/rooms/RoomSpotPanelUI.h"

#include "menu/social/rooms/RoomMemberUI.h"
#include "models/RoomExtensions.h"
#include "online/LocalPlayerInfo.h"
#include "ui/core/UIElementBase.h"
#include "ui/localization/LocalizedText.h"

namespace game {

REGISTER(RoomSpotPanelUI);

void RoomSpotPanelUI::OnInitialize() {
  uiElement->onHideKadraEvents.Add(this, [this] { memberUI = nullptr; });
}

void RoomSpotPanelUI::Open(RoomMemberUI* view) {
  memberUI = view;
  uiElement->Show();
  Refresh();
}

void RoomSpotPanelUI::Refresh() {
  if (!uiElement->IsVisible()) return;
  Shared<RoomMember> spot = GetMember();
  spot ? Visualize(*spot) : uiElement->Hide();
}

Shared<RoomMember> RoomSpotPanelUI::GetMember() const { return memberUI ? memberUI->Spot() : nullptr; }

// Call it with a current room and an open panel: it reads both directly.
bool RoomSpotPanelUI::IsOnPlayersSide() const {
  RoomSpot own = RoomExtensions::TryGetSpot(RoomScreens::CurrentRoom()->groups, LocalPlayerInfo::PlayerID());
  return own.groupIdx == memberUI->GroupIdx;
}

}  // namespace game
