/*
 * Translates names of sounds and groups into their numbers by searching the lists of the
 * "Sounds/Names" asset, and leaves a miss to the caller.
 */
#include "ui/sound/SoundIdentityPreset.h"

#include "engine/world/Resources.h"

namespace game {

REGISTER(SoundIdentity);
REGISTER(SoundIdentityPreset);
using IdReference = SoundIdentityPreset::IdReference;
REGISTER(IdReference);

Ref<SoundIdentityPreset> SoundIdentityPreset::Inst() { return Resources::Load<SoundIdentityPreset>("Sounds/Names"); }

const SoundIdentity* SoundIdentityPreset::GetIdentity(int identityId) const {
  return identities.Find([&](const SoundIdentity& identity) { return identity.m_id == identityId; });
}

const SoundIdentity* SoundIdentityPreset::GetIdentity(const Text& name) const {
  return identities.Find([&](const SoundIdentity& identity) { return identity.m_name == name; });
}

std::optional<int> SoundIdentityPreset::GetGroup(const Text& name) const {
  const IdReference* group = editorGroups.Find([&](const IdReference& entry) { return entry.name == name; });
  // An empty optional marks the miss, since any int, 0 included, could be a group's id.
  return group ? std::optional(group->id) : std::nullopt;
}

}  // namespace game
