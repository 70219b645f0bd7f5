/*
 * Puts whole puppets into a simulated world and checks that they stand, jump, punch, fall and get
 * up without coming apart. The fixture hooks into each frame: before the step every hero gets its
 * standing forces, after it the knees and some joints are measured. A test therefore only adds
 * heroes, runs frames and reads the extremes gathered so far. These extremes take in everything
 * since the test began unless the test resets them.
 */
#include "PhysicsTest.h"
#include "engine/world/Frame.h"
#include "support/Puppet.h"
#include "support/Sketch.h"

namespace engine {
namespace {

using namespace puppet;

// Whole bodies under the forces that keep a hero on its feet.
struct HeroBodyTest : PhysicsTest {
  using Hero = Puppet<EngineParts>;
  // Held by pointer, so that a reference from AddHero stays good when a second hero makes the
  // vector grow.
  std::vector<std::unique_ptr<Hero>> heroes;
  // They start at the wrong ends on purpose: the first knee measured pulls straightest down from
  // 90 and mostBent up from 0.
  float straightest = 90, mostBent = 0;  // of all knees, in degrees backwards
  float widestGap = 0;                   // of all joints

  HeroBodyTest() : PhysicsTest(WithContent()) {
    Floor();
    Frame::OnBeforeStep->Add([this] {
      for (auto& hero : heroes) hero->Stand();
    });
    Frame::OnStepped->Add([this] {
      for (auto& hero : heroes) Measure(hero->parts);
    });
  }
  Hero& AddHero(Vector3 position) { return *heroes.emplace_back(std::make_unique<Hero>(EngineParts(position))); }

  void Measure(const EngineParts& parts) {
    for (int femur : {LeftFemur, RightFemur}) {
      int knee = femur == LeftFemur ? LeftKnee : RightKnee;
      Vector3 right = -parts.bodies[size_t(femur)]->GetTransform()->Right();  // its bone hangs upside down
      // Signed about the hero's right, so a knee that gives way forwards counts below 0 and shows
      // in straightest.
      float bend = SignedAngle(parts.Up(femur), parts.Up(knee), right);
      straightest = std::min(straightest, bend);
      mostBent = std::max(mostBent, bend);
    }
    // Each part should sit at this length along its parent's up direction. A hand exactly 0.2
    // above the origin of its arm has a gap of 0, and whatever it strays from there is the gap.
    for (auto [part, parent, length] : {std::tuple(LeftHand, LeftArm, 0.2f),
                                        {RightHand, RightArm, 0.2f},
                                        {LeftFoot, LeftKnee, 0.2226f},
                                        {Head, Breast, 0.235f}})
      widestGap = std::max(widestGap, Distance(parts.At(part), parts.At(parent) + parts.Up(parent) * length));
  }
  static bool IsUpright(const Hero& hero) {
    // Both are needed: the first allows the breast to lean about 45 degrees (the cosine of 45.6 is
    // 0.7), the second rules out a body folded up with its head down at the pelvis.
    return hero.parts.Up(Breast).y > 0.7f && hero.parts.At(Head).y - hero.parts.At(Pelvis).y > 0.25f;
  }

