/*
 * Removes particle systems, renderers and audio sources from networked objects. OnCreate keeps or
 * destroys the component according to the mode the process runs in; OnAwake then sends both
 * present and future identities through OptimizeGameObject.
 */
#include "match/session/RuntimeServerOptimizer.h"

#include "engine/audio/AudioSource.h"
#include "engine/base/Environment.h"
#include "engine/graphics/Particles.h"
#include "foundation/core/Tools.h"
#include "match/net/IClusterLink.h"
#include "net/NetworkIdentity.h"
#include "net/NetworkServer.h"

namespace game {

REGISTER(RuntimeServerOptimizer);

void RuntimeServerOptimizer::OnCreate() {
  // Just the flag of the present mode counts. By default a process with graphics destroys the
  // component here and skips the base's OnCreate.
  if (net::NetworkServer::IsHeadless() ? activeInHeadlessMode : activeInNormalMode) return MonoSingleton::OnCreate();
  m_IsBeingDestroyed = true;
  DestroyNow(Ref<Component>(this));
}

void RuntimeServerOptimizer::OnAwake() {
  if (Tools::EqualsIgnoreCase(Environment("CLUSTER_DISABLED"), "true"))
    Guard("switching the cluster off", [this] { DisableCluster(); });
  net::NetworkIdentity::OnSpawned->Add(this, &RuntimeServerOptimizer::OnSpawned);
  // Objects that spawned before the subscription are caught up with here; an entry may be null.
  for (auto& [id, identity] : *net::NetworkIdentity::Spawned)
    if (identity) OnSpawned(identity.Get());
}

void RuntimeServerOptimizer::DisableCluster() {
  for (Component* component : GetObject()->Components())
    if (As<IClusterLink>(*component)) component->SetEnabled(false);
}

void RuntimeServerOptimizer::OnSpawned(net::NetworkIdentity* identity) { OptimizeGameObject(identity->GetObject()); }

void RuntimeServerOptimizer::OptimizeGameObject(Object* object) const {
  for (const Ref<Component>& part : object->GetAllInChildren<Component>(ActiveOnly)) {
    bool isParticles = As<ParticleSystem>(*part);
    // Particles obey their own flag alone, even if they also count as renderers.
    if ((destroyParticleSystems && isParticles) || (destroyRenderers && !isParticles && As<Renderer>(*part)) ||
        (destroyAudioSources && As<AudioSource>(*part)))
      Destroy(part);
  }
}

}  // namespace game
