/*
 * Finds a clip in the manager's container, fills in the values that the caller left to the clip,
 * and plays it on one of the scene's sources. Play by identity and PlayRandom differ only in the
 * lookup; both go through PlayWith to the overload that picks the source. Pause and Stop find
 * their sources by ClipId().
 */
#include "ui/sound/SoundPlayerModule.h"

#include "engine/base/Format.h"
#include "engine/graphics/Camera.h"
#include "ui/sound/SoundManager.h"

namespace game {

REGISTER(SoundPlayerModule);

void SoundPlayerModule::OnInitialize() {
  // Sources that are already listed win; the manager's children are searched only if there are
  // none.
  if (sources.IsEmpty()) sources = m_Manager->GetAllInChildren<SoundSource>();
}

Ref<SoundSource> SoundPlayerModule::Play(int identityId, float volume, float pitch, std::optional<bool> loop,
                                         std::optional<Vector3> position) {
  return PlayWith(m_Manager->clipContainer->GetClip(identityId), volume, pitch, loop, position);
}

Ref<SoundSource> SoundPlayerModule::PlayRandom(int groupId, float volume, float pitch, std::optional<bool> loop,
                                               std::optional<Vector3> position) {
  return PlayWith(m_Manager->clipContainer->GetRandomClip(groupId), volume, pitch, loop, position);
}

Ref<SoundSource> SoundPlayerModule::PlayWith(const SoundClip* clip, float volume, float pitch, std::optional<bool> loop,
                                             std::optional<Vector3> position) {
  if (!clip) return {};
  // kOwnVolume (-1) and kOwnPitch (-10) fall below these bounds and take the clip's values, while
  // a volume of 0 or a pitch of -1 is used as given.
  return Play(*clip, volume < -0.5f ? clip->volume : volume, pitch < -5 ? clip->GetPitch() : pitch,
              loop.value_or(clip->loop), position);
}

Ref<SoundSource> SoundPlayerModule::Play(const SoundClip& clip, float volume, float pitch, bool loop,
                                         std::optional<Vector3> position) {
  Ref<SoundSource> chosen;
  for (const Ref<SoundSource>& source : sources) {
    if (!source || !source->SupportsGroup(clip.groupId)) continue;
    bool isFree = !source->IsPlaying();
    // The first free source ends the search. If all suitable ones are busy, the first of them is
    // used although it is playing.
    if (isFree || !chosen) chosen = source;
    if (isFree) break;
  }
  if (!chosen) {
    Log::Info(Format("Can't find source that supports group : {0}", clip.groupId));
    return {};
  }
  // Without a position the sound is placed at the camera, and without a camera at a default
  // Vector3.
  if (Ref<Camera> camera = Camera::MainOrAny(); camera && !position) position = camera->GetTransform()->Position();
  chosen->Play(clip, volume, pitch, loop, position.value_or(Vector3()));
  return chosen;
}

template <class Call>
void SoundPlayerModule::ForInstances(int identityId, bool all, Call call) {
  for (const Ref<SoundSource>& source : sources) {
    // Unless all is set, only the first matching source in the list is touched, even when several
    // hold the same sound.
    if (!source || source->ClipId() != identityId) continue;
    call(*source);
    if (!all) return;
  }
}

void SoundPlayerModule::Pause(int identityId, bool allInstances) {
  ForInstances(identityId, allInstances, [](SoundSource& source) { source.Pause(); });
}

void SoundPlayerModule::Stop(int identityId, bool allInstances) {
  ForInstances(identityId, allInstances, [](SoundSource& source) { source.Stop(); });
}

}  // namespace game
