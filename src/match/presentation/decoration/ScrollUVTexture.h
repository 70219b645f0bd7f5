#pragma once

#include "match/presentation/decoration/AnimateUVTexture.h"

namespace engine {
class RawImage;
}

namespace game {

// Lets a texture run over its surface: water, a belt.
class ScrollUVTexture : public AnimateUVTextureBase {
  DESCRIBED(ScrollUVTexture, AnimateUVTextureBase)

 public:
  FIELD(scrollDirection, Vector2) = Vector2(0, 1);  // repeats in a second

  void OnCreate() override;
  void OnEachFrame() override;

 private:
  Vector2 offset;
};

// The same for a picture of the interface.
class ScrollUVTextureRawImage : public Component {
  DESCRIBED(ScrollUVTextureRawImage, Component)

 public:
  FIELD(scrollDirection, Vector2) = Vector2(0, 1);

  void OnCreate() override;
  void OnEachFrame() override;

 private:
  Ref<RawImage> rend;
};

}  // namespace game
