#include "match/hero/rig/HeroTransformSyncher.h"

#include "engine/world/Object.h"
#include "foundation/core/SceneTools.h"
#include "match/hero/BodyParts.h"
#include "match/hero/Constants.h"
#include "match/hero/Hero.h"
#include "match/hero/rig/RagdollMaker.h"

namespace game {

REGISTER(HeroTransformSyncher);

void HeroTransformSyncher::SetUp(Hero* owner) {
  hero = owner;
  if (hero->IsActive()) Get<RagdollMaker>()->CreateRagdoll();
  bonesRoot = Tools::FindTransformViaName(GetTransform(), Constants::HeroParts::BONES_PARENT);
  for (size_t i = 0; i < Bones.size(); ++i) Bones[i] = Tools::FindTransformViaName(bonesRoot, HeroRig::kNames[i]);
  RenderRig = std::make_unique<HeroRig>(*this);
}

void HeroTransformSyncher::OnEachFrame() {
  if (hero && hero->IsActive()) SyncBones();
}

void HeroTransformSyncher::SyncBones() {
  BodyParts& body = *hero->Body;
  const BodyPart* parts[] = {&body.Pelvis, &body.LeftFemur, &body.LeftKnee, &body.RightFemur, &body.RightKnee,
                             &body.Middle, &body.Breast, &body.Head, &body.LeftShoulder, &body.LeftArm, nullptr,
                             &body.RightShoulder, &body.RightArm, nullptr};
  Bones[0]->SetPosition(body.Pelvis.trans->Position());
  for (size_t i = 0; i < Bones.size(); ++i)
    if (parts[i]) Bones[i]->SetRotation(parts[i]->trans->Rotation());  // hands follow their arms
}

}  // namespace game
