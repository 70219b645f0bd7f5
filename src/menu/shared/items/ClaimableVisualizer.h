#pragma once

#include "menu/shared/items/BasicUniversalVisualizer.h"
#include "ui/core/TweenSequence.h"
#include "ui/core/UIButton.h"

namespace game {

// The cell of a reward that waits for a tap once it is earned.
class ClaimableVisualizer : public BasicUniversalVisualizer {
  DESCRIBED(ClaimableVisualizer, BasicUniversalVisualizer)

 public:
  FIELD(button, Ref<UIButton>);
  FIELD(enableOnReadyToClaim, List<Ref<UiRect>>);
  FIELD(onClaimable, List<Ref<ScaleTweenSequence>>);

  bool ReadyToClaim() const { return m_ReadyToClaim; }

 protected:
  void ShowItem(int count);  // that of ItemId
  void ShowReady(bool isReady);

  // Of icons that content may leave out.
  static bool IsOn(const Ref<Image>& icon);
  static void Switch(const Ref<Image>& icon, bool isOn);

 private:
  bool m_ReadyToClaim = false;
};

}  // namespace game
