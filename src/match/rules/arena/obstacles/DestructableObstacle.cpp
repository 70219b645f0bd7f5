/*
 * Breaks floor tiles under heroes and can bring them back. On the host, the trigger finds the tile
 * on which each hero stands and calls Destruct. That starts a routine which takes the tile from
 * Whole through Breaking to Gone and, if it revives, back to Whole; a disabled tile with a colour
 * tween only glows. SetStage records each stage and Show presents it. Breaking and fading share
 * the routine slot `current`.
 */
#include "match/rules/arena/obstacles/DestructableObstacle.h"

#include "engine/graphics/Renderer.h"
#include "match/hero/BodyParts.h"
#include "match/hero/Hero.h"
#include "match/hero/movement/Movement.h"
#include "match/hero/movement/WalkAction.h"
#include "match/rules/arena/Mechanism.h"

namespace game {

REGISTER(DestructableObstacle);
REGISTER(DestructableObstacleTrigger);

// Not in its first frame: a client hears of its stage before that.
void DestructableObstacle::OnCreate() {
  coll = Get<Collider>();
  rend = GetInChildren<Renderer>();
  if (!rend) return;
  SetTint(fromColor);
  if (tweenColor)
    colorTween =
        Tweens::Value(this, &DestructableObstacle::Tint, &DestructableObstacle::SetTint, toColor, tweenColorDuration)
            .Ease(colorEase);
  if (shakePosition)
    shakePositionTween =
        Tweens::Shake(rend->GetTransform(), PosePart::Position, shakePositionStrength, shakePositionDuration,
                      shakePositionVibrato, shakePositionRandomness, shakePositionFadeOut);
}

void DestructableObstacle::OnDestroying() {
  colorTween.Kill();
  shakePositionTween.Kill();
}

// A server without a display has ended its renderer.
Color DestructableObstacle::Tint() const { return rend ? rend->Materials().First()->GetColor(colorId) : fromColor; }

// Tiles share their material, and so a draw call, until somebody steps on them.
void DestructableObstacle::SetTint(Color color) {
  // Comparing first matters, because OwnMaterial ends the sharing even if the colour stays the
  // same.
  if (rend && color != Tint()) rend->OwnMaterial().SetColor(colorId, color);
}

// ---- Breaking

void DestructableObstacle::Destruct() {
  constexpr double kGlowCallInterval = 0.2;
  if (m_Stage != Whole || !IsActiveAndEnabled() || Mechanism::IsShownOnly()) return;
  if (!disabled || !tweenColor) return current.Start(Break());
  // Within 0.2 seconds of the last call the host only prolongs its own glow, which spares the
  // network a call for each check of the trigger.
  if (Clock::Now() < m_NextGlowCall) return Glow();
  m_NextGlowCall = Clock::Now() + kGlowCallInterval;
  RpcGlow.Everywhere();
}

Routine DestructableObstacle::Break() {
  // Taken while the collider is still enabled, since the Gone stage switches it off before the
  // place is tested.
  const Bounds place = coll->Bounds();
  SetStage(Breaking);
  co_await Seconds(destructDelay);
  SetStage(Gone);
  if (!revive) co_return;
  co_await Seconds(reviveDelay);
  while (!Mechanism::IsPlaceFree(place)) co_await NextFrame();
  Revive();
}

void DestructableObstacle::Revive() {
  if (m_Stage == Whole || !IsEnabled() || disabled || Mechanism::IsShownOnly()) return;
  // A call from outside during Breaking or the wait also cancels the routine, so it cannot remove
  // the revived tile later.
  current.Stop();
  SetStage(Whole);
}

void DestructableObstacle::SetStage(Stage stage) {
  // Show compares the new stage with m_Stage, so storing the stage first would make it return
  // without doing anything.
  Show(stage);
  m_Stage = stage;
}

void DestructableObstacle::Show(uint8_t stage) {
  if (stage == m_Stage) return;
  coll->SetEnabled(stage != Gone);
  if (rend) rend->SetEnabled(stage != Gone);
  for (const Ref<Object>& object : enableWhenGone)
    if (object) object->SetActive(stage == Gone);
  if (stage == Breaking) {
    colorTween.Restart();
    shakePositionTween.Restart();
    if (destructSfx.identityId != 0) destructSfx.Play(GetTransform()->Position());
  } else if (stage == Whole) {
    // The tween must stand still before the tint is reset, or it would go on to colour the whole
    // tile.
    colorTween.Pause();
    SetTint(fromColor);
  }
}

// ---- Glowing

void DestructableObstacle::Glow() {
  // A fade already under way reads this timestamp in each frame, so moving it prolongs the glow
  // without a restart.
  fadeOutTimestamp = Clock::Now() + fadeOutDelay;
  if (!current.IsStarted()) current.Start(Fade());
}

Routine DestructableObstacle::Fade() {
  colorTween.Restart();
  for (double faded = 0; faded < fadeOutDuration;) {
    co_await NextFrame();
    // This is negative until the delay has passed; one second later, with a duration of 2, the
    // tint is halfway back to fromColor.
    faded = Clock::Now() - fadeOutTimestamp;
    SetTint(Lerp(toColor, fromColor, float(faded) / fadeOutDuration));
  }
}

// ---- Who stands on it

void DestructableObstacleTrigger::OnCreate() {
  if (targets.IsEmpty()) targets = GetAllInChildren<DestructableObstacle>();
}

void DestructableObstacleTrigger::OnEachFrame() {
  if (!net::NetworkServer::IsActive() || Clock::Now() < nextUpdateTimestamp) return;
  nextUpdateTimestamp = Clock::Now() + 1.0 / updateRate;
  for (Hero& hero : *Hero::Spawned) {
    if (!hero.IsActive() || !hero.Movement->walking->IsOnGround()) continue;  // its probe keeps the last hit
    // Squared lengths avoid a root, and a hero exactly at the radius is already outside.
    if (LengthSquared(hero.Body->Pelvis.Position() - GetTransform()->Position()) >= radius * radius) continue;
    const Ref<Collider>& ground = hero.Body->AnchorSphere.controller->groundRaycast.collider;
    for (const Ref<DestructableObstacle>& tile : targets)
      if (ground && tile && tile->coll == ground) tile->Destruct();
  }
}

}  // namespace game
