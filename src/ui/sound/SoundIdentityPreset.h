#pragma once

#include "engine/world/Asset.h"
#include "foundation/core/Engine.h"

namespace game {

struct SoundIdentity {
  DESCRIBED(SoundIdentity)
  FIELD(m_group, int) = 0;
  FIELD(m_name, Text);
  FIELD(m_id, int) = 0;  // also what peers know it by: never given to another sound
};

// The names of all sounds and of their groups, by which content refers to them.
class SoundIdentityPreset : public Asset {
  DESCRIBED(SoundIdentityPreset, Asset)

 public:
  struct IdReference {
    DESCRIBED(IdReference)
    FIELD(name, Text);
    FIELD(id, int) = 0;
  };
  FIELD(editorGroups, List<IdReference>);
  FIELD(identities, List<SoundIdentity>);

  static Ref<SoundIdentityPreset> Inst();
  const SoundIdentity* GetIdentity(int identityId) const;  // null when there is none
  const SoundIdentity* GetIdentity(const Text& name) const;
  std::optional<int> GetGroup(const Text& name) const;
};

}  // namespace game
