/*
 * Finds a sprite by name whatever its case, first among the listed ones, then among those built
 * earlier, and at last builds it from the recipe and keeps it.
 */
#include "ui/widgets/SimpleSpriteContainer.h"

#include "engine/base/Log.h"
#include "engine/world/ContentBuilder.h"

namespace game {

REGISTER(SimpleSpriteContainer);

Ref<Sprite> SimpleSpriteContainer::GetSprite(const Text& id) const {
  if (id.IsEmpty()) return {};
  Text name = id.ToUpper();
  for (const auto* known : {&sprites, &std::as_const(m_Plates)})
    for (const Ref<Sprite>& sprite : *known)
      if (sprite && sprite->Name().ToUpper() == name) return sprite;
  std::string_view letters = name;
  if (plate.IsNull() || letters.size() != 2 ||
      !std::ranges::all_of(letters, [](char c) { return c >= 'A' && c <= 'Z'; })) {
    Log::Error("Sprite is not found:" + id);
    return {};
  }
  // For "fr" the name is "FR", so {0} becomes F and {1} becomes R.
  Value recipe = ParseJson(ToJson(plate).Replace("{0}", letters.substr(0, 1)).Replace("{1}", letters.substr(1)));
  return m_Plates.Add(static_cast<Sprite*>(ContentBuilder(Name() + "/" + name).BuildAsset(ClassOf<Sprite>(), recipe)));
}

}  // namespace game
