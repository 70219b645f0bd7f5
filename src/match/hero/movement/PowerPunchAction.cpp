/*
 * Charges a punch in stages: a held button draws the fist back, its release hands the throw to
 * PunchAction, and the state is cleared once that punch has ended. A delay of PunchAction breaks
 * it off at any stage.
 */
#include "match/hero/movement/PowerPunchAction.h"

#include "match/hero/BodyParts.h"
#include "match/hero/Hero.h"
#include "match/hero/StatusHandler.h"
#include "match/hero/movement/Movement.h"
#include "match/hero/movement/PunchAction.h"
#include "match/hero/movement/WalkAction.h"
#include "match/net/InputState.h"

namespace game {

void PowerPunchAction::Update() {
  PunchAction& punching = *movement.punching;
  if (punching.IsDelayed()) return Reset();
  if (isPunching) {
    if (!punching.IsPunching) Reset();
    return;
  }
  if (!IsPowerPunch) {
    if (CanCharge()) IsPowerPunch.SetValue(true);
    return;
  }
  DrawBack();
  if (input.Hit.State || punching.IsPunching) return;
  hero.Status->ConsumeStamina(1);  // it is thrown even without
  // Throws the fist that DrawBack held, that of the last punch: its radius grows 3.5 times, and
  // the shoulder is pushed back with half the force.
  punching.PunchStart(3.5f, -0.5f, punching.side);
  isPunching = true;
}

void PowerPunchAction::Reset() {
  isPunching = false;
  IsPowerPunch.SetValue(false);
}

bool PowerPunchAction::CanCharge() const {
  const WalkAction& walking = *movement.walking;
  // A press released within 0.3 s never charges, so a tap stays a plain punch.
  return input.Hit.State && input.Hit.TimeSinceStateUpdate() > 0.3f && IsPowerPunch.ElapsedSinceFalse() > 0.5 &&
         walking.isOnGround && Clock::Now() - walking.onGroundChangeTime > 0.5;
}

void PowerPunchAction::DrawBack() {
  Side side = movement.punching->side;
  WalkAction& walking = *movement.walking;
  (side == Side::Left ? walking.leftHandDelayUntil : walking.rightHandDelayUntil) = Clock::Now() + 0.5;
  auto [shoulder, arm, _] = Body().ArmOf(side);
  Vector3 ahead = Body().Middle.Forward();
  shoulder.ATV1(shoulder.Up(), -ahead - Vector3(0, 0.4f, 0), 7);
  arm.ATV1(arm.Up(), ahead, 7);
}

}  // namespace game
