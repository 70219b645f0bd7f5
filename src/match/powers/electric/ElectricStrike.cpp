/*
 * Carries the power's two remote calls to the victims' controllers: Strike starts a bolt from the
 * caster's hands, and Infect has one victim's controller hand it on to another's, each doing
 * nothing when a net id yields no hero.
 */
#include "match/powers/electric/ElectricStrike.h"

#include "match/hero/rig/HeroTransformSyncher.h"
#include "match/powers/electric/ElectricStrikeTargetController.h"

namespace game {

REGISTER(ElectricStrikeProperties);
REGISTER(ElectricStrike);

using Controller = ElectricStrikeTargetController;

Routine ElectricStrike::StartUp() {
  co_await SeizingPower::StartUp();
  Props = Properties<ElectricStrikeProperties>();
  const HeroRig& rig = *Hero()->Syncher()->RenderRig;
  handTransforms = {rig.leftHand, rig.rightHand};
  // Gives opponents a controller ahead of any strike, because InfectionCheck picks the next victim
  // among the spawned controllers.
  WatchOpponents([this](game::Hero& opponent) { Controller::For(&opponent, controllerEtalon); });
  OnReady();
}

bool ElectricStrike::IsSpared(game::Hero& opponent) { return Controller::Holds(opponent); }

void ElectricStrike::Strike(uint32_t characterNetId) {
  if (Ref<game::Hero> victim = VictimOf(characterNetId))
    Controller::For(victim, controllerEtalon).Strike(this, Props.maxInfected, handTransforms);
}

void ElectricStrike::Infect(uint32_t fromNetId, uint32_t toNetId) {
  Ref<Controller> from = Controller::Of(VictimOf(fromNetId));
  Ref<game::Hero> to = VictimOf(toNetId);
  if (from && to) from->Infect(Controller::For(to, controllerEtalon));
}

}  // namespace game
