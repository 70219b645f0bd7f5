/*
 * Drives the toggle of a mode's card and the parts that show its lock. SetDisabled decides whether
 * the text for a closed mode is seen, and a separate call decides what it says.
 */
#include "menu/social/play/SelectGameModeVisualizer.h"

#include "engine/world/Object.h"
#include "ui/core/UIToggleGroup.h"
#include "ui/localization/LocalizationOrder.h"
#include "ui/localization/LocalizedText.h"

namespace game {

REGISTER(SelectGameModeVisualizer);

void SelectGameModeVisualizer::Init() { toggle->toggleGroup->Register(toggle.Get()); }

void SelectGameModeVisualizer::SetDisabled(bool isDisabled) {
  // A closed mode can't stay chosen. Opening it again doesn't choose it.
  if (isDisabled) SetSelected(false);
  toggle->SetInteractable(!isDisabled);
  for (const Ref<UiRect>& part : enableOnLocked) part->GetObject()->SetActive(isDisabled);
  for (const Ref<UiRect>& part : disableOnLocked) part->GetObject()->SetActive(!isDisabled);
  requiredTrophies->GetObject()->SetActive(isDisabled);
}

void SelectGameModeVisualizer::SetMinRequiredTrophies(int minTrophies) {
  // For 300 it reads "Unlock at", the trophy and a coloured 300; below 1 it stays blank.
  requiredTrophies->SetTextValue(minTrophies < 1 ? Text("")
                                                 : unlockAt.Value() + " <size=45><sprite name=trophy><color=#FEDF19>" +
                                                       LocalizationOrder::FixOrder(minTrophies) + "</color>");
}

void SelectGameModeVisualizer::SetComingSoon() { requiredTrophies->SetKey("Coming soon"); }

}  // namespace game
