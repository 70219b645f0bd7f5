/*
 * Checks bombs that lie in wait, catch fire when an opponent comes near, blow up and return to a
 * shared stock of idle ones. Most tests lay a bomb directly, without a throw and its price, then
 * move it into or out of reach and wait for its state to change. Others press Super to follow the
 * real throw. Bombs lists those of one peer's world, and the tests rely on its order to tell them
 * apart. An idle bomb stays in that list, so its length counts objects, not burning bombs.
 */
#include "match/powers/bomber/Bomber.h"

#include "EveryPower.h"
#include "SeizeMatch.h"
#include "engine/graphics/MeshRenderer.h"
#include "engine/graphics/Particles.h"
#include "match/hero/InteractableObject.h"
#include "match/hero/movement/Movement.h"
#include "match/hero/rig/HeroTransformSyncher.h"
#include "match/powers/bomber/BomberBomb.h"
#include "match/presentation/camera/SuperCoolEffect.h"

namespace game {
namespace {

using BombState = BomberBomb::BombState;

bool HasLitBomb(Hero&, Hero&) {
  // A bomb counts as lit when its mesh is shown and its first particle system has live particles.
  for (BomberBomb& bomb : *BomberBomb::Spawned)
    if (bomb.GetInChildren<MeshRenderer>()->IsEnabled() && bomb.GetInChildren<ParticleSystem>()->ParticleCount() > 0)
      return true;
  return false;
}

INSTANTIATE_TEST_SUITE_P(Bomber, EveryPower,
                         testing::Values(PowerCase{.heroId = "h_bomber_bot",
                                                   .shows = HasLitBomb,
                                                   .lasts = 1,
                                                   .lingers = 3,
                                                   .properties = R"({"explosionDelay": 0.6})"}));

struct BomberTest : SeizeMatch {
  static constexpr Vector3 kAside{-5, 0.3f, 0};  // out of everybody's reach

