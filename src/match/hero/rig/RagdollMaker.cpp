/*
 * Finds or builds the physics root beside a model's bones and leaves the parts themselves to the
 * preset.
 */
#include "match/hero/rig/RagdollMaker.h"

#include "engine/base/Log.h"
#include "foundation/core/SceneTools.h"
#include "match/hero/Constants.h"

namespace game {

REGISTER(RagdollMaker);

void RagdollMaker::Init() {
  using namespace Constants::HeroParts;
  if (!PhysicsRoot) PhysicsRoot = Tools::FindTransformViaName(GetTransform(), PHYSICS_PARENT);
  if (!BonesRoot) BonesRoot = Tools::FindTransformViaName(GetTransform(), BONES_PARENT);
}

void RagdollMaker::CreateRagdoll() {
  // Looks first, so that a body already in the hierarchy is found and not built twice.
  Init();
  if (PhysicsRoot) return Log::Error("Ragdoll is already created.");
  PhysicsRoot = NewObject(Constants::HeroParts::PHYSICS_PARENT, this)->GetTransform();
  PhysicsRoot->SetPose(BonesRoot->Position(), BonesRoot->Rotation());
  // Parts copy the local scales of their bones, so both roots need the same scale for the sizes to
  // agree.
  PhysicsRoot->SetLocalScale(BonesRoot->LocalScale());
  preset->CreateRagdoll(PhysicsRoot.Get(), BonesRoot.Get());
}

void RagdollMaker::DestroyRagdoll() {
  Init();
  preset->DestroyRagdoll(PhysicsRoot.Get());
}

}  // namespace game
