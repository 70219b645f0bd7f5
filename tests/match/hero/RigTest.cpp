/*
 * Checks the skeleton side of a hero: building a ragdoll of bodies and joints from a bone tree,
 * copying components and poses from one tree to another, and letting a visible rig follow the
 * simulated body. The first tests work on a bare model cloned from the hero prefab and find its
 * parts by name. The later ones need a living hero, so their fixture adds a stage to the same
 * world. Log lines are announced with ExpectLine before the call that writes them.
 */
#include "foundation/core/Prefabs.h"
#include "foundation/core/SceneTools.h"
#include "match/hero/Constants.h"
#include "match/hero/rig/HeroTransformSyncher.h"
#include "match/hero/rig/PhysicsBone.h"
#include "match/hero/rig/RagdollMaker.h"
#include "match/hero/rig/RigPose.h"
#include "match/hero/rig/RigPreset.h"
#include "support/TestWorld.h"
#include "support/match/HeroStage.h"

namespace game {
namespace {

struct RigTest : TestWorld {
  Transform* Model() {  // without what makes it a hero
    Object* model = Clone(Resources::Load<Object>("Prefabs/Hero"));
    return model->GetTransform();
  }
  static Transform* Find(Transform* root, const char* name) { return Tools::FindTransformViaName(root, name).Get(); }
};

TEST_F(RigTest, BuildsEighteenPartsWhereTheBonesAre) {
  Transform* model = Model();
  // Away from the origin and turned by 90 degrees, so a part placed in local instead of world
  // coordinates would show up below.
  model->SetPose({3, 1, 2}, Euler(0, 90, 0));
  auto maker = model->Get<RagdollMaker>();
  maker->CreateRagdoll();
  Transform* physics = Find(model, "physics");
  ASSERT_TRUE(physics);
  EXPECT_EQ(physics->GetAllInChildren<RigidBody>().Count(), 18);
  // The parts form one tree: each of the 18 bodies but the root hangs on its parent by one joint,
  // hence 17.
  EXPECT_EQ(physics->GetAllInChildren<ConfigurableJoint>().Count(), 17);
  for (const Ref<Joint>& joint : physics->GetAllInChildren<Joint>()) EXPECT_TRUE(joint->IsHolding());
  struct Case {
    const char *part, *parent, *layer, *bone;
  };
  for (Case c : {Case{"left_knee_physics", "left_femur_physics", "Hero", "left_knee_bone"},
                 {"right_hand_physics", "right_arm_physics", "Hero", "right_hand_bone"},
                 {"anchor_physics", "pelvis_physics", "Ignore All", "anchor_bone"},
                 {"anchor_sphere_physics", "anchor_physics", "Ignore Hero", "anchor_sphere_bone"}}) {
    Transform *part = Find(physics, c.part), *bone = Find(model, c.bone);
    EXPECT_EQ(part->Parent()->Name(), c.parent);
    EXPECT_EQ(part->GetObject()->Layer(), Layers::Index(c.layer)) << c.part;
    EXPECT_EQ(part->Position(), bone->Position());
    EXPECT_EQ(part->Rotation(), bone->Rotation());
  }
  // The model stands at y = 1 and the foot part sits 0.09 above its root, which gives 1.09.
  EXPECT_NEAR(Find(physics, "left_foot_physics")->Position().y, 1.09f, 1e-3f);

  // A second call only logs this line; the count of 18 shows that no second set of parts is built.
  ExpectLine("Ragdoll is already created.");
  maker->CreateRagdoll();
  EXPECT_EQ(physics->GetAllInChildren<RigidBody>().Count(), 18);
  maker->DestroyRagdoll();
  Frame();
  EXPECT_FALSE(Find(model, "physics"));
}

TEST_F(RigTest, PartsNeedTheRightNames) {
  RagdollPreset& preset = *Resources::Load<HumanoidRagdollPreset>("Ragdolls/Hero");
  Transform *model = Model(), *root = NewObject()->GetTransform();
  struct Case {
    const char *bone, *part, *line;
  };
  // Each case breaks one rule: a bone name without _bone, a part name without _physics, and a
  // well-formed pair whose bone the model doesn't have.
  for (Case c : {Case{"head", "head_physics", "Wrong Bone, Physics pair : head, head_physics"},
                 {"head_bone", "head", "Wrong Bone, Physics pair : head_bone, head"},
                 {"wing_bone", "wing_physics", "Bone is not found! : wing_bone"}}) {
    ExpectLine(c.line);
    EXPECT_FALSE(preset.CreatePart(c.bone, c.part, root, model));
  }
  ExpectLine("Physics Parent is Null");
  EXPECT_FALSE(preset.CreatePart("head_bone", "head_physics", nullptr, model));
  ExpectLine("Wrong Physics name : horn");
  EXPECT_FALSE(preset.CreatePart("horn", root));

  Transform* horn = preset.CreatePart("horn_collider", root, {0, 1, 0}, {}, Vector3(2));
  EXPECT_EQ(horn->Position(), Vector3(0, 1, 0));
  ExpectLine("Physics part is already created : HORN_collider");
  EXPECT_EQ(preset.CreatePart("HORN_collider", root), horn);  // whatever the case
  EXPECT_EQ(preset.GetBoneTransform("anchor_bone", model)->Name(), "anchor_bone");
}

TEST_F(RigTest, PhysicsCanSitOnTheBones) {
  HumanoidRagdollPreset& preset = *Resources::Load<HumanoidRagdollPreset>("Ragdolls/Hero");
  Transform* bones = Find(Model(), "bones");
  // Here bodies, colliders and joints go onto the bones themselves, so there is no separate
  // physics tree and the components are counted on the bones before and after.
  preset.CreateAttachedRagdoll(bones);
  EXPECT_EQ(bones->GetAllInChildren<RigidBody>().Count(), 16);  // no feet
  EXPECT_TRUE(Find(bones, "head_bone")->Get<Joint>()->connectedBody == Find(bones, "breast_bone")->Get<RigidBody>());
  preset.DestroyAttachedRagdoll(bones);
  EXPECT_EQ(bones->GetAllInChildren<RigidBody>().Count(), 0);
  EXPECT_EQ(bones->GetAllInChildren<Collider>().Count(), 0);
}

TEST_F(RigTest, PresetsReadAndWriteComponents) {
  Transform* source = NewObject("Source")->GetTransform();
  auto* body = source->GetObject()->AddComponent<RigidBody>();
  body->mass = 7;
  body->SetKinematic(true);
  body->constraints = 14;
  body->collisionDetection = Detection::Continuous;
  auto* joint = source->GetObject()->AddComponent<ConfigurableJoint>();
  joint->breakForce = 5;
  joint->angularXMotion = JointMotion::Limited;
  joint->highAngularXLimit.limit = 30;
  // Set so that the copy could end up away from the origin; the preset doesn't take it, as
  // hasLocalPos and the copy's position show.
  source->SetLocalPosition({1, 2, 3});

  BodyPartPresetExtended preset;
  preset.CopyFrom(source, false, true, true);
  EXPECT_TRUE(preset.hasRigidbody && preset.hasConfigurableJoint);
  EXPECT_FALSE(preset.hasSphereCollider || preset.hasBodyPartController || preset.hasLocalPos);
  Transform* copy = preset.ApplyTo(NewObject("Copy")->GetTransform());
  auto copied = copy->Get<RigidBody>();
  EXPECT_EQ(copied->mass, 7);
  EXPECT_TRUE(copied->IsKinematic());
  EXPECT_EQ(copied->constraints, 14);
  EXPECT_EQ(copied->collisionDetection, Detection::Continuous);
  EXPECT_EQ(copy->Get<ConfigurableJoint>()->breakForce, 5);
  EXPECT_EQ(copy->Get<ConfigurableJoint>()->highAngularXLimit.limit, 30);
  EXPECT_EQ(copy->Position(), Vector3());
  preset.DestroyFrom(copy);
  EXPECT_FALSE(copy->Get<RigidBody>() || copy->Get<Joint>());

  // hasConfigurableJoint is still set, so ApplyTo meets a joint preset that is null. It must log
  // that and carry on: the body is there all the same.
  preset.configurableJoint = nullptr;
  preset.ApplyTo(copy);
  EXPECT_TRUE(copy->Get<RigidBody>());
  EXPECT_EQ(lines.back(), "Can't add component Copy");
}

TEST_F(RigTest, PosesAreStoredByName) {
  Transform *model = Model(), *other = Model();
  Transform* head = Find(model, "head_bone");
  head->SetLocalEulerAngles({20, 0, 10});
  // Both values are a hair off round ones. The pose turns 1.0000002 into exactly 1 when it is
  // stored, and since positions aren't applied here, the other head keeps its own 0.235.
  head->SetLocalPosition({0, 0.3000001f, 1.0000002f});
  RigPose& pose = *Resources::Make<RigPose>();
  pose.CreateFrom(Find(model, "pelvis_bone"), false, true, false);
  pose.ApplyTo(Find(other, "pelvis_bone"));
  EXPECT_EQ(Find(other, "head_bone")->LocalRotation(), head->LocalRotation());
  EXPECT_EQ(Find(other, "head_bone")->LocalPosition(), Vector3(0, 0.235f, 0));
  EXPECT_EQ(pose.GetBone("head_bone")->pos.z, 1);  // all but whole
  ExpectLine("Unable to find rig bone: Hat");
  NewObject("Hat", Find(other, "head_bone"));
  pose.ApplyTo(Find(other, "pelvis_bone"));
  ExpectLine("Bone names do not match head_bone != Hat");
  pose.GetBone("head_bone")->ApplyTo(Find(other, "Hat"));
}

struct HeroRigTest : RigTest, HeroStage {
  // Bases are built before members, so the world already exists when the hero is added.
  Hero& hero = AddHero({1, 0.01f, 0});
};

TEST_F(HeroRigTest, ACopyTakesOverTheHerosPose) {
  HeroRig& own = *hero.Syncher()->RenderRig;
  HeroRig copy(Clone(own.bonesRoot)->GetTransform());
  EXPECT_EQ(copy.head->Name(), "h");
  EXPECT_EQ(copy.bonesRoot->Name(), "bones");
  copy.Replace(*hero.Syncher());
  Vector3 left = own.pelvis->Position();
  Stick(hero, 0, 1);
  Run(1);
  // After the swap only the copy follows the hero as he walks; his own rig stays where it was
  // until it takes its place back below.
  EXPECT_EQ(own.pelvis->Position(), left);
  EXPECT_NEAR(Distance(copy.pelvis->Position(), At(hero)), 0, 1e-3f);
  EXPECT_EQ(copy.leftArm->Rotation(), hero.Body->LeftArm.trans->Rotation());
  own.Replace(*hero.Syncher());
  EXPECT_EQ(own.pelvis->Position(), copy.pelvis->Position());

  copy.SyncTransforms(own);
  EXPECT_EQ(copy.head->Rotation(), own.head->Rotation());
  EXPECT_TRUE(own.GetBodyPart(BodyOrgan::RightHand) == own.rightHand);
  for (BodyOrgan none : {BodyOrgan::LeftFoot, BodyOrgan::Anchor, BodyOrgan::None}) EXPECT_FALSE(own.GetBodyPart(none));
}

TEST_F(HeroRigTest, PresetSnapsABodyBackIntoShape) {
  hero.Movement->ragdoll->SetState(HeroState::Unconscious);
  Run(2);
  Transform& pelvis = *hero.Body->Pelvis.trans;
  // The collapsed body is moved by its pelvis alone. The preset has to rebuild the other parts
  // around it, here at height 5 and turned by 90 degrees.
  pelvis.SetPose({0, 5, 0}, Euler(0, 90, 0));
  RigPreset::Get("h_panda")->Apply(*hero.Body);
  Transform* model = Model();
  // The pelvis bone sits 0.56 above the model's root, so a root at 5 - 0.56 = 4.44 puts it at 5
  // too; the foot is then due at 4.44 + 0.09 = 4.53.
  model->SetPose({0, 5 - 0.56f, 0}, Euler(0, 90, 0));
  EXPECT_EQ(hero.Body->Head.Position(), Find(model, "head_bone")->Position());
  EXPECT_EQ(hero.Body->LeftHand.Position(), Find(model, "left_hand_bone")->Position());
  EXPECT_NEAR(hero.Body->RightFoot.Position().y, 5 - 0.56f + 0.09f, 1e-3f);
  EXPECT_EQ(RigPreset::Get("h_panda"), RigPreset::Get("h_panda"));
}

}  // namespace
}  // namespace game
