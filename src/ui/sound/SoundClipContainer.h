#pragma once

#include "engine/world/Asset.h"
#include "ui/sound/SoundIdentityReference.h"

namespace engine {
class AudioClip;
}

namespace game {

// How a sound of the catalogue is played: { "sound": "Coins", "clip": "Sounds/Menu/Coins" }.
struct SoundClip : SoundIdentityReference {
  DESCRIBED(SoundClip, SoundIdentityReference)
  FIELD(clip, Ref<AudioClip>);
  FIELD(loop, bool) = false;
  FIELD(randomizePitch, bool) = false;
  FIELD(minPitch, float) = 0.9f;
  FIELD(maxPitch, float) = 1.1f;
  FIELD(pitch, float) = 1;
  FIELD(volume, float) = 1;
  FIELD(hushesMusic, bool) = false;  // for a second

  float GetPitch() const;  // any between the two, if it is random

 protected:
  const ClassInfo& Info() const override { return ClassOf<SoundClip>(); }
};

// The sounds that a scene can play. What it lacks it looks for in the fallbacks and in theirs.
class SoundClipContainer : public Asset {
  DESCRIBED(SoundClipContainer, Asset)

 public:
  FIELD(soundClips, List<SoundClip>);
  FIELD(fallbacks, List<Ref<SoundClipContainer>>);

  // Null when there is none.
  const SoundClip* GetClip(int identityId) const;
  const SoundClip* GetRandomClip(int groupId) const;
  bool Contains(int identityId) const { return Find(identityId, false) != nullptr; }

 private:
  const SoundClip* Find(int identityId, bool tells) const;
};

}  // namespace game
