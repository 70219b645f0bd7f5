/*
 * Plays a sound at a place given only its number, by putting that number into a temporary
 * reference.
 */
#include "match/presentation/sound/NetworkedSFX.h"

#include "engine/world/Scenes.h"
#include "ui/sound/SoundIdentityReference.h"

namespace game {

REGISTER(NetworkedSFX);

Ref<NetworkedSFX> NetworkedSFX::Inst() { return Scenes::Find<NetworkedSFX>(); }

void NetworkedSFX::Play(int identityId, Vector3 position) {
  SoundIdentityReference sound;
  sound.identityId = identityId;
  sound.Play(position);
}

}  // namespace game
