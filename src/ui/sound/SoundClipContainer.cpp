/*
 * Looks up clips by identity or picks one at random from a group. A container searches its own
 * clips first and then its fallbacks in order, each with its own fallbacks, so the nearer clips
 * take precedence. The fallbacks must not form a circle, since the recursion doesn't track where
 * it has been.
 */
#include "ui/sound/SoundClipContainer.h"

#include "engine/audio/AudioClip.h"
#include "engine/base/Format.h"
#include "engine/world/Random.h"

namespace game {

REGISTER(SoundClip);
REGISTER(SoundClipContainer);

float SoundClip::GetPitch() const { return randomizePitch ? Random::Float(minPitch, maxPitch) : pitch; }

const SoundClip* SoundClipContainer::GetClip(int identityId) const { return Find(identityId, true); }

const SoundClip* SoundClipContainer::Find(int identityId, bool tells) const {
  for (const SoundClip& clip : soundClips)
    if (clip.identityId == identityId) return &clip;
  for (const Ref<SoundClipContainer>& fallback : fallbacks)
    if (const SoundClip* clip = fallback->Find(identityId, tells)) return clip;
  if (tells) Log::Info(Format("Item is not defined [{0}]", identityId));
  return nullptr;
}

const SoundClip* SoundClipContainer::GetRandomClip(int groupId) const {
  std::vector<const SoundClip*> group;
  for (const SoundClip& clip : soundClips)
    if (clip.groupId == groupId) group.push_back(&clip);
  // The fallbacks aren't mixed in: a single own clip of the group keeps theirs from being picked.
  if (!group.empty()) return group[size_t(Random::Int(0, int(group.size())))];
  for (const Ref<SoundClipContainer>& fallback : fallbacks)
    if (const SoundClip* clip = fallback->GetRandomClip(groupId)) return clip;
  return nullptr;
}

}  // namespace game
