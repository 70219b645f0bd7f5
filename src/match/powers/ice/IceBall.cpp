/*
 * Takes a freeze from the caster to the victim's controller, which runs it. Victims travel as net
 * ids, and each message looks its hero up again. Freeze starts the controller's timeline,
 * ThawEarly shortens it, and TellOfVictims with Resume hands on those under way.
 */
#include "match/powers/ice/IceBall.h"

#include "match/hero/BodyParts.h"
#include "match/players/NetworkCharacter.h"
#include "match/powers/ice/IceBallTargetController.h"

namespace game {

REGISTER(IceBallProperties);
REGISTER(IceBall);

Routine IceBall::StartUp() {
  co_await SeizingPower::StartUp();
  Props = Properties<IceBallProperties>();
  OnReady();
}

void IceBall::OnEachFrame() {
  // Both hands have to be free for the throw. It is set before the base class runs its frame, so
  // that one works with the current value.
  if (IsReady && Hero()->IsActive()) SetCanBeUsed(!Hero()->Body->HoldsSomething());
  SeizingPower::OnEachFrame();
}

bool IceBall::IsSpared(game::Hero& opponent) { return IceBallTargetController::Holds(opponent); }

void IceBall::Freeze(uint32_t characterNetId) {
  if (Ref<game::Hero> victim = VictimOf(characterNetId))
    IceBallTargetController::For(victim, controllerEtalon).Freeze(this);
}

void IceBall::ThawEarly(uint32_t characterNetId, float sustainDuration) {
  if (auto controller = IceBallTargetController::Of(VictimOf(characterNetId))) controller->ShortenTo(sustainDuration);
}

void IceBall::TellOfVictims() {
  IceBallTargetController::ForEachOf(*this, [this](IceBallTargetController& controller) {
    // Sends the seconds left, not the moment of the end.
    RpcResume(controller.Hero->Character()->NetId(), controller.TimeLeft());
  });
}

void IceBall::Resume(uint32_t characterNetId, float left) {
  SeizingPower::Resume<IceBallTargetController>(characterNetId, left, controllerEtalon,
                                                [this](auto& controller) { controller.Freeze(this); });
}

}  // namespace game
