/*
 * Lets the hero shoot at the aimed target with Hit while other actions are held off. A press picks
 * a hand, pays energy, schedules the hit for when the banana would arrive, and tells the peers to
 * show the shot. Damage is dealt by OnBulletHit on the host alone; what is seen follows from
 * onShoot. UpdateShooting and UpdateHandsPhysics both read aimTarget unchecked, so UpdateWeapon
 * needs one.
 */
#include "match/powers/bananagun/Bananagun.h"

#include "foundation/time/TaskMaster.h"
#include "match/hero/BodyParts.h"
#include "match/hero/Hero.h"
#include "match/hero/movement/GrabAction.h"
#include "match/hero/movement/JumpKickAction.h"
#include "match/hero/movement/Movement.h"
#include "match/hero/movement/PunchAction.h"
#include "match/hero/movement/WalkAction.h"
#include "match/net/InputState.h"
#include "match/powers/PowerTools.h"

namespace game {

REGISTER(BananagunProperties);
REGISTER(Bananagun);

namespace {

constexpr double kHoldOff = 1.0 / 3 + 0.2;  // seconds: beyond the next aiming
constexpr float kAboutAsNear = 0.5f;
constexpr Vector3 kRecoil{0, 300, 0};

}  // namespace

Routine Bananagun::StartUp() {
  co_await AimedPower::StartUp();
  Props = Properties<BananagunProperties>();
  EnergyConsumer = std::make_unique<BananagunEnergyConsumer>(*this);
  OnReady();
}

void Bananagun::HoldOffActions() {
  Movement& movement = *Hero()->Movement;
  // The later time wins, so a longer delay set elsewhere is not cut short.
  if (aimTarget)
    for (double* until : {&movement.walking->leftHandDelayUntil, &movement.walking->rightHandDelayUntil})
      *until = std::max(*until, Clock::Now() + kHoldOff);
  movement.punching->DelayFor(kHoldOff);
  movement.grabbing->DelayFor(kHoldOff);
  if (jumpKickAction) jumpKickAction->DelayFor(kHoldOff);
}

void Bananagun::UpdateWeapon() {
  UpdateShooting();
  UpdateHandsPhysics();
}

void Bananagun::ChooseHand(Vector3 aim) {
  const BodyParts& body = *Hero()->Body;
  // Positive when the right hand is nearer. Distances of 3 and 2.2 give 0.8 and the right hand; 2
  // and 2.3 are within 0.5, so the hands take turns.
  float lead = Distance(body.LeftHand.Position(), aim) - Distance(body.RightHand.Position(), aim);
  useRightHand = std::abs(lead) > kAboutAsNear ? lead > 0 : !useRightHand;
}

void Bananagun::UpdateShooting() {
  if (!Hero()->Input->Hit.JustDown() || Clock::Now() <= nextShootTime) return;
  nextShootTime = Clock::Now() + Props.shootingInterval;
  Vector3 aim = aimTarget->Body->Head.Position();
  ChooseHand(aim);
  BodyPart& hand = Hero()->Body->ArmOf(useRightHand ? Side::Right : Side::Left).hand;
  hand.Impulse(kRecoil);
  EnergyConsumer->Consume();
  // A clear shot from 6 away at speed 15 lands after 0.4 seconds. The way is checked at firing,
  // but the target is read on landing.
  if (!PowerTools::IsBlocked(hand.Position(), aim))
    TaskMaster::AddDelayed({this, [this] { OnBulletHit(aimTarget); }},
                           Distance(hand.Position(), aim) / Props.projectileSpeed);
  if (targetControllerId != 0) RpcShoot.Everywhere(useRightHand);
}

void Bananagun::UpdateHandsPhysics() {
  for (Side side : {Side::Left, Side::Right}) {
    auto [shoulder, arm, hand] = Hero()->Body->ArmOf(side);
    Vector3 way = Normalized(aimTarget->Body->Head.Position() - shoulder.Position());
    for (BodyPart* part : {&shoulder, &arm}) part->ATV1(part->Up(), way, 20);
  }
}

void Bananagun::OnBulletHit(Ref<game::Hero> targetHero) {
  // Target or power may have gone during the flight.
  if (!net::HostOnly() || !targetHero || !IsReady) return;
  Knock(*targetHero, Hero()->Body->Head.Position(), Props.projectileHitImpulseForce, Props.attackMultiplier);
}

}  // namespace game
