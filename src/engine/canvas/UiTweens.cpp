/*
 * Makes tweens for rectangles, colours and alpha by handing Tweens::Value a target, a way to read,
 * a way to write, the end value and the duration. The table offers some of them to content: each
 * row's function takes target, end value and duration from a TweenAnimation and calls the matching
 * UiTweens method.
 */
#include "engine/canvas/UiTweens.h"

#include "engine/motion/TweenAnimation.h"

namespace engine {
namespace {

template <class Owner>
Tween FadeColor(const Ref<Owner>& target, float alpha, float duration) {
  // Only alpha is written, so red, green and blue may change meanwhile. A Color tween on the same
  // target writes alpha too, and the two would then compete for it.
  return Tweens::Value(
      target.Get(), [](Owner& owner) { return owner.color.a; }, [](Owner& owner, float a) { owner.color.a = a; }, alpha,
      duration);
}

// For content.
template <class Target>
Tween Fade(TweenAnimation& a) {
  return UiTweens::Fade(a.Get<Target>(), a.to.To<float>(), a.duration);
}
template <class Target>
Tween Color(TweenAnimation& a) {
  // The type needs its namespace here, since plain Color finds the function of that name first.
  return UiTweens::Color(a.Get<Target>(), a.to.To<engine::Color>(), a.duration);
}
// A UiRect is itself the object's transform, so a cast finds it.
Ref<UiRect> RectOf(TweenAnimation& a) { return As<UiRect>(*a.GetTransform()); }

// Rows that share the first text differ in the second, and each converts `to` into the type its
// tween needs: a number, a colour or a pair.
const TweenKind s_Kinds[] = {
    {"fade", "canvas group", &Fade<CanvasGroup>},
    {"fade", "", &Fade<Graphic>},
    {"fade", "sprite", &Fade<SpriteRenderer>},
    {"color", "", &Color<Graphic>},
    {"color", "sprite", &Color<SpriteRenderer>},
    {"anchored move", "",
     [](TweenAnimation& a) { return UiTweens::AnchoredMove(RectOf(a), a.to.To<Vector2>(), a.duration); }},
    {"size", "", [](TweenAnimation& a) { return UiTweens::Size(RectOf(a), a.to.To<Vector2>(), a.duration); }},
};

}  // namespace

Tween UiTweens::AnchoredMove(const Ref<UiRect>& target, Vector2 to, float duration) {
  return Tweens::Value(target.Get(), &UiRect::AnchoredPosition, &UiRect::SetAnchoredPosition, to, duration);
}
Tween UiTweens::Size(const Ref<UiRect>& target, Vector2 to, float duration) {
  // This is the delta, not the full size: between stretched anchors the rectangle ends as large as
  // their space plus `to`.
  return Tweens::Value(target.Get(), &UiRect::SizeDelta, &UiRect::SetSizeDelta, to, duration);
}

Tween UiTweens::Color(const Ref<Graphic>& target, engine::Color to, float duration) {
  return Tweens::Value(target.Get(), &Graphic::color, &Graphic::color, to, duration);
}
Tween UiTweens::Color(const Ref<SpriteRenderer>& target, engine::Color to, float duration) {
  return Tweens::Value(target.Get(), &SpriteRenderer::color, &SpriteRenderer::color, to, duration);
}
Tween UiTweens::Color(const Ref<Material>& target, PropertyId property, engine::Color to, float duration) {
  // The property is captured by value because the tween goes on after this call has returned.
  return Tweens::Value(
      target.Get(), [=](Material& material) { return material.GetColor(property); },
      [=](Material& material, engine::Color color) { material.SetColor(property, color); }, to, duration);
}

Tween UiTweens::Fade(const Ref<CanvasGroup>& target, float alpha, float duration) {
  return Tweens::Value(target.Get(), &CanvasGroup::alpha, &CanvasGroup::alpha, alpha, duration);
}
Tween UiTweens::Fade(const Ref<Graphic>& target, float alpha, float duration) {
  return FadeColor(target, alpha, duration);
}
Tween UiTweens::Fade(const Ref<SpriteRenderer>& target, float alpha, float duration) {
  return FadeColor(target, alpha, duration);
}

}  // namespace engine
