#pragma once

#include "foundation/core/MonoSingleton.h"
#include "net/Forward.h"

namespace game {

// Takes from a headless server's shared objects, as they spawn, what only players see and hear.
class RuntimeServerOptimizer : public MonoDontDestroySingleton<RuntimeServerOptimizer> {
  DESCRIBED(RuntimeServerOptimizer, MonoDontDestroySingleton<RuntimeServerOptimizer>)

 public:
  void OptimizeGameObject(Object* object) const;  // with what is active below it

  void OnCreate() override;

 protected:
  void OnAwake() override;

 private:
  void OnSpawned(net::NetworkIdentity* identity);
  void DisableCluster();

  // Where it works at all.
  FIELD(activeInNormalMode, bool) = false;  // with graphics
  FIELD(activeInHeadlessMode, bool) = true;
  FIELD(destroyParticleSystems, bool) = true;
  FIELD(destroyRenderers, bool) = true;
  FIELD(destroyAudioSources, bool) = true;
};

}  // namespace game
