/*
 * Ties a mode's id to the widgets of its card. It keeps no flags of its own: whether the mode is
 * selected or disabled is read back from the toggle, so the two can't disagree.
 */
#pragma once

#include "engine/canvas/UiRect.h"
#include "engine/world/Component.h"
#include "foundation/core/Engine.h"
#include "ui/core/UIToggle.h"
#include "ui/localization/LocalizedKey.h"

namespace game {

class LocalizedText;

// The card of one mode.
class SelectGameModeVisualizer : public Component {
  DESCRIBED(SelectGameModeVisualizer, Component)

 public:
  static inline const LocalizedKey unlockAt = "Unlock at";

  FIELD(gameModeId, Text);
  FIELD(toggle, Ref<UIToggle>);
  FIELD(requiredTrophies, Ref<LocalizedText>);  // shown while it is disabled
  FIELD(enableOnLocked, List<Ref<UiRect>>);
  FIELD(disableOnLocked, List<Ref<UiRect>>);

  void Init();  // its screen is still hidden

  bool IsSelected() const { return toggle->IsOn(); }
  void SetSelected(bool isSelected) { toggle->SetState(isSelected); }
  bool IsDisabled() const { return !toggle->Interactable(); }
  void SetDisabled(bool isDisabled);

  // This and SetComingSoon change only the words; SetDisabled shows or hides them.
  void SetMinRequiredTrophies(int minTrophies);
  void SetComingSoon();
};

}  // namespace game
