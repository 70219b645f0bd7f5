/*
 * Finds room for a copy beside the hero, gives it the behaviour that repeats his input, and adds
 * it to its owner's camera. The spot is returned as an offset from the hero's feet, or as nothing
 * when no place fits.
 */
#include "match/powers/mirror/MirrorClone.h"

#include "engine/physics/Physics.h"
#include "engine/world/Object.h"
#include "match/hero/BodyParts.h"
#include "match/hero/Hero.h"
#include "match/hero/rig/HeroTransformSyncher.h"
#include "match/hero/rig/RigPreset.h"
#include "match/players/Players.h"
#include "match/powers/PowerTools.h"
#include "match/powers/mirror/AI_MirrorCloneBehaviour.h"
#include "match/presentation/camera/CameraTarget.h"

namespace game {

REGISTER(MirrorClone);
REGISTER(MirrorCloneController);

namespace {

// From the pelvis: before it, behind it, beside it.
constexpr Vector3 trySpawnPoints[] = {{0, 0, 1.5f},     {1.5f, 0, 1.5f},   {-1.5f, 0, 1.5f}, {0, 0, -1.5f},
                                      {1.5f, 0, -1.5f}, {-1.5f, 0, -1.5f}, {1.5f, 0, 0},     {-1.5f, 0, 0}};
constexpr float kClearance = 0.4f, kDeepestGround = 3;

}  // namespace

Routine MirrorClone::StartUp() {
  co_await Superpower::StartUp();
  Props = Properties<MirrorCloneProperties>();
  GetReady();
}

std::unique_ptr<AI_BehaviourBase> MirrorClone::MakeBehaviour() const {
  return std::make_unique<AI_MirrorCloneBehaviour>();
}

std::optional<Vector3> MirrorClone::FindFreeOffset() const {
  const LayerMask solid{"Dynamic", "Environment", "Mover"};
  const BodyParts& body = *Hero()->Body;
  const auto& bones = Hero()->Syncher()->Bones;
  // The pelvis height shrinks and grows with the body, so a scaled hero's feet are found as well.
  const Vector3 feet = body.Pelvis.Position() - Vector3(0, RigPreset::kPelvisHeight * body.scale, 0);
  Collider* sphereOverlap[1];
  // The order is the preference: the first place that is clear and has ground wins.
  for (Vector3 step : trySpawnPoints) {
    Vector3 point = bones[HeroRig::Pelvis]->ToWorld(step);
    // The step turns with the pelvis, but the room is tested at head height, and the ground is
    // sought down from there.
    point.y = bones[HeroRig::Head]->Position().y;
    RayHit ground;
    if (Physics::OverlapSphere(point, kClearance, solid, sphereOverlap) > 0 ||
        !PowerTools::FindGround(point, kDeepestGround, ground))
      continue;
    Vector3 offset = ground.point - feet;
    // Ground 0.4 above the feet gives 0.4; ground 0.5 below them gives 0, so the copy starts level
    // with its hero.
    offset.y = std::max(offset.y, 0.0f);  // onto a step, or its legs would stick in that
    return offset;
  }
  return {};
}

void MirrorCloneController::Show(Hero& hero) {
  CloneController::Show(hero);
  if (!IsLocal(OriginalData())) return;
  auto* target = hero.Syncher()->RenderRig->breast->GetObject()->AddComponent<CameraTarget>();
  target->radius = 0.75f;
  target->weight = 0.6f;
}

}  // namespace game
