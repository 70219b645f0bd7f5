/*
 * Checks that slow motion changes the picture and not the simulation: two runs with the same input
 * must put bodies in the same places, whether or not effects are started. The fixture throws a
 * crate towards the fighters and can play a scripted course that returns the places it measured.
 * The other tests start effects directly or by hits, let time pass, and read the effect's state,
 * its events and the gap between drawn and live places.
 */
#include "HighlightStage.h"
#include "engine/graphics/Camera.h"
#include "engine/world/Random.h"
#include "match/hero/rig/HeroTransformSyncher.h"
#include "match/net/InputState.h"
#include "match/presentation/slowmotion/GameplaySlowMotion.h"
#include "match/presentation/slowmotion/SlowMotionEffect.h"

namespace game {
namespace {

struct SlowMotionTest : HighlightStage {
  // GoogleTest leaves this pure virtual. With a body the fixture can be built by hand, twice
  // within one test.
  void TestBody() override {}

  SlowMotionEffect& ThrowCrate() {
    return host.In([&]() -> SlowMotionEffect& {
      auto* crate =
          Clone(Resources::Load<RigidBody>("Prefabs/Props/Crate"), kMiddle + Vector3(3.5f, 1, 0), Quaternion());
      net::NetworkServer::Spawn(crate->GetObject());
      crate->SetVelocity({-3, 4, 0});
      crate->SetAngularVelocity({1, 2, 3});
      return *crate->Get<SlowMotionEffect>();
    });
  }

  // Where two fighters and a crate that flies at them are after each frame.
  std::vector<Vector3> Course(bool isSlowed) {
    Transform* crate = ThrowCrate().GetTransform();
    std::vector<Vector3> places;
    // Done in both runs, so that isSlowed stays their only difference. Effects then start at
    // frames 5 and 65.
    host.In([] { DestroyNow(GameplaySlowMotion::Inst()); });
    Steer({1, 0});
    for (int frame = 0; frame < 100; ++frame) {
      host.In([&] {
        if (isSlowed && frame % 60 == 5)
          for (SlowMotionEffect& effect : *SlowMotionEffect::Spawned) effect.SlowMotion({});
        bob->Input->Hit.Set(frame % 20 < 3);
        Random::Restart(uint64_t(frame));  // dust and steps draw from it, too
      });
      Frame();
      // Four places a frame, 400 in all: a failure at index 21 means frame 5 and bob's head.
      places.insert(places.end(), {ann->Body->Pelvis.Position(), bob->Body->Head.Position(), ann->LiveBreastPosition(),
                                   crate->Position()});
    }
    return places;
  }
};

TEST(SlowMotionCourse, IsTheSameWithAndWithout) {
  auto plain = SlowMotionTest().Course(false), slowed = SlowMotionTest().Course(true);
  for (size_t i = 0; i < plain.size(); ++i) ASSERT_LT(Distance(plain[i], slowed[i]), 1e-4f) << i;
}

TEST_F(SlowMotionTest, ShowsThePastAndCatchesUp) {
  SlowMotionEffect &crate = ThrowCrate(), &hero = *ann->Refs->slowMotion;
  Steer({0, -1});
  Run(0.1);
  std::vector<bool> told;
  Vector3 drawnCrate;
  host.In([&] {
    // Taken just before drawing, since the crate's transform shows the past only then and holds
    // the live place again once the frame is over.
    Camera::BeforeCulling->Add([&](Camera*) { drawnCrate = crate.GetTransform()->Position(); });
    hero.OnSlowMotion.Add([&](bool starts) { told.push_back(starts); });
    for (SlowMotionEffect* effect : {&crate, &hero}) effect->SlowMotion({});
  });
  auto lag = [&] { return Distance(ann->BreastPosition(), ann->LiveBreastPosition()); };
  Run(0.5);
  EXPECT_EQ(hero.State(), SlowMotionEffectState::Sustain);
  EXPECT_GT(lag(), 0.5f);
  EXPECT_GT(Distance(drawnCrate, crate.GetTransform()->Position()), 0.5f);
  Run(0.58);
  EXPECT_EQ(hero.State(), SlowMotionEffectState::Decay);
  EXPECT_LT(lag(), 0.15f) << "or it would jump at the end";
  Run(0.06);
  EXPECT_EQ(lag(), 0);
  EXPECT_EQ(drawnCrate, crate.GetTransform()->Position());
  EXPECT_EQ(told, std::vector<bool>({true, false}));
}

TEST_F(SlowMotionTest, ComesWithWhatThePlayerDoesAndSuffers) {
  auto slowed = [&] {
    std::string names;
    for (Hero* hero : {ann, bob, cat}) names += hero->Refs->slowMotion->InSlowMo() ? "x" : "-";
    return names;
  };
  Hit("bob", "ann", DamageType::LeftPunch);
  Hit("cat", "bob", DamageType::LeftPunch);
  Hit("ann", "bob", DamageType::Magic);
  EXPECT_EQ(slowed(), "---");
  Hit("ann", "cat", DamageType::LeftPunch);
  EXPECT_EQ(slowed(), "xxx") << "bob stands near";
  Run(0.22);
  EXPECT_EQ(slowed(), "---") << "a punch is only a beat";
  KnockOut(bob, ann);
  // The punch's effect was over within 0.22 seconds, a knockout's still runs after a whole one,
  // and cat is left out of it.
  Run(1);
  EXPECT_EQ(slowed(), "xx-");
}

}  // namespace
}  // namespace game