  void Draw(Sketch& sketch, Vector3 middle) {
    sketch.Draw(middle, [&](const Collider& collider) -> std::optional<Color> {
      for (size_t i = 0; i < heroes.size(); ++i) {
        const auto& bodies = heroes[i]->parts.bodies;
        // A body that is not this hero's gives the index past the end, and the search goes on with
        // the next hero. What belongs to no hero ends at nullopt.
        long part = std::find(bodies.begin(), bodies.end(), collider.Body()) - bodies.begin();
        if (part == Anchor || part == kPartCount) continue;
        if (part == Sphere) return Color(0.4f, 0.7f, 0.4f);
        if (part == Pelvis || part == LeftFemur || part == RightFemur) return Color(0.35f, 0.35f, 0.45f);
        if (part == Breast || part == Middle) return i ? Color(0.85f, 0.3f, 0.25f) : Color(0.25f, 0.35f, 0.85f);
        return Color(0.95f, 0.7f, 0.5f);
      }
      return std::nullopt;
    });
  }
};

TEST_F(HeroBodyTest, StandsForAMinute) {
  Hero& hero = AddHero({0, 0.02f, 0});
  Run(2);
  Vector3 start = hero.parts.At(Breast);
  // The first two seconds are for settling and do not count. With the 58 that follow they make up
  // the minute.
  widestGap = 0;
  float farthest = 0;
  for (int i = 0; i < 58; ++i) {
    Run(1);
    farthest = std::max(farthest, Distance(hero.parts.At(Breast), start));
    ASSERT_TRUE(IsUpright(hero));
  }
  EXPECT_LT(farthest, 0.2f);
  EXPECT_LT(widestGap, 0.02f);
}

TEST_F(HeroBodyTest, JumpsAndLandsOnItsFeet) {
  Hero& hero = AddHero({0, 0.02f, 0});
  Sketch sketch("body-jump", 3);
  Run(1);
  // Heights are taken from where the pelvis rests after a second of standing, so the limits below
  // are the height of the jump itself.
  float start = hero.parts.At(Pelvis).y, highest = 0;
  hero.Jump();
  for (int i = 0; i < 75; ++i) {
    Frame();
    highest = std::max(highest, hero.parts.At(Pelvis).y - start);
    if (i % 4 == 0) Draw(sketch, {0, 1.2f, 0});
  }
  EXPECT_GT(highest, 0.8f);
  EXPECT_LT(highest, 1.6f);
  EXPECT_TRUE(IsUpright(hero));
}

TEST_F(HeroBodyTest, StrikesAnotherThatFallsAndGetsUp) {
  Hero &hero = AddHero({0, 0.02f, 0}), &other = AddHero({0, 0.02f, 1});
  Sketch sketch("body-strike", 3);
  Run(1);
  // The cast is unchecked: the right hand must have a sphere for its collider.
  auto& fist = static_cast<SphereCollider&>(*hero.parts.ColliderOf(RightHand));
  fist.radius = 0.085f * 2.5f;
  float fastest = 0;
  for (int i = 0; i < 7; ++i) {
    // Aimed anew in each frame, since both the fist and its target move.
    hero.Punch(Normalized(other.parts.At(Middle) - hero.parts.At(RightHand)));
    Frame();
    // The other hero stands a metre along z, so speed towards it is speed in z.
    fastest = std::max(fastest, hero.parts.bodies[RightHand]->Velocity().z);
    Draw(sketch, {0, 0.7f, 0.8f});
  }
  fist.radius = 0.085f;
  EXPECT_GT(fastest, 4);
  EXPECT_TRUE(IsUpright(hero));

  other.isLimp = true;
  for (int part : {Head, Breast}) other.parts.Push(part, {0, 5, 12});
  for (int i = 0; i < 150; ++i) {
    Frame();
    if (i % 15 == 0) Draw(sketch, {0, 0.7f, 0.8f});
  }
  EXPECT_FALSE(IsUpright(other));
  EXPECT_LT(other.parts.At(Head).y, 0.5f);
  other.isLimp = false;
  for (int i = 0; i < 100; ++i) {
    Frame();
    if (i % 8 == 0) Draw(sketch, {0, 0.7f, 0.8f});
  }
  EXPECT_TRUE(IsUpright(other));
  EXPECT_TRUE(IsUpright(hero));

  // Nothing was reset, so these cover both heroes through punch, fall and getting up. That is why
  // the gap may be 0.25 here but only 0.02 in quiet standing.
  EXPECT_GT(straightest, -25);  // knees bend backwards only
  EXPECT_GT(mostBent, 30);
  EXPECT_LT(widestGap, 0.25f);
}

}  // namespace
}  // namespace engine
