/*
 * Hands out effects that aren't playing and clones the template when there is none, so a pool
 * grows to the number played at once.
 */
#include "match/presentation/visuals/ParticlePool.h"

#include "engine/base/Json.h"
#include "engine/world/Object.h"

namespace game {

REGISTER(ParticlePool);

void ParticlePool::ReadJson(const Value& value, JsonReader& reader) {
  if (!value.AsText()) reader.Fail("the path of an effect", value);
  source.resourcePath = *value.AsText();
}

Ref<ParticleSystem> ParticlePool::Get() {
  // Effects may have been destroyed along with their parent.
  std::erase_if(pool, [](const auto& effect) { return !effect; });
  // An effect counts as free until it plays, so play it before the next Get().
  for (const auto& effect : pool)
    if (!effect->IsPlaying()) return effect;
  Ref<ParticleSystem> original = source.Value();
  Ref<ParticleSystem> effect = Clone(original);
  effect->GetObject()->SetName(original->Name());
  pool.push_back(effect);
  return effect;
}

Ref<ParticleSystem> ParticlePool::Get(Vector3 position, Transform* parent, float scale) {
  Ref<ParticleSystem> effect = Get();
  Transform* place = effect->GetTransform();
  place->SetParent(nullptr);
  // Based on the template, so scales don't add up: 2, then 3 gives 3, not 6.
  place->SetLocalScale(source.Value()->GetTransform()->LocalScale() * scale);
  place->SetParent(parent);
  place->SetPosition(position);
  return effect;
}

}  // namespace game
