#pragma once

#include "engine/world/Component.h"
#include "foundation/core/Engine.h"

namespace game {

class UIButtonBase;
class UIElementBase;
class VivuxMuteUserButton;

// All who are in voice chat, the player included. A tap mutes one, or lets him be heard again, and closes the list.
class VivuxMuteUserPanel : public Component {
  DESCRIBED(VivuxMuteUserPanel, Component)

 public:
  FIELD(uiElement, Ref<UIElementBase>);
  FIELD(muteButton, Ref<UIButtonBase>);  // opens it; hidden while the list is empty
  FIELD(userTemplate, Ref<VivuxMuteUserButton>);

  void Spawn(const Text& userId);
  void Destroy(const Text& userId);

  void OnCreate() override;
  void OnFirstFrame() override;

 private:
  void OnShow();
  void UpdateMuteButton();

  List<Ref<VivuxMuteUserButton>> Spawned;
};

}  // namespace game