  static std::vector<Ref<BomberBomb>> Bombs(Peer& peer) {
    // Each peer has its own Spawned list, so the search must run inside that peer's world.
    return peer.In([] {
      std::vector<Ref<BomberBomb>> bombs;
      for (BomberBomb& bomb : *BomberBomb::Spawned) bombs.push_back(&bomb);
      return bombs;
    });
  }
  void Lay(const Ref<Hero>& user, Vector3 place) {
    host->In([&] { BomberBomb::Spawn(&PowerOf<Bomber>(user), kMiddle + place, {}); });
  }
  void Move(const Ref<BomberBomb>& bomb, Vector3 place) {
    host->In([&] { bomb->GetTransform()->SetPosition(kMiddle + place); });
  }
  // Returns as soon as the state is seen. Where a test expects false, the whole time passes, which
  // also moves the scene on by that much.
  bool Becomes(const Ref<BomberBomb>& bomb, BombState state, double within) {
    return RunUntil([&] { return bomb->State() == state; }, within);
  }
};

TEST_F(BomberTest, WaitsForAHealthyOpponentThenBlowsOpponentsAndPropsAway) {
  Begin("h_bomber_bot", Bare, 4.2f);
  // A teammate and a knocked-out opponent lie close to the bomb, and so does ann. None of them may
  // set it off in 2.5 seconds.
  Ref<Hero> mate = &AddHero("mate", 1, {-1.5f, 0, 0.8f}), fallen = &AddHero("fallen", 2, {-2, 0, -0.6f});
  KnockOut(fallen);
  Lay(ann, {-0.8f, 0.3f, 0});
  Ref<BomberBomb> bomb = Bombs(*host)[0];
  EXPECT_FALSE(Becomes(bomb, BombState::Tiggered, 2.5));

  Ref<Transform> crate = host->In([] {
    return Clone(Resources::Load<Object>("Prefabs/Props/Crate"), kMiddle + Vector3(2.4f, 0.3f, 0.9f), Quaternion())
        ->GetTransform();
  });
  // Bob stands at 4.2, so this brings the bomb within 1.3 of him, and it lights almost at once.
  Move(bomb, {2.9f, 0.3f, 0});
  ASSERT_TRUE(Becomes(bomb, BombState::Tiggered, 0.1));
  // Puts the teammate beside the burning bomb, to show that the blast spares her.
  mate = &AddHero("mate", 1, {2, 0, -0.6f});
  // Nothing may happen for 1.4 seconds, and the next wait allows 0.2 more, so the fuse is pinned
  // between the two.
  EXPECT_FALSE(Becomes(bomb, BombState::Idle, 1.4));
  EXPECT_EQ(LossOf(bob), 0);
  Move(bomb, {3.2f, 0.28f, 0});
  // Read just before the blast, so that earlier shoves don't count as its work.
  Vector3 crateBefore = crate->Position();
  ASSERT_TRUE(Becomes(bomb, BombState::Idle, 0.2));
  EXPECT_NEAR(LossOf(bob), 2 * Record(*host, "ann")->AttackValue, 1);
  EXPECT_EQ(bob->Status->LastDamage.aggressor, ann);
  EXPECT_NEAR(host->In([&] { return bob->Movement->disableUntil - Clock::Now(); }), 1.5, 0.05);
  EXPECT_EQ(LossOf(ann) + LossOf(mate), 0);
  // The push shows in the body's velocity only after a frame has run.
  Frame();
  EXPECT_GT(Length(bob->Body->Pelvis.rigid->Velocity()), 5);
  Run(0.3);
  EXPECT_GT(Distance(crate->Position(), crateBefore), 1);
}

TEST_F(BomberTest, LandsAheadAndStaysThere) {
  // Bob is behind her, so nobody ahead catches the bomb or sets it off.
  Begin("h_bomber_bot", Bare, -3);
  Press(ann->Input->Super);
  Run(2);
  Vector3 place = Bombs(*host)[0]->GetTransform()->Position() - kMiddle;
  EXPECT_NEAR(place.x, 3.7f, 1);
  EXPECT_NEAR(place.y, 0.26f, 0.05f) << "it has grown";
  EXPECT_GT(Bombs(*host)[0]->GetTransform()->Up().y, 0.9f);
  // The throw has cost 30 of her 100 energy.
  EXPECT_NEAR(EnergyOf(ann), 70, 0.1);
}

TEST_F(BomberTest, StrikesWhomItHitsInFlightWithoutKillingHim) {
  // He stands so close that the bomb strikes him in flight. That hurts as a thrown object, without
  // the explosion.
  Begin("h_bomber_bot", Bare, 1.6f);
  Press(ann->Input->Super);
  ASSERT_TRUE(RunUntil([&] { return LossOf(bob) > 0; }, 0.5));
  EXPECT_EQ(bob->Status->LastDamage.damageType, DamageType::ThrownObject);
  EXPECT_EQ(bob->Character()->HealthState(), HealthState::Healthy);
}

TEST_F(BomberTest, TheRingOfALitOneTellsWhoseItIs) {
  Begin("h_bomber_bot", Watched);
  Lay(ann, kAside);
  // She joins after the bomb was laid, so her peer has to learn of it from the state sent to
  // newcomers.
  Peer& mate = JoinLate(1);
  Ref<BomberBomb> bomb = Bombs(*host)[0];
  Move(bomb, {3, 0.3f, 0});
  ASSERT_TRUE(Becomes(bomb, BombState::Tiggered, 0.5));
  Run(0.1);
  auto ring = [&](Peer& peer) {
    // The ring is the second particle system. Its colour depends on who looks: more red for bob,
    // an opponent, and more blue for a teammate.
    return peer.In([&] { return Bombs(peer)[0]->GetAllInChildren<ParticleSystem>()[1]->Settings().startColor.max; });
  };
  EXPECT_GT(ring(*bobsPeer).r, ring(*bobsPeer).b);
  EXPECT_LT(ring(mate).r, ring(mate).b);
}

TEST_F(BomberTest, EachPlayerHasSoManyAtATimeAndAllShareTheIdleOnes) {
  Begin("h_bomber_bot", Bare, 4, R"({"maxSpawnedCount": 2})");
  Lay(ann, kAside);
  Lay(ann, kAside + Vector3(1, 0, 0));
  // The limit goes with the player's record, so a new hero doesn't get two fresh bombs. The press
  // is refused and costs nothing.
  Respawn();
  Press(ann->Input->Super);
  EXPECT_EQ(EnergyOf(ann), 100) << "those of her last hero count";
  ASSERT_EQ(Bombs(*host).size(), 2u);

  // Far below the arena the bomb goes idle, which frees one of her two places.
  Move(Bombs(*host)[0], {0, -2000, 0});
  ASSERT_TRUE(Becomes(Bombs(*host)[0], BombState::Idle, 0.1));
  EXPECT_TRUE(PowerOf<Bomber>(ann).CanBeUsed());
  EXPECT_TRUE(Bombs(*host)[0]->Get<InteractableObject>()->Has(Property::CantGrab)) << "or bots would go for it";

  // The teammate's bomb takes over the idle object instead of making a third. Its owner changes
  // with it, so ann is still one below her limit.
  Lay(&AddUser("mate", "h_bomber_bot", 1, {-2, 0, 0}), kAside);
  Run(0.2);
  ASSERT_EQ(Bombs(*host).size(), 2u);
  EXPECT_EQ(Bombs(*host)[0]->State(), BombState::Spawned);
  EXPECT_EQ(Bombs(*host)[0]->Owner, Record(*host, "mate"));
  EXPECT_TRUE(PowerOf<Bomber>(ann).CanBeUsed());
}

TEST_F(BomberTest, ItsFuseEndsWhenItLeavesTheArena) {
  Begin("h_bomber_bot", Bare, 4);
  Lay(ann, {3, 0.3f, 0});
  Ref<BomberBomb> bomb = Bombs(*host)[0];
  ASSERT_TRUE(Becomes(bomb, BombState::Tiggered, 0.5));
  // Leaving the arena ends the burning at once, without waiting for the fuse.
  Move(bomb, {0, -2000, 0});
  ASSERT_TRUE(Becomes(bomb, BombState::Idle, 0.1));
  Lay(ann, {0, -2000, 0});
  EXPECT_EQ(bomb->State(), BombState::Idle) << "thrown outside, it would fall for ever";
  Lay(ann, kAside);
  // The same object is used again and must start afresh: 2.2 seconds are longer than a whole fuse,
  // so a leftover from the earlier lighting would show.
  EXPECT_FALSE(Becomes(bomb, BombState::Idle, 2.2));
}

TEST_F(BomberTest, OutlivesItsThrowersHeroButNotHisRecord) {
  Begin("h_bomber_bot", Bare, 4);
  // The first bomb lies near bob and will go off; the second is out of reach and just waits.
  Lay(ann, {3, 0.3f, 0});
  Lay(ann, kAside);
  host->In([&] { ann->Character()->NetworkDestroy(); });
  ASSERT_TRUE(RunUntil([&] { return LossOf(bob) > 0; }, 2.5));
  // The bomb still hurts him, but the hero who threw it is gone, so no aggressor can be named.
  EXPECT_FALSE(bob->Status->LastDamage.aggressor);
  EXPECT_EQ(Bombs(*host)[1]->State(), BombState::Spawned);
  // The record is the bomb's owner. Without it the waiting bomb goes idle as well.
  host->In([] { PlayerData::FindById("ann")->NetworkDestroy(); });
  EXPECT_TRUE(Becomes(Bombs(*host)[1], BombState::Idle, 0.1));
}

TEST_F(BomberTest, AClientSeesBackpackBombAndExplosionAndThenNothingEvenAfterAKillCam) {
  Begin("h_bomber_bot", Watched);
  Ref<MeshRenderer> backpack =
      On(*bobsPeer, ann)->Syncher()->RenderRig->breast->FindChild("Pack/Look")->Get<MeshRenderer>();
  EXPECT_FALSE(backpack->IsEnabled());
  Press(ann->Input->Super);
  // By now the backpack is shown, and the client's bomb must match the host's place and have grown
  // to full size.
  Run(1.5);
  EXPECT_TRUE(backpack->IsEnabled());
  Ref<BomberBomb> seen = Bombs(*bobsPeer)[0];
  EXPECT_LT(Distance(seen->GetTransform()->Position(), Bombs(*host)[0]->GetTransform()->Position()), 0.2f);
  EXPECT_NEAR(seen->GetTransform()->LocalScale().x, 1, 0.03);

  // The effect is played on the client while the bomb is about to blow. Once it is over, it must
  // not bring back renderers that were hidden in the meantime.
  bobsPeer->In([] { SuperCoolEffect::Inst()->Play(true, 1.2f, false, {}); });
  ASSERT_TRUE(Becomes(seen, BombState::Idle, 1));
  Run(0.1);
  bobsPeer->In([] { EXPECT_GT(Scenes::FindObject("Explosion")->Get<ParticleSystem>()->ParticleCount(), 0); });
  Run(1.2);
  EXPECT_FALSE(backpack->IsEnabled() || seen->GetInChildren<MeshRenderer>()->IsEnabled());
}

TEST_F(BomberTest, LeavesTheHandsThatHoldIt) {
  Begin("h_bomber_bot", Bare, 4, R"({"explosionDelay": 0.1})");
  Lay(ann, {0.8f, 0.3f, 0});
  Run(2);  // until she looks for a target
  Set(ann->Input->Lift, true);
  ASSERT_TRUE(RunUntil([&] { return ann->Body->HoldsSomething(); }, 3));
  // Lit by hand, as no opponent is near enough to do it. Going idle must also open her hands, or
  // she would be left holding a bomb that is no longer there.
  host->In([&] { Bombs(*host)[0]->SetState(BombState::Tiggered); });
  ASSERT_TRUE(Becomes(Bombs(*host)[0], BombState::Idle, 0.2));
  EXPECT_FALSE(ann->Body->HoldsSomething());
}

TEST_F(BomberTest, AHostMayLeaveWhileItBurns) {
  Begin("h_bomber_bot", Hosted);
  Tap("Super");
  ASSERT_TRUE(Becomes(Bombs(*host)[0], BombState::Tiggered, 1));
  host->ExpectLine("Nobody leads to the menu");  // this stage has no menu to go back to
  host->In([&] {
    // The host stops while the fuse burns and the scene is replaced. Running on for 2 seconds
    // passes the moment of the blast, which must not find anything left to act on.
    host->manager->StopHost();
    Scenes::Load("Rooftop");
  });
  Run(2);
  EXPECT_TRUE(Bombs(*host).empty());
}

// GoogleTest skips names that start with DISABLED_ unless told otherwise. This one checks nothing
// and saves pictures, with the shortest steps right after the blast.
TEST_F(BomberTest, DISABLED_Film) {
  Begin("h_bomber_bot", Hosted, 4.2f);
  Tap("Super");
  Film(3, 0.14);
  Film(3, 0.5);
  Becomes(Bombs(*host)[0], BombState::Idle, 2);
  Film(3, 0.07);
  Film(3, 0.2);
  SaveFilm("bomber-blast");
}

}  // namespace
}  // namespace game
