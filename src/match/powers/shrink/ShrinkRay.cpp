/*
 * Strikes opponents with a shrinking ray and keeps the peers agreed on how long each stays small.
 * The strike goes out by RPC, and from then on the victim's ShrinkRayTargetController runs the
 * timeline by itself. RpcResume carries the seconds left, for a peer that has to catch up or when
 * the end has moved.
 */
#include "match/powers/shrink/ShrinkRay.h"

#include "match/hero/StatusHandler.h"
#include "match/players/NetworkCharacter.h"
#include "match/powers/resize/ResizeBody.h"
#include "match/powers/shrink/ShrinkRayTargetController.h"

namespace game {

REGISTER(ShrinkRayProperties);
REGISTER(ShrinkRay);

Routine ShrinkRay::StartUp() {
  co_await SeizingPower::StartUp();
  Props = Properties<ShrinkRayProperties>();
  WatchOpponents([this](game::Hero& opponent) { ShrinkRayTargetController::For(&opponent, controllerEtalon); });
  OnReady();
}

// A giant decides about its size itself.
bool ShrinkRay::IsSpared(game::Hero& opponent) {
  // One who is already held is spared too, as another Strike would start his timeline over.
  return ShrinkRayTargetController::Holds(opponent) || dynamic_cast<ResizeBody*>(opponent.Status->superpower.Get());
}

void ShrinkRay::Strike(uint32_t characterNetId) {
  if (Ref<game::Hero> victim = VictimOf(characterNetId))
    ShrinkRayTargetController::For(victim, controllerEtalon).Strike(this);
}

void ShrinkRay::TellOfVictims() {
  ShrinkRayTargetController::ForEachOf(*this, [this](ShrinkRayTargetController& controller) {
    RpcResume(controller.Hero->Character()->NetId(), controller.TimeLeft());
  });
}

// By any ray, as that which struck him may be gone with its hero.
void ShrinkRay::TellOf(ShrinkRayTargetController& victim) {
  // The first ready ray speaks for all, and the return keeps it to one message. With no ready ray
  // nothing is sent.
  for (game::Hero& hero : *game::Hero::Spawned)
    if (auto* ray = dynamic_cast<ShrinkRay*>(hero.Status->superpower.Get()); ray && ray->IsReady)
      return ray->RpcResume(victim.Hero->Character()->NetId(), victim.TimeLeft());
}

void ShrinkRay::Resume(uint32_t characterNetId, float left) {
  Ref<ShrinkRayTargetController> controller = ShrinkRayTargetController::Of(VictimOf(characterNetId));
  // A running timeline is only shifted; striking again would replay the cast.
  if (controller && controller->IsBusy()) return controller->EndIn(left);
  SeizingPower::Resume<ShrinkRayTargetController>(characterNetId, left, controllerEtalon,
                                                  [this](auto& controller) { controller.Strike(this); });
}

}  // namespace game
