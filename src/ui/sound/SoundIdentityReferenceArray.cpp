/*
 * Plays one, a random one or all sounds of a list by handing the call on to
 * SoundIdentityReference. Calls that play a single sound return its source, or an empty reference
 * when there is nothing to pick or the sound can't play. Pause and Stop go to all entries, since
 * which one was picked isn't remembered.
 */
#include "ui/sound/SoundIdentityReferenceArray.h"

#include "engine/base/Format.h"
#include "engine/world/Random.h"
#include "ui/sound/SoundSource.h"

namespace game {

REGISTER(SoundIdentityReferenceArray);

void SoundIdentityReferenceArray::ReadJson(const Value& value, JsonReader& reader) {
  // The JSON value is the list itself, not an object with a "sounds" member.
  reader.ReadValue(TypeOf<List<SoundIdentityReference>>(), &sounds, value);
}

const SoundIdentityReference* SoundIdentityReferenceArray::Any() const {
  return sounds.IsEmpty() ? nullptr : &sounds[Random::Int(0, sounds.Count())];
}

Ref<SoundSource> SoundIdentityReferenceArray::Play(int idx, float volume, float pitch, std::optional<bool> loop,
                                                   std::optional<Vector3> position) const {
  // Unlike an empty list in PlayRandom, a wrong index is logged as an error.
  if (idx < 0 || idx >= sounds.Count()) {
    Log::Error(Format("Invalid sound index {0}", idx));
    return {};
  }
  return sounds[idx].Play(volume, pitch, loop, position);
}

Ref<SoundSource> SoundIdentityReferenceArray::PlayRandom(std::optional<Vector3> worldPosition) const {
  return PlayRandom(SoundIdentityReference::kOwnVolume, SoundIdentityReference::kOwnPitch, {}, worldPosition);
}

Ref<SoundSource> SoundIdentityReferenceArray::PlayRandom(float volume, float pitch, std::optional<bool> loop,
                                                         std::optional<Vector3> position) const {
  const SoundIdentityReference* sound = Any();
  return sound ? sound->Play(volume, pitch, loop, position) : nullptr;
}

void SoundIdentityReferenceArray::PlayAll() const {
  for (const SoundIdentityReference& sound : sounds) sound.Play();
}

void SoundIdentityReferenceArray::Pause() const {
  for (const SoundIdentityReference& sound : sounds) sound.Pause();
}

void SoundIdentityReferenceArray::Stop() const {
  for (const SoundIdentityReference& sound : sounds) sound.Stop();
}

}  // namespace game
