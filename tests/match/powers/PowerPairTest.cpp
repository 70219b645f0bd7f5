/*
 * Sets two heroes with powers against each other in a random but repeatable fight and checks that
 * the host's traces return to what they were before. One integer picks both heroes and seeds the
 * dice. Each round goes through Fight, then calls Recover until three checks in a row find both
 * heroes standing and the traces unchanged, then lets both walk and respawns them. In the fight
 * and the recovery time passes through Play, which looks for broken numbers after each frame.
 */
#include <random>

#include "engine/physics/Physics.h"
#include "engine/world/Random.h"
#include "match/hero/BodyParts.h"
#include "match/hero/Constants.h"
#include "match/hero/power/EnergyConsumer.h"
#include "match/hero/power/Superpower.h"
#include "match/powers/bomber/BomberBomb.h"
#include "support/match/MoveHero.h"
#include "support/match/PowerMatch.h"

namespace game {
namespace {

// One hero for each power. What would last for half a minute is made short.
const std::vector<std::pair<const char*, const char*>> kHeroes = {{"h_alien", nullptr},
                                                                  {"h_axolotl", nullptr},
                                                                  {"h_bomber_bot", nullptr},
                                                                  {"h_bulldog", nullptr},
                                                                  {"h_bunny", nullptr},
                                                                  {"h_chameleon", nullptr},
                                                                  {"h_dragon", nullptr},
                                                                  {"h_ginger_cat", R"({"maxLifetime": 4})"},
                                                                  {"h_gorilla", nullptr},
                                                                  {"h_grumpy_cat", nullptr},
                                                                  {"h_jaguar", R"({"maxLifetime": 4})"},
                                                                  {"h_kangaroo", nullptr},
                                                                  {"h_panda", nullptr},
                                                                  {"h_penguin", nullptr},
                                                                  {"h_racoon", R"({"maxLifetime": 4})"},
                                                                  {"h_shaman", R"({"maxLifetime": 4})"},
                                                                  {"h_shark", nullptr},
                                                                  {"h_turtle", nullptr},
                                                                  {"h_wolf", nullptr}};
const int kCount = int(kHeroes.size());

// Ann and bob press whatever comes to mind, and now and then one of them falls. Afterwards all must be as it was. The
// parameter names both heroes and is the seed.
struct PowerPair : PowerMatch, testing::WithParamInterface<int> {
  static constexpr int kRounds = 3;
  static constexpr Vector3 kAnnsPlace{-2, 0, 0}, kBobsPlace{3.6f, 0, 1};  // once all is over
  static constexpr double kLongestAftermath = 20;                         // seconds

  // mt19937 yields the same numbers with every standard library, which the std distributions do
  // not promise. An added or dropped draw changes all that follows it for the same seed.
  std::mt19937 dice{unsigned(GetParam())};
  std::map<Text, int> payments;  // by player

  // There are a thousand even steps and most itself is not reached: Between(0.1, 4) gives 0.1 to
  // 3.9961, and Chance(0.3) holds for the remainders 0 to 299.
  double Between(double least, double most) { return least + (most - least) * (dice() % 1000) / 1000; }
  bool Chance(double share) { return Between(0, 1) < share; }

  void Adapt(GameModeSettings& rules) override {
    auto bounds = SceneData::Inst()->Settings()->bounds;
    PowerMatch::Adapt(rules);
    SceneData::Inst()->Settings()->bounds = bounds;  // who falls off is gone
  }

  void Meet() {
    // Quotient and remainder of the parameter: with 19 heroes 47 is 2 * 19 + 9, so ann is
    // h_bomber_bot and bob h_grumpy_cat.
    auto [own, ownProperties] = kHeroes[size_t(GetParam() / kCount)];
    auto [other, otherProperties] = kHeroes[size_t(GetParam() % kCount)];
    armedOpponent = {other, otherProperties};
    Begin(own, Bare, 2.5f, ownProperties);
    host->In([&] {
      Random::Restart(uint64_t(GetParam()));
      ModeEventsBase::OnEnergyChanged->Add([this](NetworkCharacter* character, uint8_t, int delta) {
        if (delta < 0) ++payments[character->Data()->PlayerID()];
      });
    });
  }

