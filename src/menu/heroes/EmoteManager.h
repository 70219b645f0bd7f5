#pragma once

#include "menu/heroes/wardrobe/EmoteVisualizer.h"
#include "menu/shared/items/InventoryManagerBase.h"

namespace game {

class UIToggle;

// The wardrobe's emotes, each with a switch. Its object is on while its tab is.
class EmoteManager : public InventoryManagerBase<EmoteVisualizer, InventoryEmote> {
  using Base = InventoryManagerBase<EmoteVisualizer, InventoryEmote>;
  DESCRIBED(EmoteManager, Base)

 public:
  FIELD(etalonEmote, Ref<EmoteVisualizer>);
  FIELD(emoteToggle, Ref<UIToggle>);
  FIELD(switchSound, SoundClipAction);  // the cells' own would sound whenever they are filled
  Event<> OnVisualUpdate;

  void Refreshtems();
  void CheckActivity();
  void EnableEmote(const Text& emoteId) { Switch(emoteId, true); }
  void DisableEmote(const Text& emoteId) { Switch(emoteId, false); }

 protected:
  void OnInitialize() override;
  void OnShow() override { Refreshtems(); }

 private:
  Ref<EmoteVisualizer> AddSwitch(const Shared<InventoryEmote>& emote);
  void Switch(const Text& emoteId, bool isOn);
};

}  // namespace game
