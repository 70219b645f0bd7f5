/*
 * Moves and shows the visual of a point, driven by the events of the point object above it. A
 * throw starts a flight timed by the game clock and a growing tween; a claim starts a shrinking
 * tween, which hides the visual when done. In between it spins in place. Visibility follows the
 * point's active state at the start and when the super cool effect stops.
 */
#include "match/presentation/brawl/BrawlPointObjectFX.h"

#include "engine/graphics/Renderer.h"
#include "engine/world/Clock.h"
#include "engine/world/Object.h"
#include "engine/world/Random.h"
#include "match/presentation/camera/SuperCoolEffect.h"
#include "match/rules/modes/brawl/BrawlPointObject.h"
#include "net/NetworkServer.h"

namespace game {

REGISTER(BrawlPointObjectFX);

void BrawlPointObjectFX::OnCreate() {
  if (net::NetworkServer::IsHeadless()) return DestroyNow(GetObject());
  coin = GetInParents<BrawlPointObject>();
  coin->OnThrown.Add(this, &BrawlPointObjectFX::OnThrown);
  coin->OnClaimed.Add(this, &BrawlPointObjectFX::OnClaimed);
  SuperCoolEffect::OnStop->Add(this, [this] { SetVisibility(coin->IsActive()); });  // it may have been taken meanwhile
  for (const Ref<Renderer>& renderer : GetAllInChildren<Renderer>()) renderers.push_back(renderer);
  localEulerAngles = GetTransform()->LocalEulerAngles();
  // A random first angle keeps points that appear together from turning in step.
  localEulerAngles.y += Random::Float(0, 360);
  localPositionOffset = GetTransform()->LocalPosition();
  showScale = Tweens::Scale(GetTransform(), Vector3(1), 0.6f).From(Vector3(0)).Ease(scaleUpCurve);
  hideScale = Tweens::Scale(GetTransform(), Vector3(0), 0.2f).From(Vector3(1)).Ease(scaleDownCurve);
  // Renderers are switched off only once the shrinking is through, so it can be seen.
  hideScale.OnDone(this, [this] { SetVisibility(false); });
}

// Whoever joins late finds the points that lie there, but has missed their flight.
void BrawlPointObjectFX::OnFirstFrame() { SetVisibility(coin->IsActive()); }

void BrawlPointObjectFX::OnDestroying() {
  // Both tweens act on this transform and one calls back into this object, so they must not
  // outlive it.
  showScale.Kill();
  hideScale.Kill();
}

void BrawlPointObjectFX::OnThrown(const Vector3& from) {
  tweenFromPos = from;
  GetTransform()->SetPosition(from);
  m_FlightStart = Clock::Now();
  // Each throw draws its own duration, so points thrown together land at different moments.
  m_FlightEnd = m_FlightStart + tweenDuration.Random();
  SetVisibility(true);
  hideScale.Pause();  // it was taken a moment ago
  showScale.Restart();
}

void BrawlPointObjectFX::SetVisibility(bool visible) {
  m_IsVisible = visible;
  for (const Ref<Renderer>& renderer : renderers)
    if (renderer) renderer->SetEnabled(visible);
  // The component is switched along with its renderers, so OnThrown must make it visible again for
  // a new flight.
  SetEnabled(visible);
}

void BrawlPointObjectFX::OnEachFrame() {
  constexpr double kRest = 0.05;  // so that it comes to lie exactly where it should
  if (Clock::Now() < m_FlightEnd + kRest) {
    // Progress comes from the clock, not from counted frames: in a flight from 10.0 to 10.3, the
    // time 10.15 gives 0.5. From 10.3 until 10.35 it is clamped to 1, where the default curves
    // give height 0 and the full way.
    float t = Clamp01(float((Clock::Now() - m_FlightStart) / (m_FlightEnd - m_FlightStart)));
    float height = heightCurve.Evaluate(t) * heightCurvePower;
    // The goal is read anew each frame, so the flight ends at the point even if that has moved.
    Vector3 way = coin->WorldPosition() - tweenFromPos;
    GetTransform()->SetPosition(tweenFromPos + way * Clamp01(speedCurve.Evaluate(t)) + Vector3(0, height, 0) +
                                localPositionOffset);
  }
  // The angle is kept in a field and added to, never read back from the transform, whose Euler
  // angles may come back in another equal form. At 270 degrees a second a turn takes about 1.33
  // seconds.
  localEulerAngles.y += rotationSpeed * Clock::Delta();
  GetTransform()->SetLocalEulerAngles(localEulerAngles);
}

}  // namespace game
