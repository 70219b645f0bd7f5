#pragma once

#include "foundation/core/ModuleBase.h"
#include "menu/social/rooms/RoomScreens.h"

namespace game {

class LocalizedText;
class RoomGroupsUI;
class RoomMemberUI;
class UIButtonBase;
class UIElementBase;

// What a tap on a seat opens.
class RoomSpotPanelUI : public MonoModuleBase<RoomGroupsUI> {
  DESCRIBED(RoomSpotPanelUI, Component)

 public:
  FIELD(uiElement, Ref<UIElementBase>);
  FIELD(headerText, Ref<LocalizedText>);

  virtual void Open(RoomMemberUI* view);
  void Refresh();  // it closes when its seat is gone

 protected:
  void OnInitialize() override;
  virtual void Visualize(const RoomMember& spot) = 0;
  Shared<RoomMember> GetMember() const;
  bool IsOnPlayersSide() const;

  Ref<RoomMemberUI> memberUI;  // none while it is hidden
};

}  // namespace game
