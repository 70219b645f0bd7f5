#pragma once

#include <optional>

#include "engine/base/Described.h"
#include "engine/base/Vector3.h"
#include "foundation/core/Engine.h"

namespace game {

class SoundSource;

// Content writes just the group's name.
struct SoundGroupReference {
  DESCRIBED(SoundGroupReference)
  FIELD(groupId, int) = 0;

  void ReadJson(const Value& value, JsonReader& reader);
};

// One sound of the catalogue, for code and content to play. Content writes just its name, or an object when there is
// more to say: { "sound": "Coins", "delay": 0.5 }. With a group's name instead it is any sound of that group, each time
// anew. Nothing is heard where the scene has no SoundManager.
struct SoundIdentityReference : SoundGroupReference {
  DESCRIBED(SoundIdentityReference, SoundGroupReference)
  FIELD(identityId, int) = 0;

  static constexpr int kAnyOfGroup = -99;
  static constexpr float kOwnVolume = -1;  // the clip's
  static constexpr float kOwnPitch = -10;

  virtual ~SoundIdentityReference() = default;
  virtual void Play() const;  // at the main camera
  virtual void Play(Vector3 worldPosition) const;
  virtual Ref<SoundSource> Play(float volume, float pitch, std::optional<bool> loop = {},
                                std::optional<Vector3> position = {}) const;  // where it plays, if it does
  virtual void PlayWithMultipledVolume(float multiplier, float pitch = kOwnPitch, std::optional<bool> loop = {},
                                       std::optional<Vector3> position = {}) const;
  virtual void Pause() const;
  virtual void Stop() const;

  void ReadJson(const Value& value, JsonReader& reader);

 protected:
  virtual const ClassInfo& Info() const { return ClassOf<SoundIdentityReference>(); }
};

}  // namespace game
