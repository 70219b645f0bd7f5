#pragma once

#include "engine/world/Component.h"
#include "ui/sound/SoundIdentityReference.h"

namespace engine {
class AudioSource;
}

namespace game {

struct SoundClip;

// One of the few sources that all sounds of a scene share. It serves some groups of them.
class SoundSource : public Component {
  DESCRIBED(SoundSource, Component)

 public:
  void Play(const SoundClip& clip, float volume, float pitch, bool loop, Vector3 worldPosition);
  void Play(const SoundClip& clip, std::optional<Vector3> position = {});  // as the clip says; else at its own place
  CALLABLE(Play) void Play();
  CALLABLE(Pause) void Pause();
  CALLABLE(Stop) void Stop();
  bool IsPlaying() const;

  Ref<AudioSource> Source() const;
  int ClipId() const { return m_ClipId; }  // the sound that it played last; 0 before the first
  bool SupportsGroup(int groupId) const;

  void OnCreate() override;

 private:
  void PlayHere(const SoundClip& clip, float volume, float pitch, bool loop);

  FIELD(m_Source, Ref<AudioSource>);  // its own object's, unless content names one
  FIELD(supportedGroups, List<SoundGroupReference>);
  int m_ClipId = 0;
  Vector3 defaultLocalPosition;
};

}  // namespace game
