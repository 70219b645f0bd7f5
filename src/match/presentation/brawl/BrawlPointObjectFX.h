#pragma once

#include "engine/base/Curve.h"
#include "engine/motion/Tween.h"
#include "engine/world/Component.h"
#include "foundation/core/Engine.h"
#include "models/MinMax.h"

namespace engine {
class Renderer;
}

namespace game {

class BrawlPointObject;

// How a point looks: it flies out of whoever lost it, spins where it lies, and shrinks away when it is taken.
class BrawlPointObjectFX : public Component {
  DESCRIBED(BrawlPointObjectFX, Component)

 public:
  FIELD(tweenDuration, MinMaxFloat) = {0.2f, 0.4f};  // seconds of its flight
  FIELD(rotationSpeed, float) = 270;                 // degrees in a second
  FIELD(heightCurvePower, float) = 1;                // metres
  FIELD(heightCurve, Curve) = Curve::Linear(0, 0, 1, 0);
  FIELD(speedCurve, Curve) = Curve::Linear(0, 0, 1, 1);
  FIELD(scaleUpCurve, Curve) = Curve::Linear(0.5f, 0, 1, 1);
  FIELD(scaleDownCurve, Curve) = Curve::Linear(0.5f, 0, 1, 1);

  bool IsVisible() const { return m_IsVisible; }
  void SetVisibility(bool visible);

  void OnCreate() override;
  void OnFirstFrame() override;
  void OnEachFrame() override;
  void OnDestroying() override;

 private:
  void OnThrown(const Vector3& from);
  void OnClaimed() { hideScale.Restart(); }

  bool m_IsVisible = true;
  Ref<BrawlPointObject> coin;
  std::vector<Ref<Renderer>> renderers;
  Vector3 tweenFromPos, localEulerAngles, localPositionOffset;
  double m_FlightStart = 0, m_FlightEnd = 0;  // game time
  Tween showScale, hideScale;
};

}  // namespace game
