#pragma once

#include "engine/canvas/CanvasGroup.h"
#include "engine/canvas/Graphic.h"
#include "engine/graphics/SpriteRenderer.h"
#include "engine/motion/Tween.h"

namespace engine {

// Tweens of what is seen on a canvas, and of other things with colours.
class UiTweens {
 public:
  static Tween AnchoredMove(const Ref<UiRect>& target, Vector2 to, float duration);
  static Tween Size(const Ref<UiRect>& target, Vector2 to, float duration);  // its size delta
  static Tween Color(const Ref<Graphic>& target, engine::Color to, float duration);
  static Tween Color(const Ref<SpriteRenderer>& target, engine::Color to, float duration);
  static Tween Color(const Ref<Material>& target, PropertyId property, engine::Color to, float duration);
  static Tween Fade(const Ref<CanvasGroup>& target, float alpha, float duration);
  static Tween Fade(const Ref<Graphic>& target, float alpha, float duration);
  static Tween Fade(const Ref<SpriteRenderer>& target, float alpha, float duration);
};

}  // namespace engine
