/*
 * Lets the host play a sound on the clients by its id, with or without a place. Places are packed
 * into three bytes and unpacked with the same box, so worldBoundsMin and worldBoundsMax must agree
 * on both sides.
 */
#include "match/net/NetworkedSFX.h"

#include "engine/base/Log.h"
#include "engine/world/Scenes.h"
#include "ui/sound/SoundManager.h"

namespace game {

REGISTER(NetworkedSFX);

namespace {

bool IsSound(int identityId) {
  if (identityId == 0) Log::Error("Sound identityId is null");
  return identityId != 0;
}

uint8_t Pack(float value, float min, float max) {
  // Places outside the box end up on its edge. From -350 to 350, an x of 0 gives 127.5, rounded to
  // 128, and comes back as about 1.4; one step is about 2.7.
  return uint8_t(RoundEven(Clamp01((value - min) / (max - min)) * 255));
}

}  // namespace

Ref<NetworkedSFX> NetworkedSFX::Inst() {
  // Searches again once the kept one has gone.
  if (!*m_Instance) *m_Instance = Scenes::Find<NetworkedSFX>();
  return *m_Instance;
}

void NetworkedSFX::Play(int identityId) {
  if (net::HostOnly() && IsSound(identityId)) RpcPlay(identityId);
}

void NetworkedSFX::Play(int identityId, Vector3 position) {
  if (!net::HostOnly() || !IsSound(identityId)) return;
  const Vector3 &min = worldBoundsMin, &max = worldBoundsMax;
  RpcPlayAtPosition(identityId, Pack(position.x, min.x, max.x), Pack(position.y, min.y, max.y),
                    Pack(position.z, min.z, max.z));
}

void NetworkedSFX::Receive(int identityId) {
  if (SoundPlayerModule* player = SoundManager::PlayerOfScene()) player->Play(identityId);
}

void NetworkedSFX::ReceiveAtPosition(int identityId, uint8_t posX, uint8_t posY, uint8_t posZ) {
  Vector3 place = worldBoundsMin + Vector3(posX, posY, posZ) / 255 * (worldBoundsMax - worldBoundsMin);
  if (SoundPlayerModule* player = SoundManager::PlayerOfScene())
    player->Play(identityId, SoundIdentityReference::kOwnVolume, SoundIdentityReference::kOwnPitch, {}, place);
}

}  // namespace game
