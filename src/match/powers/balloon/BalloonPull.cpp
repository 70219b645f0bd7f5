/*
 * Seizes an opponent by choosing a knee and telling the peers, then leaves lifting and drawing to
 * the BalloonPullTargetController of that hero. RpcPull starts a controller, RpcReduceBalloons
 * lowers its count, and RpcResume sets one up for a pull already under way. StartUp reads Props
 * before OnReady, because Pull and Resume take their balloon count from them.
 */
#include "match/powers/balloon/BalloonPull.h"

#include "engine/world/Random.h"
#include "match/hero/rig/HeroTransformSyncher.h"
#include "match/players/NetworkCharacter.h"
#include "match/powers/balloon/BalloonPullTargetController.h"

namespace game {

REGISTER(BalloonPullProperties);
REGISTER(BalloonPull);

Routine BalloonPull::StartUp() {
  co_await SeizingPower::StartUp();
  Props = Properties<BalloonPullProperties>();
  OnReady();
}

bool BalloonPull::IsSpared(game::Hero& opponent) { return BalloonPullTargetController::Holds(opponent); }

// The knee is drawn once and sent along, so that the peers all tie the same one.
void BalloonPull::Seize(uint32_t characterNetId) {
  RpcPull.Everywhere(characterNetId, int32_t(Random::Int(0, 100) < 50 ? BodyOrgan::LeftKnee : BodyOrgan::RightKnee));
}

void BalloonPull::Pull(uint32_t characterNetId, int32_t organ) {
  Ref<game::Hero> victim = VictimOf(characterNetId);
  if (!victim || !victim->Syncher()->RenderRig->GetBodyPart(BodyOrgan(organ))) return;
  BalloonPullTargetController::For(victim, controllerEtalon).Pull(this, BodyOrgan(organ), Props.balloonCount);
}

// Takes the lower count, so a late or repeated message cannot bring balloons back: with 1 left, a
// target of 2 leaves 1.
void BalloonPull::ReduceBalloons(uint32_t characterNetId, int32_t targetBalloonCount) {
  if (auto controller = BalloonPullTargetController::Of(VictimOf(characterNetId)))
    controller->SetBalloonCount(std::min(controller->BalloonCount(), targetBalloonCount));
}

void BalloonPull::TellOfVictims() {
  BalloonPullTargetController::ForEachOf(*this, [this](BalloonPullTargetController& controller) {
    RpcResume(controller.Hero->Character()->NetId(), int32_t(controller.Organ()), controller.BalloonsLeft(),
              controller.TimeLeft());
  });
}

void BalloonPull::Resume(uint32_t characterNetId, int32_t organ, int32_t balloonCount, float left) {
  SeizingPower::Resume<BalloonPullTargetController>(
      characterNetId, left, controllerEtalon, [=, this](auto& controller) {
        if (controller.Hero->Syncher()->RenderRig->GetBodyPart(BodyOrgan(organ)))
          controller.Pull(this, BodyOrgan(organ), std::min(balloonCount, Props.balloonCount));
      });
}

}  // namespace game
