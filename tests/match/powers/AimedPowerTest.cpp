/*
 * Checks two powers that are drawn with Super and then fired with Hit at the target they have
 * picked. Both go through the checks shared by all powers, then through WeaponTest, where a table
 * gives each one's reach, damage and price. Ann is the shooter and bob the opponent. Paid, Lost
 * and Target read energy, health and aim in the host's world, which decides them. Paid assumes
 * that she started with 100 energy.
 */
#include "EveryPower.h"
#include "match/hero/AimDriver.h"
#include "match/hero/movement/PunchAction.h"
#include "match/hero/rig/SkinElement.h"
#include "match/powers/bananagun/Bananagun.h"
#include "match/powers/bananagun/BananagunProjectile.h"
#include "match/powers/springpunch/SpringPunch.h"
#include "match/powers/springpunch/SpringPunchFX.h"
#include "support/match/HeroStage.h"
#include "support/net/Hex.h"

namespace game {
namespace {

// Either glove will do, as long as it comes within 1.2 of the opponent's breast.
bool AGloveArrives(Hero& user, Hero& opponent) {
  SpringPunchFX& fx = *user.Status->superpower->Get<SpringPunchFX>();
  for (const Ref<SkinElement>& glove : {fx.leftGlove, fx.rightGlove})
    if (Distance(glove->GetTransform()->Position(), opponent.BreastPosition()) < 1.2f) return true;
  return false;
}

bool ABananaArrives(Hero&, Hero& opponent) {
  // There is no banana before the shot, so the search may come back empty.
  Ref<BananagunProjectile> banana = Scenes::Find<BananagunProjectile>();
  return banana && Distance(banana->GetTransform()->Position(), opponent.BreastPosition()) < 1;
}

// Super alone only draws the weapon, so both cases need a press of Hit before anything arrives.
INSTANTIATE_TEST_SUITE_P(SpringPunch, EveryPower,
                         testing::Values(PowerCase{
                             .heroId = "h_kangaroo", .shows = AGloveArrives, .lasts = 0.4, .needsHit = true}));
INSTANTIATE_TEST_SUITE_P(Bananagun, EveryPower,
                         testing::Values(PowerCase{
                             .heroId = "h_gorilla", .shows = ABananaArrives, .lasts = 0.4, .needsHit = true}));

struct Weapon {
  const char* heroId;
  float reach, damage;  // times the hero's attack
  // Energy for one shot, and for one that a wall stops: the glove then costs nothing, the banana
  // its full 10.
  float price, priceWhenBlocked;
};
// GoogleTest finds this by the type's namespace and names the failing case by its hero instead of
// dumping raw bytes.
void PrintTo(const Weapon& weapon, std::ostream* out) { *out << weapon.heroId; }

struct AimedPowerTest : PowerMatch {
  // Super stays held afterwards, and half a second lets the weapon come out and pick a target.
  void Draw() {
    Set(ann->Input->Super, true);
    Run(0.5);
  }
  float Paid() {
    return host->In([&] { return 100 - ann->Status->Energy(); });
  }
  float Lost(Hero& hero) {
    return host->In([&] { return hero.Status->maxHealth - hero.Status->Health(); });
  }
  Hero* Target() {
    return host->In([&] { return PowerOf<AimedPower>(ann).ShownTarget(); });
  }
};
struct WeaponTest : AimedPowerTest, testing::WithParamInterface<Weapon> {};
INSTANTIATE_TEST_SUITE_P(Both, WeaponTest,
                         testing::Values(Weapon{"h_kangaroo", 5, 2, 12, 0}, Weapon{"h_gorilla", 7, 1, 10, 10}));

TEST_P(WeaponTest, StrikesAfterItsFlightAndThrowsTheVictimBack) {
  Begin(GetParam().heroId, Bare, 3);
  // A teammate stands on the line between ann and bob. The shot has to pass her and leave her
  // unhurt.
  Hero& cat = AddHero("cat", 1, {1.5f, 0, 0});
  Draw();
  EXPECT_EQ(Paid(), 0);
  float stood = HeroStage::At(*bob).x;
  Press(ann->Input->Hit, 0.1);
  // The price is due at once, while the damage waits for the flight: nothing is lost at 0.1
  // seconds, and all of it by 0.24.
  EXPECT_EQ(Paid(), GetParam().price) << "a friend is not in the way";
  EXPECT_EQ(Lost(*bob), 0);
  Run(0.14);
  // For the kangaroo this is twice her attack value, for the gorilla once.
  EXPECT_NEAR(Lost(*bob), Record(*host, "ann")->AttackValue * GetParam().damage, 0.01);
  EXPECT_TRUE(bob->Status->LastDamage.aggressor == ann);
  EXPECT_EQ(Lost(cat), 0);
  Run(0.3);
  EXPECT_GT(host->In([&] { return HeroStage::At(*bob).x; }), stood + 0.3f);
  EXPECT_EQ(Paid(), GetParam().price) << "and earns nothing";
}

TEST_P(WeaponTest, OutlastsDizziness) {
  Begin(GetParam().heroId, Hosted);
  auto isDrawn = [&] { return PowerOf<AimedPower>(ann).IsDrawn(); };
  Run(2);  // before that nobody gets dizzy
  Tap("Super");
  ASSERT_TRUE(RunUntil(isDrawn, 0.5));
  // A critical hit makes her dizzy, and the weapon goes away. It must come back without another
  // press, and the next Super puts it away for good.
  host->In([&] { ann->Status->AddDamage(DamageInfo::Create(bob, DamageType::LeftPunch, DamageFlags::Critical, 5)); });
  EXPECT_TRUE(RunUntil([&] { return !isDrawn(); }, 0.5));
  EXPECT_TRUE(RunUntil(isDrawn, 1.5));
  Tap("Super");
  EXPECT_TRUE(RunUntil([&] { return !isDrawn(); }, 0.5));
}

TEST_P(WeaponTest, AWallOrARaisedLiftStopsIt) {
  Begin(GetParam().heroId);
  Object* wall = host->In([] {
    return HeroStage::AddGround(kMiddle + Vector3(1.8f, 3, 0), {0.3f, 3, 2})->GetObject();
  });
  Draw();
  // The same wall is tried on both layers. Energy is refilled each time, so Paid shows the price
  // of a single shot.
  for (const char* layer : {"Environment", "Mover"}) {
    host->In([&] {
      wall->SetLayer(Layers::Index(layer));
      ann->Status->SetEnergy(100);
    });
    Press(ann->Input->Hit);
    Run(0.5);
    EXPECT_EQ(Paid(), GetParam().priceWhenBlocked) << layer;
    EXPECT_EQ(Lost(*bob), 0) << layer;
  }
}

TEST_P(WeaponTest, AimsAtTheNearestWhomItCanSeeAndReach) {
  Begin(GetParam().heroId, Bare, 2);
  // Stands on the other side from bob and 0.3 inside the reach, at -4.7 for a reach of 5. Bob at 2
  // is nearer and comes first, until he is ignored.
  Hero& near = AddHero("cat", 2, {0.3f - GetParam().reach, 0, 0});
  Draw();
  EXPECT_EQ(Target(), bob.Get());
  host->In([&] { AimDriver::AddToIgnored(bob.Get()); });
  Run(0.4);
  EXPECT_EQ(Target(), &near);

  Set(ann->Input->Super, false);
  // Now 0.3 beyond the reach, at -5.3. With nobody to aim at, a press of Hit fires nothing and
  // costs nothing.
  AddHero("cat", 2, {-0.3f - GetParam().reach, 0, 0});
  Set(ann->Input->Super, true);
  Press(ann->Input->Hit);
  EXPECT_EQ(Target(), nullptr);
  EXPECT_EQ(Paid(), 0);
}

TEST_P(WeaponTest, IsPutAwayWhenAShotCantBePaid) {
  Begin(GetParam().heroId);
  // Enough for two shots, such as 24 at a price of 12. One shot leaves 12, and with exactly one
  // price left the weapon is expected to be away.
  host->In([&] { ann->Status->SetEnergy(2 * GetParam().price); });
  Set(ann->Input->Super, true);
  Press(ann->Input->Hit);  // both at once, as bots do
  EXPECT_EQ(Paid(), 100 - GetParam().price);
  EXPECT_FALSE(PowerOf<AimedPower>(ann).IsDrawn());
}

TEST_F(AimedPowerTest, PistolsPointAtTheTargetAndTakeTurns) {
  Begin("h_gorilla");
  std::string hands;
  PowerOf<Bananagun>(ann).onShoot.Add([&](bool isRight) { hands += isRight ? "R" : "L"; });
  // Bob takes no damage during the test, so the shots don't disturb him as a target.
  host->In([&] { bob->Status->ignoreDamageUntil = 99; });
  Draw();
  host->In([&] {
    for (BodyPart* arm : {&ann->Body->LeftArm, &ann->Body->RightArm})
      EXPECT_GT(Dot(arm->trans->Up(), Normalized(bob->Body->Head.Position() - arm->Position())), 0.9f);
  });
  // Six presses in about half a second give two shots, the right hand first; the others come too
  // early. None of them may turn into a plain punch.
  for (int press = 0; press < 6; ++press) {
    Press(ann->Input->Hit, 0.04);
    EXPECT_FALSE(ann->Movement->punching->IsPunching);
    Run(0.04);
  }
  EXPECT_EQ(hands, "RL");
}

TEST_F(AimedPowerTest, SendsWhatChangedAfterTheBasesMask) {
  Begin("h_kangaroo");
  Set(ann->Input->Super, true);
  host->In([&] {
    SpringPunch& power = PowerOf<SpringPunch>(ann);
    // Clearing first leaves just what the physics step changes.
    power.ClearChanges();
    power.OnPhysicsStep();
    net::Writer writer;
    power.WriteState(writer, false);
    // Each 18 is a mask with two bits set, the base's and then the power's own. The two values
    // follow: 01, and the target as a controller number, which must stay below 10 for this text to
    // match.
    EXPECT_EQ(Hex(writer.Bytes()), "18 18 01 0" + std::to_string(bob->Character()->ControllerID()));
  });
}

}  // namespace
}  // namespace game
