/*
 * Puts a clip onto an engine audio source, after moving this object to where the sound shall come
 * from. Both overloads that take a clip end in PlayHere, which sets up the source and starts it.
 * The calls without a clip go straight to the source and act on whatever it holds.
 */
#include "ui/sound/SoundSource.h"

#include "engine/audio/AudioClip.h"
#include "engine/audio/AudioMixer.h"
#include "engine/audio/AudioSource.h"
#include "engine/base/Format.h"
#include "engine/world/Transform.h"
#include "ui/sound/SoundClipContainer.h"

namespace game {

REGISTER(SoundSource);

void SoundSource::OnCreate() { defaultLocalPosition = GetTransform()->LocalPosition(); }

Ref<AudioSource> SoundSource::Source() const { return m_Source ? m_Source : Get<AudioSource>(); }

void SoundSource::Play(const SoundClip& clip, float volume, float pitch, bool loop, Vector3 worldPosition) {
  if (!clip.clip) Log::Error(Format("Audioclip is not set :{0}", clip.identityId));
  GetTransform()->SetPosition(worldPosition);
  PlayHere(clip, volume, pitch, loop);
}

void SoundSource::Play(const SoundClip& clip, std::optional<Vector3> position) {
  // The last sound may have left the object elsewhere, so without a position it goes back to the
  // place noted in OnCreate.
  if (position)
    GetTransform()->SetPosition(*position);
  else
    GetTransform()->SetLocalPosition(defaultLocalPosition);
  PlayHere(clip, clip.volume, clip.GetPitch(), clip.loop);
}

void SoundSource::PlayHere(const SoundClip& clip, float volume, float pitch, bool loop) {
  AudioSource& source = *Source();
  // Another id stops the source and swaps its clip. The same id keeps the clip, and only volume,
  // pitch and loop are set anew before it plays.
  if (m_ClipId != clip.identityId) {
    m_ClipId = clip.identityId;
    source.Stop();
    source.SetClip(clip.clip);
  }
  source.SetVolume(volume);
  source.SetPitch(pitch);
  source.SetLoop(loop);
  source.Play();
  if (clip.hushesMusic && source.mixer) source.mixer->StepBack("Music Volume", -4, 1);
}

void SoundSource::Play() { Source()->Play(); }
void SoundSource::Pause() { Source()->Pause(); }
void SoundSource::Stop() { Source()->Stop(); }
bool SoundSource::IsPlaying() const { return Source()->IsPlaying(); }

bool SoundSource::SupportsGroup(int groupId) const {
  return supportedGroups.Find([&](const SoundGroupReference& group) { return group.groupId == groupId; });
}

}  // namespace game
