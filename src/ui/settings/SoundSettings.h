#pragma once

#include "foundation/core/ModuleBase.h"

namespace engine {
class AudioMixer;
}

namespace game::GameTools {

class GameSettings;

struct AudioMixerSettings {
  DESCRIBED(AudioMixerSettings)
  FIELD(mixer, Ref<AudioMixer>);
  FIELD(MasterVolume, Text);
  FIELD(exposedParameters, List<Text>);  // only these are touched

  void TrySetFloat(const Text& name, float value) const;
  void TryClearFloat(const Text& name) const;
};

// Volumes in decibels. What is saved stands in the preferences under the volume's own name.
class SoundSettings : public ModuleBase<GameSettings> {
  DESCRIBED(SoundSettings, ModuleBase<GameSettings>)

 public:
  static SoundSettings& Inst();

  void SetMasterVolume(float volume);
  void SetFloat(const Text& exposedParam, float value, bool save);
  void ClearFloat(const Text& exposedParam, bool save);              // back to the mixer's own
  float LoadFromDisk(const Text& exposedParam, float defaultValue);  // applies it, too

 protected:
  void OnInitialize() override;  // a scene may come without the menu

 private:
  FIELD(mixerSettings, List<AudioMixerSettings>);
};

}  // namespace game::GameTools
