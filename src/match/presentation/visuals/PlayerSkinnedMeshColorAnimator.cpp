/*
 * Fades the body's main colour to a target, holds it and fades it back. A fire hit on this hero
 * starts it through StartAnimation, which stores the target and times that the running routine
 * reads. One routine runs at a time, guarded by m_IsRunning.
 */
#include "match/presentation/visuals/PlayerSkinnedMeshColorAnimator.h"

#include "engine/world/Clock.h"
#include "foundation/math/MathX.h"
#include "match/hero/Hero.h"
#include "match/net/Headless.h"
#include "match/players/ModeEventsBase.h"
#include "match/players/NetworkCharacter.h"
#include "match/players/PlayerData.h"
#include "match/presentation/visuals/PlayerSkinnedMesh.h"

namespace game {

REGISTER(PlayerSkinnedMeshColorAnimator);

void PlayerSkinnedMeshColorAnimator::OnFirstFrame() {
  if (EndsOnHeadless(this)) return;
  hero = GetInParents<Hero>();
  skinnedMesh = Get<PlayerSkinnedMesh>();
  defaultColor = skinnedMesh->BodyMaterial().MainColor();
  ModeEventsBase::OnPlayerTookDamage->Add(this, &PlayerSkinnedMeshColorAnimator::OnPlayerTookDamage);
}

void PlayerSkinnedMeshColorAnimator::OnPlayerTookDamage(const Hit& hit) {
  if (hit.type == DamageType::Fire && hit.victim && hit.victim == hero->Character()->Data())
    StartAnimation(burnedColor, 0.6f, burnedDuration);
}

void PlayerSkinnedMeshColorAnimator::StartAnimation(Color color, float attack, float sustain) {
  targetColor = color;
  startTime = Clock::Now();
  attackDuration = attack;
  sustainDuration = sustain;
  // exchange sets the flag and returns the old one, so a second call changes only the shared
  // values and starts no rival routine.
  if (!std::exchange(m_IsRunning, true)) Start(AnimateBodyColor());
}

Routine PlayerSkinnedMeshColorAnimator::AnimateBodyColor() {
  co_await Blend(false);
  // Reads startTime anew at each check. With 0.6 and 1.5 s, a start at 10 holds until 12.1, and
  // another at 11 moves that to 13.1.
  co_await Until([this] { return Clock::Now() >= startTime + attackDuration + sustainDuration; });
  co_await Blend(true);
  // Blend stops before its share is written as exactly 1, so the default is restored here.
  skinnedMesh->BodyMaterial().SetMainColor(defaultColor);
  m_IsRunning = false;
}

Routine PlayerSkinnedMeshColorAnimator::Blend(bool back) {
  double begin = Clock::Now(), end = begin + attackDuration;
  while (Clock::Now() < end) {
    float share = MathX::InverseLerp(0, float(end - begin), float(Clock::Now() - begin));
    skinnedMesh->BodyMaterial().SetMainColor(Lerp(defaultColor, targetColor, back ? 1 - share : share));
    co_await NextFrame();
  }
}

}  // namespace game
