/*
 * Shared arithmetic and effects for a hold on one victim: its timeline, the caster's gestures,
 * damage, stun and sound. Times are absolute game times, so progress is worked out from the clock
 * and nothing has to be counted down. The caster is asked for anew in each call, because he may
 * vanish during the hold.
 */
#include "match/powers/victims/VictimController.h"

#include "engine/world/Clock.h"
#include "match/hero/BodyParts.h"
#include "match/hero/StatusHandler.h"
#include "match/hero/movement/Movement.h"
#include "match/hero/rig/HeroTransformSyncher.h"
#include "match/players/NetworkCharacter.h"
#include "match/players/PlayerData.h"
#include "match/powers/PowerTools.h"
#include "ui/sound/SoundIdentityReferenceArray.h"

namespace game {

float VictimBond::Progress(double from, double to) {
  // From 10 to 12, a clock at 10.5 gives 0.25. A span of no length gives 0 instead of a division
  // by zero.
  return from == to ? 0 : Clamp01(float((Clock::Now() - from) / (to - from)));
}

float VictimBond::SecondsUntil(double end) { return float(end - Clock::Now()); }

void VictimBond::Skip(double end, double left, std::initializer_list<double*> timeline) {
  // At time 4, with an end at 10 but only 2 seconds left, 4 seconds were missed: every time moves
  // back by 4 and the end becomes 6. The end is passed by value, so it can be among the times that
  // are moved.
  const double missed = end - Clock::Now() - left;
  for (double* time : timeline) *time -= missed;
}

HeroRig& VictimBond::RigOf(game::Hero& hero) { return *hero.Syncher()->RenderRig; }

Vector3 VictimBond::BetweenHands(game::Hero& hero) {
  return (RigOf(hero).leftHand->Position() + RigOf(hero).rightHand->Position()) / 2;
}

double VictimBond::FlightTime(float speed) const {
  constexpr float kShortest = 0.15f;
  // At speed 20, a distance of 6 takes 0.3 s; a distance of 1 would take 0.05 and is held at 0.15,
  // so that the flight can be seen.
  return std::max(Distance(Hero->LiveBreastPosition(), Caster()->LiveBreastPosition()) / speed, kShortest);
}

DamageInfo VictimBond::MagicDamage(float factor) const {
  Ref<PlayerData> record = Caster() ? Caster()->Character()->Data() : nullptr;
  return DamageInfo::Create(Caster(), DamageType::Magic, DamageFlags::None, record ? record->AttackValue * factor : 0);
}

// The shoulder is thrown back, or the whole hero would follow its hand.
void VictimBond::ThrustArm(Side side) const {
  Ref<game::Hero> caster = Caster();
  if (!caster || !caster->IsActive()) return;
  Vector3 head = caster->Body->Head.Position();
  // One metre from the caster's head towards the victim's, and half a metre higher.
  Vector3 aim = head + Normalized(Hero->Body->Head.Position() - head) + Vector3(0, 0.5f, 0);
  auto [shoulder, arm, hand] = caster->Body->ArmOf(side);
  // The speed that brings the hand there in HAND_AIM_DURATION: 0.6 m in 0.06 s makes 10 m/s.
  hand.rigid->SetVelocity((aim - hand.Position()) / float(HAND_AIM_DURATION));
  shoulder.rigid->SetVelocity(hand.rigid->Velocity() * -2);
}

void VictimBond::ThrustArms() const {
  ThrustArm(Side::Left);
  ThrustArm(Side::Right);
}

void VictimBond::Stun(double seconds) const {
  // The later end wins, so a short stun can't cut a longer one off.
  if (Hero->IsActive()) Hero->Movement->disableUntil = std::max(Hero->Movement->disableUntil, Clock::Now() + seconds);
}

// Also while another throws the victim: he could, because it was made helpless.
void VictimBond::TakeBlame() const {
  if (Caster() && Hero->IsActive()) Hero->Status->IndirectlyAttackedBy.SetAggressor(Caster().Get());
}

bool VictimBond::IsLocal() const { return PowerTools::IsLocal(*Hero) || (Caster() && PowerTools::IsLocal(*Caster())); }

void VictimBond::PlayAny(const SoundIdentityReferenceArray& sounds, float loudness, Vector3 position) {
  // With no sound to choose from it stays silent.
  if (const SoundIdentityReference* sound = sounds.Any())
    sound->PlayWithMultipledVolume(loudness, SoundIdentityReference::kOwnPitch, {}, position);
}

}  // namespace game
