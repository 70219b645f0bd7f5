#pragma once

#include "ui/sound/SoundIdentityReference.h"

namespace game {

// Sounds to pick from. Content writes a list of names: ["Punch1", "Punch2"].
struct SoundIdentityReferenceArray {
  DESCRIBED(SoundIdentityReferenceArray)
  FIELD(sounds, List<SoundIdentityReference>);

  const SoundIdentityReference* Any() const;  // null when there is none
  // Each returns the source that plays, or none.
  Ref<SoundSource> Play(int idx, float volume = SoundIdentityReference::kOwnVolume,
                        float pitch = SoundIdentityReference::kOwnPitch, std::optional<bool> loop = {},
                        std::optional<Vector3> position = {}) const;
  Ref<SoundSource> PlayRandom(std::optional<Vector3> worldPosition = {}) const;
  Ref<SoundSource> PlayRandom(float volume, float pitch, std::optional<bool> loop = {},
                              std::optional<Vector3> position = {}) const;

  void PlayAll() const;
  void Pause() const;
  void Stop() const;

  void ReadJson(const Value& value, JsonReader& reader);
};

}  // namespace game
