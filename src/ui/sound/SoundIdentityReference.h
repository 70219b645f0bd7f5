#pragma once

#include <optional>

#include "engine/base/Described.h"
#include "engine/base/Vector3.h"
#include "foundation/core/Engine.h"

namespace game {

struct SoundGroupReference {
  DESCRIBED(SoundGroupReference)
  FIELD(groupId, int) = 0;
};

// One sound of the catalogue, for code and content to play.
struct SoundIdentityReference : SoundGroupReference {
  DESCRIBED(SoundIdentityReference, SoundGroupReference)
  FIELD(identityId, int) = 0;

  static constexpr float kOwnVolume = -1;  // the clip's
  static constexpr float kOwnPitch = -10;

  virtual ~SoundIdentityReference() = default;
  virtual void Play() const;  // at the main camera
  virtual void Play(Vector3 worldPosition) const;
  virtual void Play(float volume, float pitch, std::optional<bool> loop = {}, std::optional<Vector3> position = {}) const;
  virtual void PlayWithMultipledVolume(float multiplier, float pitch = kOwnPitch, std::optional<bool> loop = {},
                                       std::optional<Vector3> position = {}) const;
  virtual void Pause() const;
  virtual void Stop() const;
};

}  // namespace game
