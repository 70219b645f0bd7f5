#pragma once

#include "engine/base/Maths.h"
#include "engine/graphics/PropertyId.h"
#include "foundation/math/EasingFunctions.h"
#include "foundation/time/CoroutineX.h"

namespace engine {
class Material;
class Renderer;
}  // namespace engine

namespace game {

// Moves a texture over the renderer of its object, in that renderer's own copy of the material.
class AnimateUVTextureBase : public Component {
  DESCRIBED(AnimateUVTextureBase, Component)

 public:
  FIELD(materialIndex, int) = 0;
  FIELD(textureProperty, Text) = "_MainTex";

  engine::Material& Material() const;

  void OnCreate() override;

 protected:
  Ref<Renderer> rend;
  PropertyId textureID;
};

// Loops scale and offset along curves over 0 to 1. Speeds are loops in a second.
class AnimateUVTexture : public AnimateUVTextureBase {
  DESCRIBED(AnimateUVTexture, AnimateUVTextureBase)

 public:
  FIELD(animateTiling, bool) = false;
  FIELD(tilingX, Curve) = Curve::Constant(1);
  FIELD(tilingY, Curve) = Curve::Constant(1);
  FIELD(tilingSpeed, float) = 1;
  FIELD(animateOffset, bool) = false;
  FIELD(offsetX, Curve) = Curve::Constant(0);
  FIELD(offsetY, Curve) = Curve::Constant(0);
  FIELD(offsetSpeed, float) = 1;

  void OnEachFrame() override;

 private:
  float tilingTime = 0, offsetTime = 0;
};

struct UVSlide {
  DESCRIBED(UVSlide)
  FIELD(tiling, Vector2) = Vector2(1, 1);
  FIELD(offset, Vector2);
  FIELD(transitionDuration, float) = 0;
  FIELD(duration, float) = 1;  // with its transition
  FIELD(color, Color) = Color::White();
  FIELD(easing, Easing) = Easing::Linear;
};

// Shows one part of a texture after the other, for ever.
class BillboardSignUVAnimator : public AnimateUVTextureBase {
  DESCRIBED(BillboardSignUVAnimator, AnimateUVTextureBase)

 public:
  FIELD(slides, List<UVSlide>);
  FIELD(index, int) = 0;
  FIELD(animateOnStart, bool) = true;

  CALLABLE(Begin) void Begin();  // with the present slide
  CALLABLE(Stop) void Stop() { current.Stop(); }

  void OnFirstFrame() override;

 private:
  Routine ShowSlides();
  void Show(const UVSlide& from, const UVSlide& to, float share);

  CoroutineX current{this};
};

}  // namespace game