  void Play(double seconds) {
    // An ASSERT in the lambda leaves only the lambda, hence HasFailure in the condition. After a
    // failure Play returns at once, but Fight still counts its time up and so comes to its end.
    for (; seconds > 0 && !HasFailure(); seconds -= kStep) {
      Frame();
      host->In([] {
        for (Hero& hero : *Hero::Spawned) {
          float sum = hero.Status->Health() + hero.Status->Energy() + hero.Character()->Stamina();
          for (const BodyPart* part : hero.Body->All)
            sum += Length(part->Position() + part->trans->Forward() + part->rigid->Velocity() +
                          part->rigid->AngularVelocity());
          ASSERT_TRUE(std::isfinite(sum)) << hero.HeroId().Str();
        }
      });
    }
  }

  void Improvise(Hero& hero, const Ref<Hero>& opponent) {
    InputState& input = *hero.Input;
    if (hero.Status->Energy() < 75 && Chance(0.3)) hero.Status->SetEnergy(100);
    // A button that is down is likelier to stay down than one that is up is to be pressed, which
    // makes long holds as well as taps. Hit is not down twice in a row, so each time it is a new
    // press.
    input.Super.Set(Chance(input.Super.State ? 0.7 : 0.6));
    input.Hit.Set(!input.Hit.State && Chance(0.6));
    input.Jump.Set(Chance(0.2));
    input.Lift.Set(Chance(0.15));
    input.Dive.Set(Chance(0.05));
    Vector3 here = hero.Body->Pelvis.Position();
    Vector3 goal = opponent && Distance(here, kMiddle) < 3 ? opponent->Body->Pelvis.Position() : kMiddle;
    Vector3 way = Chance(0.25) ? Vector3() : Normalized(goal - here + Vector3(0, 0, float(Between(-0.5, 0.5))));
    input.Horizontal = way.x;
    input.Vertical = way.z;
  }

  void Strike(const Ref<Hero>& hero) {
    if (!hero) return;
    // The second chance is asked only after the first has failed: 35% are knocked out, 0.65 * 0.6
    // = 39% killed and the other 26% destroyed.
    if (Chance(0.35)) return KnockOut(hero);
    if (Chance(0.6)) return Kill(hero);
    host->In([&] { hero->Character()->NetworkDestroy(); });  // as who falls off
  }

  void Fight() {
    double fall = Between(0.1, 4), secondFall = Chance(0.3) ? fall + Between(0, 1) : INFINITY;
    const bool isAnnFirst = Chance(0.5);
    // Taken from fall before that becomes INFINITY, which marks a strike as done. As end lies at
    // least 0.3 s after fall, the first strike always gets its turn; a second one planned for
    // later than end may not.
    const double end = fall + Between(0.3, 1.5);
    for (double time = 0; time < end;) {
      host->In([&] {
        if (ann) Improvise(*ann, bob);
        if (bob) Improvise(*bob, ann);
      });
      double span = Between(0.04, 0.4);
      Play(span);
      time += span;
      if (time > fall) Strike(isAnnFirst ? ann : bob), fall = INFINITY;
      if (time > secondFall) Strike(isAnnFirst ? bob : ann), secondFall = INFINITY;
    }
    host->In([&] {
      for (const Ref<Hero>& hero : {ann, bob})
        if (hero) hero->Input->ResetInput();
    });
  }

  // Below another or beside a wall who was shrunk can't grow. In a match he would walk away.
  void GiveRoom(const Ref<Hero>& hero, Vector3 place) {
    if (!hero || hero->Body->scale >= 1) return;
    const Vector3 way = kMiddle + place + Vector3(0, 0.3f, 0) - hero->Body->Pelvis.Position();
    // Only the distance along the ground decides. Recover comes here every 0.2 s, and a hero
    // already in his place must not be lifted by 0.3 m each time, or he could not come to rest.
    if (Length(way * Vector3(1, 0, 1)) > 0.5f) host->In([&] { MoveHero(*hero, way); });
  }

  // Whoever has survived keeps his hero, and with it whatever may cling to that.
  void Recover() {
    if (!ann) ann = &AddHero("ann", 1, kAnnsPlace);
    if (!bob) bob = &AddHero("bob", 2, kBobsPlace);
    for (const Ref<Hero>& hero : {ann, bob})
      if (hero && hero->Status->HealthState() != HealthState::Dead) Revive(hero);
    GiveRoom(ann, kAnnsPlace);
    GiveRoom(bob, kBobsPlace);
    host->In([] {  // one that nobody comes near waits for ever
      for (BomberBomb& bomb : *BomberBomb::Spawned)
        if (bomb.State() == BomberBomb::BombState::Spawned) bomb.SetState(BomberBomb::BombState::Tiggered);
    });
    Play(0.2);
  }

