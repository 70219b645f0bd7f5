/*
 * Runs the two clone powers through the common suite, then tests what their clones share and what
 * sets them apart. The tests open a match, call a clone up by pressing ann's Super, let match time
 * run and compare places, losses and scores. A clone's record is there before the clone itself and
 * stays after it, so records and heroes are checked separately. What another peer sees is looked
 * up again on that peer.
 */
#include "CloneMatch.h"
#include "EveryPower.h"
#include "engine/graphics/SkinnedMeshRenderer.h"
#include "match/bots/AI_Attack.h"
#include "match/hero/HeroComponentReferences.h"
#include "match/hero/movement/Movement.h"
#include "match/hero/rig/HeroPhysicsScaler.h"
#include "match/powers/clones/CloneLook.h"
#include "match/powers/clones/ClonePower.h"
#include "match/presentation/camera/CameraTarget.h"

namespace game {
namespace {

bool HasClone(Hero&, Hero&) { return bool(Scenes::Find<CloneLook>()); }

PowerCase CaseOf(const char* heroId) {
  // A clone that lives for 1 s keeps the suite short: 1.5 + 6.5 = 8 s after the use begins,
  // nothing of it may be left.
  return {.heroId = heroId, .shows = HasClone, .lasts = 1.5, .lingers = 6.5, .properties = R"({"maxLifetime": 1})"};
}

INSTANTIATE_TEST_SUITE_P(MirrorClone, EveryPower, testing::Values(CaseOf(CloneMatch::kMirror)));
INSTANTIATE_TEST_SUITE_P(ShadowClone, EveryPower, testing::Values(CaseOf(CloneMatch::kShadow)));

// ---- Both

struct CloneTest : CloneMatch {};

TEST_F(CloneTest, HasRecordsThatAreNoPlayersAndOutliveTheirOwnersHeroes) {
  Begin(kMirror, Watched, 5, R"({"spawnLvl": 12})");
  Respawn();
  Summon();
  ExpectSameRecords();
  for (Peer* peer : {host, bobsPeer})
    peer->In([] {
      // Ann, bob and ann's three clone records make five; only two count as created, and team 1
      // has ann alone.
      EXPECT_EQ(PlayerData::Spawned->Count(), 5);
      EXPECT_EQ(PlayerData::Created->Count(), 2);
      EXPECT_EQ(Teams::GetTeam(1)->Players.Count(), 1);
      PlayerData& last = *PlayerData::FindById("ann_2", true);
      EXPECT_EQ(last.TeamID(), 1);
      EXPECT_EQ(last.Level(), 9);
      EXPECT_EQ(last.PlayerName(), "ann");
    });
  EXPECT_FALSE(CloneNumber(*host, 0)->Status->superpower);

  // Only one clone was called up, so ann_1 has no hero yet; its record must follow her to the new
  // team all the same, and on bob's client too.
  host->In([] { PlayerData::FindById("ann")->SetTeamID(2); });
  Run(0.1);
  EXPECT_EQ(Record(*bobsPeer, "ann_1")->TeamID(), 2);
}

TEST_F(CloneTest, OfANewcomerHasNoNameEither) {
  Begin(kMirror, Bare, 5);
  host->In([] {
    PlayerData::FindById("ann")->SetPlayerName("");
    // These records were made while ann still had a name. With them gone, new ones have to be made
    // from the blank one.
    for (const char* id : {"ann_0", "ann_1", "ann_2"}) PlayerData::FindById(id, true)->NetworkDestroy();
  });
  Respawn();
  Run(0.5);
  EXPECT_FALSE(Record(*host, "ann_0")->IsNamed());
}

TEST_F(CloneTest, RefusesAFourthForFreeUntilOneIsGone) {
  Begin(kMirror, Watched, 5);
  // The energy is filled on the host, but the question is put to the hero on ann's own client, so
  // 0.1 s must pass for the change to arrive there.
  auto isOffered = [&] {
    host->In([&] { ann->Status->SetEnergy(100); });
    Run(0.1);
    Ref<Hero> own = On(*annsPeer, ann);
    return annsPeer->In([&] { return own->Status->superpower->UIReadyToUse(); });
  };
  for (int number : {0, 1, 2}) {
    EXPECT_TRUE(isOffered());
    EXPECT_TRUE(Summon(number));
    EXPECT_LT(EnergyOf(ann), 50);
  }
  EXPECT_FALSE(isOffered());
  // Summon fills the energy before it presses, so 100 afterwards means that the refused press cost
  // nothing.
  Summon();
  EXPECT_EQ(EnergyOf(ann), 100);

  // Takes away the middle one, so that number 1 must be given again while 0 and 2 are still in
  // use.
  host->In([&] { CloneNumber(*host, 1)->Character()->NetworkDestroy(); });
  EXPECT_TRUE(isOffered());
  EXPECT_TRUE(Summon(1));
}

TEST_F(CloneTest, AgesWithoutHealingAndLeavesItsPointsToItsOwner) {
  Begin(kMirror, Bare, 5, R"({"maxLifetime": 8})");
  AddUser("shaman", "h_shaman", 1, {0, 0, 1.2f});
  Ref<Hero> clone = Summon();
  Press(Record(*host, "shaman")->Character()->Hero()->Input->Super);
  host->In([&] { clone->Character()->Data()->SetScore(3); });
  Run(4.4);
  // About 4.5 s after the call half the health must be gone, to within a point, although a
  // teammate has used his power beside the clone.
  EXPECT_NEAR(LossOf(clone), clone->Status->maxHealth / 2.0, 1);
  ASSERT_TRUE(RunUntil([&] { return clone->Status->HealthState() != HealthState::Healthy; }, 5));
  // The fallen clone is still there after 4.8 s and gone after 5.2 s. Its 3 points must move to
  // ann only with its removal, and move rather than be copied, so ann_0 ends with 0.
  Run(4.8);
  ASSERT_TRUE(clone);
  EXPECT_EQ(Record(*host, "ann")->Score(), 0);
  Run(0.4);
  EXPECT_FALSE(clone);
  EXPECT_EQ(Record(*host, "ann")->Score(), 3);
  EXPECT_EQ(Record(*host, "ann_0")->Score(), 0);
}

TEST_F(CloneTest, GetsItsStaminaBack) {
  Begin(kMirror, Bare, 5);
  Ref<Hero> clone = Summon();
  host->In([&] { clone->Status->ConsumeStamina(10); });
  EXPECT_TRUE(RunUntil([&] { return host->In([&] { return clone->Character()->Stamina() > 99; }); }, 6));
}

TEST_F(CloneTest, WearsItsSidesColourInAMaterialOfItsOwn) {
  Begin(kMirror, Dedicated, 5);
  Tap("Super");
  Run(1);
  Peer& late = Join("cat");
  late.In([] { net::NetworkServer::OverrideHeadlessValue(false); });
  Run(0.6);
  auto colourOn = [](Peer& peer, const Ref<Hero>& hero) {
    return peer.In([&] { return hero->Refs->skinnedMeshRenderer->Materials().Last()->MainColor(); });
  };
  // The colour depends on who looks: the same clone is cyan for ann's client and red for bob's.
  EXPECT_EQ(colourOn(*annsPeer, CloneNumber(*annsPeer, 0)), Color(0, 1, 1, 0.65f));
  EXPECT_EQ(colourOn(*bobsPeer, CloneNumber(*bobsPeer, 0)), Color(1, 0, 0, 0.65f));
  EXPECT_EQ(colourOn(late, CloneNumber(late, 0)).a, 0.65f);
  EXPECT_EQ(colourOn(*bobsPeer, On(*bobsPeer, ann)).a, 1);
  // Bob's client has just shown a red clone, so a loaded material that is still cyan there proves
  // that the red was not written into it.
  bobsPeer->In([] { EXPECT_EQ(Resources::Load<Material>("Materials/Snapshot")->MainColor(), Color(0, 1, 1, 0.65f)); });

  EXPECT_TRUE(CloneNumber(*annsPeer, 0)->GetInChildren<CameraTarget>());
  EXPECT_FALSE(CloneNumber(*bobsPeer, 0)->GetInChildren<CameraTarget>());
}

TEST_F(CloneTest, OfAShrunkHeroStandsAtTheUsualSize) {
  Begin(kShadow, Bare, 5);
  // A shadow goes after standing enemies; with bob down it stays near ann, as the last check
  // needs.
  KnockOut(bob);
  host->In([&] {
    Ref<HeroPhysicsScaler> scaler = HeroPhysicsScaler::Get(ann.Get());
    scaler->CreateScaledBody(0.5f);
    scaler->ScaleBody(0.5f, PlaceOf(ann));
  });
  Run(1);
  Ref<Hero> clone = Summon();
  Run(1);
  // A standing hero's pelvis is about 0.56 up. At half size it would be near 0.28, far outside the
  // tolerance.
  EXPECT_NEAR(PlaceOf(clone).y, 0.56f, 0.06f);
  EXPECT_LT(Distance(PlaceOf(clone), PlaceOf(ann)), 0.7f);
}

// These colour, hide or scale their victim, who lacks some of a hero's looks.
struct CloneAsVictim : CloneMatch, testing::WithParamInterface<const char*> {};
INSTANTIATE_TEST_SUITE_P(Powers, CloneAsVictim, testing::Values("h_wolf", "h_penguin", "h_axolotl", "h_dragon"));

TEST_P(CloneAsVictim, KeepsItsLook) {
  armedOpponent.heroId = GetParam();
  // The clone appears 1.5 before ann, which leaves it 1.7 from bob while she is 3.2 away, so it is
  // the nearer victim.
  Begin(kMirror, Watched, 3.2f);
  Ref<Hero> clone = Summon();
  Run(0.3);
  host->In([&] { bob->Status->SetEnergy(100); });
  Press(bob->Input->Super, 0.8);
  Run(6);
  // Proves that bob's power was really used; otherwise an untouched look would pass the checks
  // below.
  EXPECT_LT(EnergyOf(bob), 99);
  Ref<SkinnedMeshRenderer> seen = On(*bobsPeer, clone)->Refs->skinnedMeshRenderer;
  EXPECT_TRUE(seen->IsEnabled());
  for (const Ref<Material>& material : seen->Materials()) {
    EXPECT_EQ(material->MainColor(), Color(1, 0, 0, 0.65f));
    EXPECT_EQ(material->shader->Name(), "MirrorClone");
  }
}

// ---- The mirror's

struct MirrorCloneTest : CloneMatch {};

TEST_F(MirrorCloneTest, DoesWhatItsOwnerDoesAndNothingWithoutHim) {
  Begin(kMirror, Bare, 6);
  Ref<Hero> clone = Summon();
  Vector3 offset = PlaceOf(clone) - PlaceOf(ann);
  EXPECT_LT(Distance(offset, Vector3(1.5f, 0, 0)), 0.2f) << "before her";

  Press(ann->Input->Jump, 0.3);
  EXPECT_GT(PlaceOf(clone).y, 1.2f);
  Run(1);
  ann->Input->Horizontal = -1;
  Run(1);
  // Ann must have gone a good way first, or the unchanged offset would prove nothing.
  EXPECT_LT(PlaceOf(ann).x, kMiddle.x - 2);
  EXPECT_LT(Distance(PlaceOf(clone) - PlaceOf(ann), offset), 0.5f);

  // Her stick is still pushed to -1 when she goes, so the clone must drop the last input it copied
  // instead of running on.
  host->In([&] { ann->Character()->NetworkDestroy(); });
  Run(0.1);
  EXPECT_EQ(clone->Input->Horizontal, 0);
}

// Checks nothing: GoogleTest skips DISABLED_ tests unless told otherwise, and this one only makes
// pictures to look at.
TEST_F(MirrorCloneTest, DISABLED_Film) {
  Begin(kMirror, Hosted, 3);
  Tap("Super");
  Film(3, 0.3);
  Tap("Jump");
  Film(2, 0.3);
  Steer({1, 0});
  Run(0.3);
  Steer({});
  for (int i = 0; i < 4; ++i) {
    Tap("Hit");
    Film(1, 0.04);
    Run(0.2);
  }
  SaveFilm("mirror_clone-fight");
}

TEST_F(MirrorCloneTest, RepeatsATapThatIsOverWithinOneSlowFrame) {
  Begin(kMirror, Bare, 6);
  Ref<Hero> clone = Summon();
  Run(0.5);
  host->In([&] {
    // Press and release both arrive before the first frame, so the button is already up when the
    // clone's turn comes. Copying only whether it is held would miss the jump.
    for (bool isHeld : {true, false}) ann->Input->Jump.Receive(isHeld);
    for (int frame = 0; frame < 4; ++frame) host->world.Frame(0.07);
  });
  EXPECT_GT(PlaceOf(clone).y, 0.75f);
}

TEST_F(MirrorCloneTest, FindsFreeGroundOrElseStepsOutOfItsOwner) {
  Begin(kMirror, Bare, 6);
  AddWall({1.5f, 0.25f, 0}, {1, 0.5f, 1});
  Ref<Hero> onStep = Summon(0);
  Run(1);
  // The block is 0.5 high, so a clone standing on it has its pelvis at 0.5 + 0.56 = 1.06.
  EXPECT_NEAR(PlaceOf(onStep).y, 1.06f, 0.06f);

  host->In([&] { onStep->Character()->NetworkDestroy(); });
  AddWall({1.5f, 1, 0}, {1, 2, 4});
  Frame();
  EXPECT_LT(PlaceOf(Summon(0)).x, PlaceOf(ann).x - 1) << "behind her";

  // Closes the space behind and to both sides; the tall wall in front still stands and the first
  // clone takes up the room behind. With no free spot left, the next clone has to start inside
  // ann.
  AddWall({-1.85f, 1, 0}, {0.1f, 2, 4});
  for (float side : {-1.5f, 1.5f}) AddWall({0, 1, side}, {1, 2, 1});
  Ref<Hero> inside = Summon(1);
  Run(0.5);
  EXPECT_LT(Distance(PlaceOf(inside), PlaceOf(ann)), 0.3f);
  EXPECT_NEAR(PlaceOf(inside).y, 0.56f, 0.06f);
}

// ---- The shadow's

struct ShadowCloneTest : CloneMatch {};

TEST_F(ShadowCloneTest, StepsOutOfItsOwnerAndHuntsEnemiesAlone) {
  Begin(kShadow, Bare, 4);
  Ref<Hero> mate = &AddHero("mate", 1, {-1.2f, 0, 0});
  Vector3 before = PlaceOf(ann);
  Ref<Hero> clone = Summon();
  EXPECT_LT(Distance(PlaceOf(clone), before), 0.3f);
  ASSERT_TRUE(RunUntil([&] { return LossOf(bob) > 0; }, 5));
  // The clone itself is named as the one who hurt bob, so the loss can't be ann's doing.
  EXPECT_EQ(bob->Status->LastDamage.aggressor, clone);
  EXPECT_LT(Distance(PlaceOf(ann), before), 0.3f) << "it has not pushed her";

  KnockOut(bob);
  Run(1.5);
  // The clone's mind sits on its record, not on its hero.
  const AI_Controller& mind = *Record(*host, "ann_0")->Get<AI_Controller>();
  EXPECT_FALSE(mind.Attack->Target) << "it carries nobody off";
  EXPECT_EQ(mind.Difficulty(), Difficulty::Hard);
  EXPECT_EQ(LossOf(ann) + LossOf(mate), 0);
}

TEST_F(ShadowCloneTest, DISABLED_Film) {
  Begin(kShadow, Hosted, 3);
  Tap("Super");
  Film(9, 0.4);
  SaveFilm("shadow_clone-fight");
}

TEST_F(ShadowCloneTest, StartsInItsOwnersMotion) {
  Begin(kShadow, Bare, 6);
  Press(ann->Input->Jump, 0.2);
  Ref<Hero> clone = Summon();
  // She is about 0.3 s into her jump. A clone put on the ground would be near 0.56, so 1.2 shows
  // that it took over her height.
  EXPECT_GT(PlaceOf(clone).y, 1.2f);
  EXPECT_NEAR(PlaceOf(clone).y, PlaceOf(ann).y, 0.25f);
}

TEST_F(ShadowCloneTest, TwoFromOneSpotComeApart) {
  Begin(kShadow, Bare, 6);
  KnockOut(bob);
  // Both start in ann's place and so inside each other. They must come apart without being flung
  // away or falling over, and bob is down so that neither leaves to hunt him.
  Ref<Hero> first = Summon(0), second = Summon(1);
  Run(2);
  for (const Ref<Hero>& clone : {first, second}) {
    EXPECT_NEAR(PlaceOf(clone).y, 0.56f, 0.08f);
    EXPECT_LT(Distance(PlaceOf(clone), PlaceOf(ann)), 2);
  }
  Revive(bob);
  EXPECT_TRUE(RunUntil([&] { return LossOf(bob) > 0; }, 6));
}

}  // namespace
}  // namespace game
