/*
 * Resizes a hero and checks that it still stands, walks, lets go of what it holds and respects the
 * room around it. Resize goes through the scaler in a fixed order: make the body if that size has
 * none, ask for room, then switch. Bodies are kept by their size in hundredths, and size 1 is the
 * hero's own.
 */
#include "match/hero/rig/HeroPhysicsScaler.h"
#include "match/hero/rig/HeroTransformSyncher.h"
#include "match/hero/rig/RigPreset.h"
#include "support/TestWorld.h"
#include "support/match/HeroStage.h"
#include "support/match/MoveHero.h"

namespace game {
namespace {

struct ResizingTest : TestWorld, HeroStage {
  Hero& hero = AddHero({0, 0.01f, 0});
  Ref<HeroPhysicsScaler> scaler;

  ResizingTest() {
    Run(1);
    scaler = HeroPhysicsScaler::Get(&hero);
  }
  bool Resize(float scale) {
    if (!scaler->HasScaledBody(scale)) scaler->CreateScaledBody(scale);
    Vector3 pelvis;
    // Refusing leaves the hero as it was, though the new body has been made and stays for later.
    if (!scaler->IsItSafeToScale(scale, pelvis)) return false;
    scaler->ScaleBody(scale, pelvis);
    return true;
  }
  float Tallness() { return hero.Body->Head.Position().y; }
};

TEST_F(ResizingTest, StandsAndWalksInEverySize) {
  EXPECT_EQ(HeroPhysicsScaler::Get(&hero), scaler);
  float tallness = Tallness();
  std::shared_ptr<BodyParts> own = hero.Body;
  // 1.004 rounds to 1, so the hero must come out as tall as at first. The final 1 brings back the
  // very body it began with.
  for (float scale : {0.5f, 2.0f, 1.004f, 1.5f, 1.0f}) {
    Stick(hero, 0, 0);
    ASSERT_TRUE(Resize(scale)) << scale;
    Run(1.5);
    EXPECT_NEAR(Tallness() / tallness, std::round(scale * 100) / 100, 0.08f * scale) << scale;
    Vector3 from = At(hero);
    Stick(hero, 1, 0);
    Run(1);
    EXPECT_GT(At(hero).x, from.x + 1) << scale;
    EXPECT_TRUE(Lean(hero) < 45) << scale;
  }
  EXPECT_EQ(hero.Body, own);
  ExpectLine("Hero already has that body applied");
  // 0.996 rounds to 1 as well, the size it already has.
  scaler->ScaleBody(0.996f, At(hero));
  ExpectLine("Scaled Body with value of (0.5) already exists");
  scaler->CreateScaledBody(0.5f);
}

TEST_F(ResizingTest, BodyMadeInMidFightStandsAsOneMadeAtRest) {
  auto kneeOf = [&](float scale) {
    EXPECT_TRUE(Resize(scale));
    Run(2);
    hero.Input->Jump.Set(true);  // standing legs stay as they landed
    Run(0.4);
    hero.Input->Jump.Set(false);
    return Angle(hero.Body->LeftFemur.trans->Rotation(), hero.Body->LeftKnee.trans->Rotation());
  };
  // Two almost equal sizes are compared: the body for 0.61 is made while the hero stands, the one
  // for 0.6 while it is thrown about without command. The pose at that moment mustn't be built
  // into the joints.
  scaler->CreateScaledBody(0.61f);
  hero.Movement->disableUntil = Clock::Now() + 2;
  hero.Body->Head.rigid->SetVelocity({20, 0, 0});
  hero.Body->LeftKnee.rigid->SetVelocity({0, 5, -10});
  Run(0.2);
  scaler->CreateScaledBody(0.6f);
  Run(4);
  kneeOf(0.62f);  // who falls from his full height lands with his feet apart
  float madeLimp = kneeOf(0.6f), madeAtRest = kneeOf(0.61f);
  EXPECT_NEAR(madeLimp, madeAtRest, 5);
}

TEST_F(ResizingTest, DoesNotGrowIntoWalls) {
  // The underside is at 1.6 m, too low for twice the size but not for half.
  AddGround({0, 1.7f, 0}, {3, 0.1f, 3});  // a low ceiling
  EXPECT_FALSE(Resize(2));
  EXPECT_TRUE(Resize(0.5f));
  EXPECT_GT(hero.Movement->disableUntil, Clock::Now());
}

TEST_F(ResizingTest, StandsOnALiftAsOnTheFloor) {
  constexpr float kTop = 1;
  AddGround({0, kTop, 0}, {4, kTop, 4})->GetObject()->SetLayer(Layers::Index("Mover"));
  MoveHero(hero, {0, kTop, 0});
  for (float scale : {0.5f, 1.0f, 2.0f}) {
    ASSERT_TRUE(Resize(scale)) << scale;
    Run(1.5);
    EXPECT_NEAR(At(hero).y, kTop + RigPreset::kStandingHeight * scale, 0.07f * scale) << scale;
  }
}

TEST_F(ResizingTest, EverybodyLetsGo) {
  Hero& other = AddHero({0, 0.01f, 1}, 180);
  Run(0.1);
  other.Body->AttachJoint(HandSide::Left, other.Body->LeftHand.trans->GetObject(), hero.Body->Breast.rigid.Get(),
                          hero.Body->Breast.controller.Get());
  hero.Body->AttachJoint(HandSide::Left, hero.Body->LeftHand.trans->GetObject(), nullptr, nullptr);
  // The drawn rig is scaled first, so any change to it during the resize would show below.
  hero.Syncher()->SetScale(1.5f);
  Vector3 pelvis = hero.Syncher()->RenderRig->pelvis->Position();
  ASSERT_TRUE(Resize(1.5f));
  // The other hero held a part of the body that was replaced, so its hand has to open too.
  EXPECT_FALSE(other.Body->HoldsSomething() || hero.Body->HoldsSomething());
  EXPECT_EQ(hero.Syncher()->bonesRoot->LocalScale(), Vector3(1.5f));  // making a body leaves what is drawn alone
  EXPECT_LT(Distance(hero.Syncher()->RenderRig->pelvis->Position(), pelvis), 1e-4f);
}

TEST_F(ResizingTest, FistsGrowForAMoment) {
  YoyoScaleTween tween;
  Transform& fist = *NewObject()->GetTransform();
  tween.Play({2, 0.1f, 0.2f, 0.1f, 0.1f});
  // Sampled every 0.06 s: it waits until 0.1 s, grows until 0.2, stays until 0.4 and shrinks until
  // 0.5. At 0.12 s a fifth of the way is done, 1.2, and at 0.42 s a fifth of the way back, 1.8.
  for (float size : {1.0f, 1.0f, 1.2f, 1.8f, 2.0f, 2.0f, 2.0f, 1.8f, 1.2f, 1.0f, 1.0f}) {
    tween.Update(fist);
    EXPECT_NEAR(fist.LocalScale().x, size, 1e-3f) << Clock::Now();
    Run(0.06);
  }
  EXPECT_FALSE(tween.isPlaying);
}

}  // namespace
}  // namespace game