  bool Stands(const Ref<Hero>& hero) {
    return hero && host->In([&] {
      const BodyParts& body = *hero->Body;
      const LayerMask ground{"Environment", "Dynamic", "Mover"};
      RayHit hit;
      // PhysicsParent is off while a ride has the body. The ground must lie 0.49 to 0.63 m below
      // the pelvis, so a hero who is still shrunk, at about 0.27 m, does not count as standing.
      // The order matters: hit is filled by the ray.
      return hero->Status->HealthState() == HealthState::Healthy && body.PhysicsParent->GetObject()->IsActive() &&
             Physics::Ray(body.Pelvis.Position(), -Vector3::Up(), 1, ground, &hit) &&
             std::abs(hit.distance - 0.56f) < 0.07f && Length(body.Pelvis.rigid->Velocity()) < 1;
    });
  }

  bool CanWalk(const Ref<Hero>& hero) {
    const Vector3 start = hero->Body->Pelvis.Position();
    // A hero who has walked off the edge and is gone has walked too, and the check for null keeps
    // the lambda from reading him. All four directions are measured from the same start.
    auto hasLeft = [&] { return !hero || Distance(hero->Body->Pelvis.Position(), start) > 0.5f; };
    for (Vector2 way : {Vector2(1, 0), Vector2(-1, 0), Vector2(0, 1), Vector2(0, -1)}) {
      hero->Input->Horizontal = way.x;
      hero->Input->Vertical = way.y;
      if (RunUntil(hasLeft, 0.6)) return true;
    }
    return false;
  }

  static std::string Describe(const Ref<Hero>& hero) {
    if (!hero) return "gone";
    Vector3 place = hero->Body->Pelvis.Position();
    return Format("{0} at {1} {2} {3}", hero->HeroId(), place.x, place.y, place.z).Str();
  }
};

TEST_P(PowerPair, LeavesAllAsItWas) {
  Meet();
  const std::string before = Traces(*host);
  for (int round = 0; round < kRounds; ++round) {
    SCOPED_TRACE("round " + std::to_string(round));
    host->In([&] { bob->Status->SetEnergy(100); });
    Fight();
    int calm = 0;
    // About 100 passes of 0.2 s at most. One bad check sets calm back to 0, so a trace that comes
    // and goes, or a hero who still sways, is not taken for settled.
    for (double left = kLongestAftermath; left > 0 && calm < 3 && !HasFailure(); left -= 0.2) {
      Recover();
      calm = Stands(ann) && Stands(bob) && Traces(*host) == before ? calm + 1 : 0;
    }
    ASSERT_EQ(Traces(*host), before) << Describe(ann) << ", " << Describe(bob);
    for (const Ref<Hero>& hero : {ann, bob}) ASSERT_TRUE(Stands(hero)) << Describe(hero);
    for (const Ref<Hero>& hero : {ann, bob}) ASSERT_TRUE(!hero || CanWalk(hero)) << Describe(hero);
    Respawn();
  }
  EXPECT_TRUE(payments["ann"] > 0 || payments["bob"] > 0);
  RecordProperty("payments", Format("{0} {1}", payments["ann"], payments["bob"]).Str());
}

std::string NameOf(const testing::TestParamInfo<int>& pair) {
  return std::string(kHeroes[size_t(pair.param / kCount)].first + 2) + "_against_" +
         (kHeroes[size_t(pair.param % kCount)].first + 2);
}

// Each power takes part once or twice.
std::vector<int> Sample() {
  std::vector<int> pairs;
  // Packed as Meet unpacks it: i = 0 gives 9, h_alien against h_grumpy_cat, and i = 10 wraps round
  // to 10 * 19 + 0 = 190, h_jaguar against h_alien.
  for (int i = 0; i < kCount; i += 2) pairs.push_back(i * kCount + (i + 9) % kCount);
  return pairs;
}

// These ten run by default. The set below holds all 19 * 19 = 361 pairs, a hero against itself
// among them, and its DISABLED_ prefix keeps it out unless disabled tests are asked for.
INSTANTIATE_TEST_SUITE_P(Some, PowerPair, testing::ValuesIn(Sample()), NameOf);
// GTEST_TOTAL_SHARDS and GTEST_SHARD_INDEX split these.
INSTANTIATE_TEST_SUITE_P(DISABLED_All, PowerPair, testing::Range(0, kCount* kCount), NameOf);

}  // namespace
}  // namespace game
