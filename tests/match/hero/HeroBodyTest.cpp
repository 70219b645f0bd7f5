/*
 * Drives one hero, and finally ten at once, through standing, walking, punching, jumping,
 * climbing, falling and a knock-out, and holds the measured times, speeds and heights against
 * limits. The tests set input or ragdoll state, let frames pass and read the hero back through
 * helpers. A frame lasts 0.02 s, so frame counts and seconds convert into each other. A wait that
 * runs out doesn't fail by itself; the expectations after it have to notice.
 */
#include <cstdio>

#include "engine/world/Random.h"
#include "engine/world/Resources.h"
#include "match/hero/movement/PunchAction.h"
#include "match/hero/movement/RagdollExtraActions.h"
#include "support/TestWorld.h"
#include "support/match/HeroStage.h"

namespace game {
namespace {

// How a hero moves, in numbers. They are printed, for whoever changes its preset.
struct HeroBodyTest : TestWorld, HeroStage {
  // Tests before the first frame, so a condition that already holds costs 0 s. On a timeout it
  // returns about the longest time and nothing else tells the caller, who has to compare the
  // result with a smaller limit or check the state again.
  double Until(std::function<bool()> test, double longest) {  // seconds
    double start = Clock::Now();
    while (!test() && Clock::Now() - start < longest) Frame();
    return Clock::Now() - start;
  }
};

TEST_F(HeroBodyTest, StandsForAMinute) {
  Hero& hero = AddHero({0, 0.01f, 0});
  Run(2);
  Vector3 start = At(hero);
  float drift = 0, lean = 0;
  // 58 s at 50 frames a second, after 2 s of settling, make up the minute. The largest values are
  // kept, so a hero that sways and comes back is noticed too.
  for (int i = 0; i < 50 * 58; ++i) {
    Frame();
    drift = std::max(drift, Distance(At(hero), start));
    lean = std::max(lean, Lean(hero));
  }
  std::printf("stand: drifts %.3f, leans %.1f degrees, knees %.0f to %.0f, gap %.3f\n", drift, lean, straightestKnee,
              mostBentKnee, widestGap);
  EXPECT_TRUE(hero.IsReady());
  EXPECT_LT(drift, 0.5f);
  EXPECT_LT(lean, 15);
}

TEST_F(HeroBodyTest, WalksTurnsAndStops) {
  Hero& hero = AddHero({0, 0.01f, 0});
  Run(1);
  Stick(hero, 0, 1);
  double answer = Until([&] { return Velocity(hero).z > 0.3f; }, 1);
  Run(1);
  Vector3 from = At(hero);
  int steps = 0;
  auto pose = hero.Movement->walking->leftLegPose;
  // 100 frames are 2 s, which is why the way and the steps are set against 2 below.
  for (int i = 0; i < 100; ++i) {
    Frame();
    steps += std::exchange(pose, hero.Movement->walking->leftLegPose) != pose;
  }
  Vector3 way = At(hero) - from;
  double backwards = 0;  // until it no longer looks the old way
  // Waits in two stages and returns their sum: until the hero faces less than 90 degrees from the
  // new way, then until it is within 30 degrees and makes more than 1 m/s along it. The last
  // second isn't counted; it lets the hero walk steadily before the next turn.
  auto turnTo = [&](Vector3 way) {
    Stick(hero, way.x, way.z);
    double looksBack = Until([&] { return Facing(hero, way) < 90; }, 2);
    backwards += looksBack / 10;
    double seconds = looksBack + Until([&] { return Facing(hero, way) < 30 && Dot(Velocity(hero), way) > 1; }, 2);
    Run(1);
    return seconds;
  };
  double turn = 0, quarter = 0;  // means, since it matters how the hips swing at that moment
  // A round has two turns about and two to the side, so after five rounds either sum holds ten
  // tenths, a mean. A turn that runs into both limits, 4 s, adds 0.4 s to it.
  for (int i = 0; i < 5; ++i) {
    turn += turnTo({0, 0, -1}) / 10 + turnTo({0, 0, 1}) / 10;
    quarter += turnTo({1, 0, 0}) / 10 + turnTo({0, 0, 1}) / 10;
  }
  Stick(hero, 0, 0);
  from = At(hero);
  double stop = Until([&] { return Length(Velocity(hero)) < 0.4f; }, 2);
  std::printf(
      "walk: answers in %.2f s, %.2f m/s, %.2f aside, a step every %.3f s, looks back for %.2f s, "
      "turns round in %.2f s, to the side in %.2f s, stops in %.2f s after %.2f m\n",
      answer, way.z / 2, std::abs(way.x), 2.0 / steps, backwards, turn, quarter, stop, Distance(At(hero), from));
  EXPECT_LE(answer, 0.1);
  EXPECT_GT(way.z / 2, 2);
  EXPECT_LT(std::abs(way.x), 0.2f);
  // 16 to 22 steps pass: 2 / 16 is 0.125 and 2 / 22 is 0.091.
  EXPECT_NEAR(2.0 / steps, 0.11, 0.02);
  EXPECT_LT(turn, 0.7);
  EXPECT_LT(quarter, 0.5);
  EXPECT_LT(stop, 1);
  Run(1);
  EXPECT_TRUE(IsUpright(hero));
  EXPECT_GT(straightestKnee, -25);  // they bend backwards only
  EXPECT_GT(mostBentKnee, 30);
}

TEST_F(HeroBodyTest, PunchesAsFastAsItIsTold) {
  Hero& hero = AddHero({0, 0.01f, 0});
  Run(1);
  int punches = 0;
  hero.Movement->punching->IsPunching.OnUpdated.Add([&](bool starts) { punches += starts; });
  for (int rhythm : {12, 14, 16}) {  // frames from tap to tap
    for (int i = 0; i < 20 * rhythm; ++i) {
      // Down for the first 3 frames of a beat, then up: at a rhythm of 12, 0.06 s down and 0.18 s
      // up. Each rhythm gets 20 taps.
      hero.Input->Hit.Set(i % rhythm < 3);
      Frame();
    }
    // At least 14 of the 20 taps must become punches. The exchange also sets the counter back to 0
    // for the next rhythm.
    EXPECT_GE(std::exchange(punches, 0), 14) << rhythm;
    Run(0.5);
  }
}

TEST_F(HeroBodyTest, JumpsAndLandsOnItsFeet) {
  Hero& hero = AddHero({0, 0.01f, 0});
  RagdollExtraActions::Create(&hero, {"double_jump"});
  for (bool isRunning : {false, true})
    for (bool isDouble : {false, true}) {
      Stick(hero, isRunning ? 1 : 0, 0);
      Run(1.5);
      Vector3 from = At(hero);
      float highest = 0;
      hero.Input->Jump.Set(true);
      Frame();
      Frame();
      hero.Input->Jump.Set(false);
      // Starts after the two frames of the press, so the time in the air leaves out their 0.04 s.
      double start = Clock::Now();
      auto inAir = [&] { return StateOf(hero) == HeroState::Jump || StateOf(hero) == HeroState::Fall; };
      EXPECT_TRUE(inAir());
      while (inAir() && Clock::Now() - start < 3) {
        // The second press falls between 0.3 and 0.35 s, in mid-air. Without isDouble the button
        // stays up.
        hero.Input->Jump.Set(isDouble && Clock::Now() - start > 0.3 && Clock::Now() - start < 0.35);
        Frame();
        highest = std::max(highest, At(hero).y - from.y);
      }
      double air = Clock::Now() - start;
      float far = Distance(At(hero), from);
      Run(1);
      std::printf("jump%s%s: %.2f m high, %.2f m far, lands after %.2f s, leans %.0f degrees\n",
                  isRunning ? " while walking" : "", isDouble ? ", twice" : "", highest, far, air, Lean(hero));
      EXPECT_GT(highest, 0.8f);
      EXPECT_LT(highest, 1.6f);
      EXPECT_LT(air, 1.2);
      EXPECT_TRUE(IsUpright(hero));
    }
}

TEST_F(HeroBodyTest, ClimbsRampsAndSteps) {
  struct Case {
    const char* name;
    float slope, step;
  };
  for (Case c : {Case{"ramp of 12 degrees", 12, 0}, {"ramp of 20 degrees", 20, 0}, {"step of 10 cm", 0, 0.1f}}) {
    float turn = c.slope * kDegToRad;
    // 5 is half the length of the box, so its near upper edge lies at z = 2 and at the height of
    // the step, whatever the slope. At 20 degrees the middle is 1.71 m up and at z = 6.70.
    BoxCollider* ground =
        AddGround({0, c.step + 5 * std::sin(turn), 2 + 5 * std::cos(turn)}, {4, 2, 10}, {-c.slope, 0, 0});
    Hero& hero = AddHero({0, 0.01f, 0});
    Run(1);
    Stick(hero, 0, 1);
    Run(1);
    Vector3 from = At(hero);
    Run(1);
    std::printf("%s: %.2f m/s\n", c.name, Distance(At(hero), from));
    EXPECT_GT(Distance(At(hero), from), 2) << c.name;
    // The limit is 0.63 for the step, 0.87 for 12 degrees and 1.07 for 20, so a hero that is
    // merely stuck at the foot fails.
    EXPECT_GT(At(hero).y, 0.56f + c.step * 0.7f + std::sin(turn) * 1.5f) << c.name;
    EXPECT_TRUE(IsUpright(hero)) << c.name;
    // The next case builds on the same spot, so both have to be gone before it.
    DestroyNow(hero.GetObject());
    DestroyNow(ground->GetObject());
  }
}

TEST_F(HeroBodyTest, FallsOffALedgeAndGetsUp) {
  AddGround({0, 4, 0}, {4, 4, 4});
  Hero& hero = AddHero({0, 4.01f, 0});
  Run(1);
  Stick(hero, 0, 1);
  Until([&] { return At(hero).z > 2.1f; }, 3);
  Until([&] { return StateOf(hero) == HeroState::Jump; }, 1);  // it still counts as standing for a moment
  EXPECT_LT(Velocity(hero).y, 0);                              // without a kick upwards
  Stick(hero, 0, 0);
  Until([&] { return StateOf(hero) == HeroState::Fall; }, 1);
  Until([&] { return StateOf(hero) == HeroState::Stand; }, 2);
  // Counts from the moment the hero is back in Stand, not from the fall.
  double up = Until([&] { return IsUpright(hero); }, 3);
  Run(0.5);
  std::printf("ledge: upright %.2f s after it touches the ground\n", up);
  EXPECT_TRUE(IsUpright(hero));
  EXPECT_LT(up, 1);
}

TEST_F(HeroBodyTest, GoesLimpAndGetsUp) {
  Hero& hero = AddHero({0, 0.01f, 0});
  Run(1);
  hero.Movement->ragdoll->SetState(HeroState::Unconscious);
  // The elements of a braced list need one common type, hence the cast.
  for (BodyPart* part : {static_cast<BodyPart*>(&hero.Body->Head), &hero.Body->Breast}) part->Push({6, 3, 0});
  Run(3);
  EXPECT_LT(hero.Body->Head.Position().y, 0.5f);
  EXPECT_LT(Length(Velocity(hero)), 0.1f);
  hero.Movement->ragdoll->SetState(HeroState::Fall);
  double up = Until([&] { return IsUpright(hero); }, 2);
  Run(0.5);
  std::printf("knock-out: upright %.2f s after it wakes, gap %.3f\n", up, widestGap);
  EXPECT_TRUE(IsUpright(hero));
  EXPECT_LT(up, 1);
}

TEST_F(HeroBodyTest, TenHeroesFightAllAtOnce) {
  std::vector<Hero*> heroes;
  for (int i = 0; i < 10; ++i) {
    // Ten places, 36 degrees apart, on a circle of radius 2. The crates of the odd ones stand on a
    // circle of radius 4.
    Vector3 place = Euler(0, 36.0f * float(i), 0) * Vector3(0, 0.01f, 2);
    heroes.push_back(&AddHero(place, 0, "h_panda", uint8_t(i + 1)));
    RagdollExtraActions::Create(heroes.back(), {"double_jump", "jump_kick", "throw_objects", "power_punch"});
    if (i % 2) Clone(Resources::Load<Object>("Prefabs/Props/Crate"), place * 2 + Vector3(0, 0.3f, 0), Quaternion());
  }
  // The walls are 1 m thick around 6, so their inner faces are at 5.5. A hero whose position
  // reaches 6 is half-way through one.
  AddGround({6, 10, 0}, {1, 12, 12});
  AddGround({-6, 10, 0}, {1, 12, 12});
  AddGround({0, 10, 6}, {12, 12, 1});
  AddGround({0, 10, -6}, {12, 12, 1});
  int upright = 0, all = 0;
  for (int i = 0; i < 50 * 20; ++i) {
    for (Hero* hero : heroes) {
      if (Random::Int(0, 40) == 0) Stick(*hero, Random::Float(-1, 1), Random::Float(-1, 1));
      hero->Input->Jump.Set(Random::Int(0, 50) == 0);
      hero->Input->Hit.Set(Random::Int(0, 20) == 0);
      hero->Input->Dive.Set(Random::Int(0, 40) == 0);
      if (Random::Int(0, 60) == 0) hero->Input->Lift.Set(!hero->Input->Lift.State);
    }
    Frame();
    for (Hero* hero : heroes) {
      Vector3 at = At(*hero);
      ASSERT_TRUE(std::abs(at.x) < 6 && std::abs(at.z) < 6 && at.y > 0.1f && at.y < 10)
          << at.x << " " << at.y << " " << at.z;
      ++all;
      upright += IsUpright(*hero);
    }
  }
  std::printf("ten heroes: upright %d %%, gap %.3f\n", upright * 100 / all, widestGap);
  // The division drops the fraction, so at least 51 % of the 10000 samples must be upright.
  EXPECT_GT(upright * 100 / all, 50);  // they dive, stoop and lunge, too
  EXPECT_LT(widestGap, 0.3f);
}

}  // namespace
}  // namespace game
