/*
 * Sends named volumes to the audio mixers and can keep them in the preferences. A value goes to
 * each mixer that lists its name among the exposed parameters, and the others ignore it. On
 * initialization the saved values are read back and applied.
 */
#include "ui/settings/SoundSettings.h"

#include "engine/audio/AudioMixer.h"
#include "engine/storage/Preferences.h"
#include "ui/settings/GameSettings.h"

namespace game::GameTools {

REGISTER(AudioMixerSettings);
REGISTER(SoundSettings);

void AudioMixerSettings::TrySetFloat(const Text& name, float value) const {
  if (exposedParameters.Contains(name)) mixer->SetFloat(name, value);
}

void AudioMixerSettings::TryClearFloat(const Text& name) const {
  if (exposedParameters.Contains(name)) mixer->ClearFloat(name);
}

SoundSettings& SoundSettings::Inst() { return GameSettings::Inst()->Sound(); }

void SoundSettings::OnInitialize() {
  // Names without a saved value are skipped, so the mixer's own value stays and the default of 0
  // isn't used.
  for (const AudioMixerSettings& mixer : mixerSettings)
    for (const Text& name : mixer.exposedParameters)
      if (Preferences::Has(name)) LoadFromDisk(name, 0);
}

void SoundSettings::SetMasterVolume(float volume) {
  // Each mixer has its own name for the master volume. The value isn't saved.
  for (const AudioMixerSettings& mixer : mixerSettings) mixer.TrySetFloat(mixer.MasterVolume, volume);
}

void SoundSettings::SetFloat(const Text& exposedParam, float value, bool save) {
  for (const AudioMixerSettings& mixer : mixerSettings) mixer.TrySetFloat(exposedParam, value);
  if (save) Preferences::SetFloat(exposedParam, value);
}

void SoundSettings::ClearFloat(const Text& exposedParam, bool save) {
  for (const AudioMixerSettings& mixer : mixerSettings) mixer.TryClearFloat(exposedParam);
  if (save) Preferences::Delete(exposedParam);
}

float SoundSettings::LoadFromDisk(const Text& exposedParam, float defaultValue) {
  float value = Preferences::GetFloat(exposedParam, defaultValue);
  // Not saved, or a mere default would be written as if it had been chosen.
  SetFloat(exposedParam, value, false);
  return value;
}

}  // namespace game::GameTools
