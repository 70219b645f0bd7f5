/*
 * Finds sprites by id and ids by sprite. A lookup goes through the container's own list, then what
 * it has made, then its series, and only then through the fallbacks, each of which does the same
 * in turn. The public calls differ in how they treat a miss: one logs it, the others report it
 * quietly.
 */
#include "ui/widgets/SpriteContainer.h"

#include "engine/base/Log.h"
#include "engine/world/ContentBuilder.h"
#include "engine/world/Resources.h"

namespace game {

REGISTER(SpriteContainer);
REGISTER(SpriteContainer::SpriteIdPair);
REGISTER(SpriteContainer::Series);

Ref<Sprite> SpriteContainer::GetSprite(const Text& id) const {
  if (id.IsEmpty()) return {};
  Ref<Sprite> sprite = FallbackGetSprite(id);
  if (!sprite) Log::Error("Sprite is not found " + id);
  return sprite;
}

Ref<Sprite> SpriteContainer::FallbackGetSprite(const Text& id) const {
  // The first pair with the id decides, even if its sprite is empty.
  for (const auto* pairs : {&spriteList, &std::as_const(m_Made)})
    if (auto* own = pairs->Find([&](const SpriteIdPair& pair) { return pair.id == id; })) return own->sprite;
  // Kept under its id, so that the next request gets the same sprite and GetSpriteId can find it.
  if (Ref<Sprite> sprite = FromSeries(id)) return m_Made.Add({.id = id, .sprite = sprite}).sprite;
  for (const Ref<SpriteContainer>& fallback : fallbacks)
    if (Ref<Sprite> sprite = fallback->FallbackGetSprite(id)) return sprite;
  return {};
}

bool SpriteContainer::TryGetSprite(const Text& id, Ref<Sprite>& sprite) const {
  sprite = id.IsEmpty() ? Ref<Sprite>() : FallbackGetSprite(id);
  return bool(sprite);
}

Text SpriteContainer::GetSpriteId(const Ref<Sprite>& sprite, const Text& defaultValue) const {
  for (const auto* pairs : {&spriteList, &std::as_const(m_Made)})
    if (auto* own = pairs->Find([&](const SpriteIdPair& pair) { return pair.sprite == sprite; })) return own->id;
  // A fallback that answers with the default counts as a miss, and the search goes on.
  for (const Ref<SpriteContainer>& fallback : fallbacks)
    if (Text id = fallback->GetSpriteId(sprite, defaultValue); id != defaultValue) return id;
  return defaultValue;
}

Ref<Sprite> SpriteContainer::FromSeries(const Text& id) const {
  for (const Series& each : series) {
    if (!id.StartsWith(each.prefix)) continue;
    // With prefix "hero_" and files "Heroes/", the id "hero_a" gives the name "a" and the path
    // "Heroes/a".
    Text name = id.View().substr(each.prefix.View().size()), path = each.files + name;
    // Without such a file a later series with a fitting prefix still gets its chance.
    if (!Resources::PathsBelow(path).Contains(path)) continue;
    if (each.sprite.IsNull()) return Resources::Load<Sprite>(path);
    Value recipe = ParseJson(ToJson(each.sprite).Replace("{name}", name));
    return static_cast<Sprite*>(ContentBuilder(Name() + "/" + id).BuildAsset(ClassOf<Sprite>(), recipe));
  }
  return {};
}

}  // namespace game
