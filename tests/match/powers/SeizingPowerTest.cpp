/*
 * Runs the four powers that take hold of an opponent through common tests: whom they choose, what
 * they cost, and whether the victim is left as before. Each Seizure brings its own question for
 * Holds and properties that make the hold short, with the time after which it must be over. The
 * last two tests use fixed heroes, one for the button's answer to a useless press and one for all
 * four holds on a single victim.
 */
#include "SeizeMatch.h"
#include "match/hero/AimDriver.h"
#include "match/hero/rig/HeroTransformSyncher.h"
#include "match/powers/balloon/BalloonPullTargetController.h"
#include "match/powers/electric/ElectricStrikeTargetController.h"
#include "match/powers/ice/IceBallTargetController.h"
#include "match/powers/shrink/ShrinkRayTargetController.h"
#include "match/presentation/hud/GameUI.h"

namespace game {
namespace {

struct Seizure {
  const char* heroId;
  bool (*holds)(Hero& hero);
  const char* properties;  // so that it is over in
  double seconds;
};
void PrintTo(const Seizure& seizure, std::ostream* out) { *out << seizure.heroId; }

struct SeizingPowerTest : SeizeMatch, testing::WithParamInterface<Seizure> {
  void Begin(Stage stage = Bare) { PowerMatch::Begin(GetParam().heroId, stage, 3, GetParam().properties); }
  bool Holds(const Ref<Hero>& hero) {
    return host->In([&] { return GetParam().holds(*hero); });
  }
};
INSTANTIATE_TEST_SUITE_P(
    All, SeizingPowerTest,
    testing::Values(Seizure{"h_bunny", BalloonPullTargetController::Holds, R"({"pullDuration": 1})", 2},
                    Seizure{"h_wolf", ElectricStrikeTargetController::Holds, R"({"maxInfected": 0, "strikeDamage": 0})",
                            2},
                    Seizure{"h_penguin", IceBallTargetController::Holds, R"({"sustainDuration": 0.5})", 2.4},
                    Seizure{"h_axolotl", ShrinkRayTargetController::Holds, R"({"shrinkDuration": 0.1})", 5.9}));

TEST_P(SeizingPowerTest, TakesTheNearestOpponentWhoIsFreeAndCostsNothingWithoutOne) {
  Begin();
  // Three who are closer than bob at 3 m must be passed over: a mate at 1.2 m, one knocked out at
  // 1.5 m and one hidden from aiming at 2.4 m. Far, at 4.5 m, is the only other choice.
  Ref<Hero> mate = &AddHero("mate", 1, {-1.2f, 0, 0}), down = &AddHero("down", 2, {0, 0, 1.5f});
  Ref<Hero> unseen = &AddHero("unseen", 2, {-2.4f, 0, 0}), far = &AddHero("far", 2, {-4.5f, 0, 0});
  KnockOut(down);
  host->In([&] { AimDriver::AddToIgnored(unseen.Get()); });
  // Refills first, so that any drop below 100 is the price of this use. Bob is held after the
  // first use and far after the second; the third finds nobody and must cost nothing.
  auto use = [&] {
    host->In([&] { ann->Status->SetEnergy(100); });
    Press(ann->Input->Super);
    Run(0.06);
    return EnergyOf(ann) < 100;
  };

  EXPECT_TRUE(use() && Holds(bob));
  EXPECT_FALSE(Holds(far));
  EXPECT_GT(ann->Body->RightHand.Position().x, ann->Body->Breast.Position().x + 0.3f) << "her arm points at him";
  EXPECT_TRUE(use() && Holds(far));
  EXPECT_FALSE(use());
  EXPECT_FALSE(Holds(mate) || Holds(down) || Holds(unseen) || Holds(ann));
}

TEST_P(SeizingPowerTest, WithoutTeamsEverybodyIsAnOpponent) {
  Begin();
  // Team 0 stands for no team: two heroes who share it must not be taken for mates.
  for (const char* id : {"ann", "bob"}) host->In([&] { PlayerData::FindById(id)->SetTeamID(0); });
  Press(ann->Input->Super);
  EXPECT_TRUE(Holds(bob));
  EXPECT_FALSE(Holds(ann));
}

TEST_P(SeizingPowerTest, TwoUsersOnOneVictimLeaveItAsItWas) {
  Begin();
  Ref<Hero> cat = &AddUser("cat", GetParam().heroId, 1, {-1.5f, 0, 0}, 90);
  const std::string before = Traces(*host);
  // Cat's button goes down before ann's press and comes up after it, so both powers aim at bob at
  // nearly the same time. One hold must end cleanly without the other leaving anything behind.
  Set(cat->Input->Super, true);
  Press(ann->Input->Super);
  Set(cat->Input->Super, false);
  ASSERT_TRUE(Holds(bob));
  Run(GetParam().seconds);
  EXPECT_FALSE(Holds(bob));
  EXPECT_EQ(Traces(*host), before);
  EXPECT_TRUE(bob->Body->Pelvis.rigid->useGravity);

  host->In([&] { cat->Status->SetEnergy(100); });
  Press(cat->Input->Super);
  EXPECT_TRUE(Holds(bob)) << "and he can be seized again";
  // He is destroyed in the middle of a hold, and the run after it gives the power time to notice
  // that its victim has gone.
  host->In([&] { bob->Character()->NetworkDestroy(); });
  Run(0.4);
}

// Any other error line fails it.
TEST_P(SeizingPowerTest, AClientMayLeaveAndJoinInTheMiddle) {
  Begin(Watched);
  // Cat is closer than bob, 2 m against 3, and so becomes the victim. She doesn't belong to the
  // client that leaves, so the hold has to outlast its absence.
  Ref<Hero> cat = &AddHero("cat", 2, {-2, 0, 0});
  Press(ann->Input->Super);
  Run(0.4);
  bobsPeer->ExpectLine("Nobody leads to the menu");  // the stage has no menu to return to
  bobsPeer->In([&] { bobsPeer->manager->StopClient(); });
  Run(0.1);
  Connect(*bobsPeer);
  ASSERT_TRUE(RunUntil([&] { return bool(On(*bobsPeer, cat)); }, 0.5));
  ASSERT_TRUE(Holds(cat));
  for (int hit = 0; hit < 3; ++hit) Hurt(cat);
  // The time already spent is subtracted: 0.4 s and 0.1 s of running and three hits of 0.12 s make
  // 0.86 s. With 0.8 taken off, at least 0.06 s more than the full time has passed, and
  // reconnecting adds to it.
  Run(GetParam().seconds - 0.8);
  EXPECT_FALSE(Holds(cat));
}

TEST_P(SeizingPowerTest, WhoJoinsMeanwhileSeesItAndItsUserAnswersForIt) {
  const std::string hero = GetParam().heroId;
  if (hero == "h_wolf") return;  // over before anybody has joined
  // The fixture's own Begin would pass the shortened properties, and the hold might be over before
  // the late client is there.
  PowerMatch::Begin(GetParam().heroId, Watched);
  Press(ann->Input->Super);
  Run(hero == "h_axolotl" ? 3.6 : 2);
  Peer& late = JoinLate(2);
  Run(0.2);
  Ref<Hero> seen = On(late, bob), known = On(*bobsPeer, bob);
  EXPECT_TRUE(late.In([&] { return GetParam().holds(*seen); }));
  EXPECT_EQ(seen->Syncher()->Scale(), known->Syncher()->Scale());
  const float head = known->Syncher()->RenderRig->head->Position().y;
  EXPECT_NEAR(seen->Syncher()->RenderRig->head->Position().y, head, 0.1);
  // Ann is answerable for whatever befalls bob while he is lifted or frozen, but not for having
  // shrunk him.
  EXPECT_EQ(host->In([&] { return bob->Status->WhoBroughtItIntoDanger() == ann; }), hero != "h_axolotl");
}

using SeizedByAllTest = SeizeMatch;

TEST_F(SeizedByAllTest, TheButtonShakesWhenAPressHasDoneNothing) {
  Begin("h_wolf", Dedicated);
  Ref<Transform> icon =
      annsPeer->In([] { return GameUI::Inst()->GetTransform()->FindChild("Fight/Hud/Controls/Super/Icon"); });
  auto shakes = [&] {
    Tap("Super");
    return RunUntil([&] { return icon->LocalRotation() != Quaternion(); }, 0.8);
  };
  EXPECT_FALSE(shakes());
  // With a full store only the lack of a free victim can make the second press fail, and that is
  // the case in which the icon must turn.
  host->In([&] { ann->Status->SetEnergy(100); });
  EXPECT_TRUE(shakes()) << "he is under current already";
}

TEST_F(SeizedByAllTest, ShrunkFrozenStruckAndLiftedAtOnceHeComesOutWhole) {
  Begin("h_axolotl", Watched, 3, R"({"shrinkDuration": 0.5})");
  std::vector<Ref<Hero>> users;
  for (const char* heroId : {"h_penguin", "h_bunny", "h_wolf"})
    users.push_back(&AddUser(heroId, heroId, 1, {2 - 1.5f * float(users.size()), 0, 1.3f}));
  const std::string before = Traces(*host) + Traces(*bobsPeer);
  Press(ann->Input->Super);
  // Long enough for the ray to arrive and bob to reach half his size, so the other three seize a
  // body that is already small.
  Run(2.4);
  for (const Ref<Hero>& user : users) Press(user->Input->Super, 0.45);  // the bolt last: it pops balloons
  EXPECT_TRUE(bob->Body->scale == 0.5f && IsHeldBy<IceBallTargetController>(bob) &&
              IsHeldBy<ElectricStrikeTargetController>(bob) && IsHeldBy<BalloonPullTargetController>(bob));
  for (int hit = 0; hit < 3; ++hit) Hurt(bob);
  Run(3);
  EXPECT_EQ(Traces(*host) + Traces(*bobsPeer), before);
  // Each part is asked, not just the pelvis, since a hold may switch gravity off for any of them
  // and he would then drift.
  for (BodyPart* part : bob->Body->All) EXPECT_TRUE(part->rigid->useGravity);
  EXPECT_LT(bob->Body->Pelvis.Position().y, 1);
}

}  // namespace
}  // namespace game
