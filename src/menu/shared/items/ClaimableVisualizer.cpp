/*
 * Draws a reward's picture and count and switches the parts and pulses that mark it as ready to
 * claim.
 */
#include "menu/shared/items/ClaimableVisualizer.h"

#include "engine/world/Object.h"

namespace game {

REGISTER(ClaimableVisualizer);

void ClaimableVisualizer::ShowItem(int count) {
  SetPicture(ItemId());
  SetCount(float(count));
  OnVisualizationUpdated.RaiseGuarded();
}

void ClaimableVisualizer::ShowReady(bool isReady) {
  m_ReadyToClaim = isReady;
  // The first part stands for all of them: if it already has the wanted state, the pulses are not
  // restarted. With no parts listed, the pulses are left alone too.
  if (enableOnReadyToClaim.IsEmpty() || enableOnReadyToClaim.First()->GetObject()->IsActive() == isReady) return;
  for (const Ref<UiRect>& part : enableOnReadyToClaim) part->GetObject()->SetActive(isReady);
  for (const Ref<ScaleTweenSequence>& pulse : onClaimable) isReady ? pulse->Restart() : pulse->Stop();
}

bool ClaimableVisualizer::IsOn(const Ref<Image>& icon) { return icon && icon->GetObject()->IsActive(); }

void ClaimableVisualizer::Switch(const Ref<Image>& icon, bool isOn) {
  if (icon) icon->GetObject()->SetActive(isOn);
}

}  // namespace game
