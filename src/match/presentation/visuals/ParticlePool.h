#pragma once

#include "engine/graphics/Particles.h"
#include "foundation/core/ResourceReference.h"

namespace game {

// Effects of one kind, used again when they have ended. Content writes their template's path.
class ParticlePool {
  DESCRIBED(ParticlePool)

 public:
  ParticlePool() = default;
  explicit ParticlePool(const ParticleSystemResource& source) : source(source) {}
  void ReadJson(const Value& value, JsonReader& reader);

  bool IsSet() const { return source.IsSet(); }
  Ref<ParticleSystem> Get();  // for the caller to place and play
  Ref<ParticleSystem> Get(Vector3 position, Transform* parent = nullptr, float scale = 1);

 private:
  FIELD(source, ParticleSystemResource);
  std::vector<Ref<ParticleSystem>> pool;
};

}  // namespace game
