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

void ShrinkRay::Resume(uint32_t characterNetId, float left) {
  SeizingPower::Resume<ShrinkRayTargetController>(characterNetId, left, controllerEtalon,
                                                  [this](auto& controller) { controller.Strike(this); });
}

}  // namespace game
