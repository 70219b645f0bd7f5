#pragma once

#include "foundation/core/ModuleBase.h"
#include "ui/sound/SoundSource.h"

namespace game {

class SoundManager;

// Plays the sounds of the catalogue on a fixed set of sources: one that is free, else the first that serves the group
// stops what it plays. Every operation returns the source that plays, or none.
class SoundPlayerModule : public ModuleBase<SoundManager> {
  DESCRIBED(SoundPlayerModule, ModuleBase<SoundManager>)

 public:
  FIELD(sources, List<Ref<SoundSource>>);  // all below the manager, if content lists none

  // What is left out, and a volume or pitch below zero as references pass them, is the clip's own. Without a position
  // it plays at the main camera.
  Ref<SoundSource> Play(int identityId, float volume = SoundIdentityReference::kOwnVolume,
                        float pitch = SoundIdentityReference::kOwnPitch, std::optional<bool> loop = {},
                        std::optional<Vector3> position = {});
  Ref<SoundSource> PlayRandom(int groupId, float volume = SoundIdentityReference::kOwnVolume,
                              float pitch = SoundIdentityReference::kOwnPitch, std::optional<bool> loop = {},
                              std::optional<Vector3> position = {});
  Ref<SoundSource> Play(const SoundClip& clip, float volume, float pitch, bool loop,
                        std::optional<Vector3> position = {});

  void Pause(int identityId, bool allInstances = true);
  void Stop(int identityId, bool allInstances = true);

 private:
  void OnInitialize() override;
  Ref<SoundSource> PlayWith(const SoundClip* clip, float volume, float pitch, std::optional<bool> loop,
                            std::optional<Vector3> position);
  template <class Call>
  void ForInstances(int identityId, bool all, Call call);
};

}  // namespace game
