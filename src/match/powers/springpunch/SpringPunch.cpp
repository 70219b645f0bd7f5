/*
 * Turns the punches of a hero with the power drawn into shots at his aim target. The host decides:
 * OnPunch looks for a target and a free line, takes the energy, times the hit and tells the peers
 * to show the shot. OnPunchHit deals the blow once the glove has had time to arrive.
 */
#include "match/powers/springpunch/SpringPunch.h"

#include "foundation/time/TaskMaster.h"
#include "match/hero/BodyParts.h"
#include "match/hero/Hero.h"
#include "match/hero/movement/JumpKickAction.h"
#include "match/hero/movement/Movement.h"
#include "match/hero/movement/PunchAction.h"
#include "match/powers/PowerTools.h"

namespace game {

REGISTER(SpringpunchProperties);
REGISTER(SpringPunch);

Routine SpringPunch::StartUp() {
  co_await AimedPower::StartUp();
  Props = Properties<SpringpunchProperties>();
  EnergyConsumer = std::make_unique<SpringpunchEnergyConsumer>(*this);
  if (Hero()->IsActive()) Hero()->Movement->punching->IsPunching.OnUpdated.Add(this, &SpringPunch::OnPunch);
  OnReady();
}

void SpringPunch::HoldOffActions() {
  if (jumpKickAction) jumpKickAction->DelayFor(1);
}

void SpringPunch::OnPunch(bool isPunching) {
  if (!net::HostOnly() || !isPunching || !IsReady) return;
  UpdateDrawing();  // the hero's step comes first, and both buttons may have gone down in this one
  if (!isActive || !aimTarget) return;
  Side side = Hero()->Movement->punching->side;
  useRightHand = side == Side::Right;
  Vector3 hand = Hero()->Body->ArmOf(side).hand.Position(), head = aimTarget->Body->Head.Position();
  if (PowerTools::IsBlocked(hand, head)) return;
  EnergyConsumer->Consume();
  // At a glove speed of 15, a head 3 units away is hit after 0.2 s.
  TaskMaster::AddDelayed({this, [this] { OnPunchHit(aimTarget); }}, Distance(hand, head) / Props.gloveSpeed);
  RpcPunch.Everywhere(useRightHand);
}

void SpringPunch::OnPunchHit(Ref<game::Hero> targetHero) {
  // Asked again, since target or readiness may be lost while the glove flies.
  if (!net::HostOnly() || !targetHero || !IsReady) return;
  Knock(*targetHero, Hero()->Body->Breast.Position(), Props.punchImpulseForce, Props.attackMultiplier);
}

}  // namespace game
