#pragma once

#include "engine/world/Component.h"
#include "foundation/core/Engine.h"

namespace engine {
class Image;
class Sprite;
}  // namespace engine

namespace game {

class LanguagePreset;

struct LanguageSpritePair {
  DESCRIBED(LanguageSpritePair)
  FIELD(languageKey, Text);  // ISO code
  FIELD(sprite, Ref<Sprite>);
};

// A picture that differs by language. Like labels it follows changes once a registry knows it.
class LocalizedSprite : public Component {
  DESCRIBED(LocalizedSprite, Component)

 public:
  FIELD(sprites, List<LanguageSpritePair>);
  FIELD(defaultSprite, Ref<Sprite>);  // for all other languages

  void OnLanguageChanged(LanguagePreset* language);
  virtual void SetSprite(const Ref<Sprite>& sprite) = 0;
};

class LocalizedImage : public LocalizedSprite {
  DESCRIBED(LocalizedImage, LocalizedSprite)

 public:
  void SetSprite(const Ref<Sprite>& sprite) override;
};

}  // namespace game
