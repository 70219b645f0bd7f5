/*
 * Small helpers shared by moving arena parts: who owns the motion, whether a place is empty, a
 * sound for everybody, and a conversion from the parent's space. They keep no state of their own.
 */
#include "match/rules/arena/Mechanism.h"

#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "match/net/NetworkedSFX.h"
#include "net/NetworkClient.h"
#include "ui/sound/SoundIdentityReference.h"

namespace game::Mechanism {

bool IsShownOnly() { return net::NetworkClient::IsActive() && !net::NetworkServer::IsActive(); }

bool IsPlaceFree(const Bounds& place) {
  constexpr float kGrazing = 0.05f;  // what stands beside it is no hindrance
  // Each half extent shrinks by 0.05, so 0.5 becomes 0.45; the maximum with zero keeps thin boxes
  // from turning inside out.
  const Bounds inner{place.center, Max(place.extents - Vector3(kGrazing), Vector3())};
  Collider* near[160];
  // The sphere encloses the whole box and only gathers candidates; the bounds test below decides.
  int count =
      engine::Physics::OverlapSphere(place.center, Length(place.extents), {"Hero", "Ignore Hero", "Dynamic"}, near);
  return std::none_of(near, near + count, [&](Collider* collider) { return collider->Bounds().Overlaps(inner); });
}

void PlayForAll(const SoundIdentityReference& sound, Vector3 position) {
  if (sound.identityId == 0 || !net::NetworkServer::IsActive()) return;
  if (Ref<NetworkedSFX> everywhere = NetworkedSFX::Inst()) everywhere->Play(sound.identityId, position);
}

Vector3 FromParent(const Component& component, Vector3 local) {
  const Transform* parent = component.GetTransform()->Parent();
  return parent ? parent->ToWorld(local) : local;
}

}  // namespace game::Mechanism
