/*
 * Plays a bite as one timed routine on the server and kills the living heroes who are in the
 * volume when the jaws have closed. A hero's entry and the end of a bite both lead to Trigger, and
 * isPlaying keeps a second routine from starting meanwhile. The tweens are built once and
 * restarted for each bite.
 */
#include "match/rules/arena/traps/DinosaurTrap.h"

#include "match/hero/BodyParts.h"
#include "match/hero/Hero.h"
#include "match/hero/StatusHandler.h"
#include "match/net/NetworkRole.h"
#include "match/rules/Hero_VolumeTrigger.h"
#include "match/rules/arena/Mechanism.h"

namespace game {

REGISTER(DinosaurTrap);

namespace {

bool IsLiving(const Hero& hero) { return hero.Status->HealthState() != HealthState::Dead; }

}  // namespace

void DinosaurTrap::OnCreate() {
  heroVolume = GetInChildren<Hero_VolumeTrigger>();
  auto turn = [&](Vector3 from, Vector3 to, float duration, Ease ease) {
    return Tweens::LocalRotate(dinosaurHead, to, duration).From(from).Ease(ease);
  };
  // Each tween starts at the rotation where the one before it ends, so the head doesn't jump
  // between phases.
  anticipation = turn(idleRotation, anticipatingRotation, anticipationDuration, Ease::InOutBack);
  attack = turn(anticipatingRotation, closedRotation, attackDuration, Ease::OutBounce);
  decay = turn(closedRotation, idleRotation, decayDuration, Ease::OutBack);
  dinosaurHead->SetLocalEulerAngles(idleRotation);
}

void DinosaurTrap::OnFirstFrame() { NetworkRole::WhenKnown({this, &DinosaurTrap::SetUp}); }

void DinosaurTrap::SetUp() {
  if (!net::NetworkServer::IsActive()) return Destroy(GetObject());
  heroVolume->OnEnter.Add(this, [this](Hero* hero) {
    if (IsLiving(*hero)) Trigger();
  });
}

void DinosaurTrap::OnDestroying() {
  for (const Tween& tween : {anticipation, attack, decay}) tween.Kill();
}

void DinosaurTrap::Trigger() {
  if (!std::exchange(isPlaying, true)) Start(Bite());
}

Routine DinosaurTrap::Bite() {
  anticipation.Restart();
  Mechanism::PlayForAll(anticipationSfx, dinosaurHead->Position());
  // With the default times the attack starts after 1.5 s and kills at 1.85 s; whoever has left by
  // then gets away.
  co_await Seconds(anticipationDuration + attackDelay);
  attack.Restart();
  Mechanism::PlayForAll(attackSfx, dinosaurHead->Position());
  co_await Seconds(attackDuration);
  KillThoseInside();
  co_await Seconds(sustainDuration);
  decay.Restart();
  co_await Seconds(decayDuration);
  // Must come before the loop, or Trigger would refuse. Heroes who are still inside don't enter
  // anew, so they are looked for here; the first living one starts the next bite.
  isPlaying = false;
  for (Hero& hero : heroVolume->InsideVolume)
    if (IsLiving(hero)) Trigger();
}

void DinosaurTrap::KillThoseInside() {
  for (Hero& hero : heroVolume->InsideVolume)
    if (IsLiving(hero))
      hero.Body->Pelvis.controller->ReceiveDamage(
          DamageInfo::Create(hero.Status->WhoBroughtItIntoDanger(), DamageType::DeadlyCollider));
}

}  // namespace game
