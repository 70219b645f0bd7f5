/*
 * Ties a 0-to-1 slider to one stored decibel volume: the saved level places the slider at scene
 * start, and each change is written back as decibels and picks the icon.
 */
#include "menu/shell/settings/SoundSliderUI.h"

#include "engine/canvas/Image.h"
#include "engine/canvas/Slider.h"
#include "foundation/math/Convert.h"
#include "ui/settings/SoundSettings.h"

namespace game {

REGISTER(SoundSliderUI);

void SoundSliderUI::OnSceneStart() {
  slider = GetInChildren<Slider>();
  slider->SetMin(0);
  slider->SetMax(1);
  slider->OnChanged.Add(this, &SoundSliderUI::OnValueChanged);
  slider->SetValue(
      SharedUtility::Convert::DecibelToPercentage(GameTools::SoundSettings::Inst().LoadFromDisk(exposedParam, 0)));
  // Called directly so that volume and icon are set even if SetValue raised no change.
  OnValueChanged(slider->Value());
}

void SoundSliderUI::OnSceneDestroy() {
  if (slider) slider->OnChanged.Remove(this, &SoundSliderUI::OnValueChanged);
}

void SoundSliderUI::OnValueChanged(float value) {
  constexpr float kLeast = 1e-8f, kAudible = 1e-4f;
  // Zero has no finite decibel value, so silence is passed on as 1e-8.
  value = std::max(value, kLeast);
  GameTools::SoundSettings::Inst().SetFloat(exposedParam, SharedUtility::Convert::PercentageToDecibel(value), true);
  icon->sprite = value < kAudible ? disabledIcon : enabledIcon;
}

}  // namespace game
