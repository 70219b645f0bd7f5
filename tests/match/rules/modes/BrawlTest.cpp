/*
 * Checks how points are won, lost, spilled on the ground and picked up in a brawl. Defeats are
 * raised directly as events on the host, so no test depends on a punch that lands. The host's
 * scores and points are then compared with what is expected, and with what other peers see. Points
 * are pooled: they stay spawned when they go idle and are activated again, so Spawned and
 * ActivePoints count different things.
 */
#include "match/hero/BodyParts.h"
#include "match/hero/FightMatch.h"
#include "match/presentation/brawl/BrawlPointObjectFX.h"
#include "match/presentation/camera/SuperCoolEffect.h"
#include "match/rules/modes/brawl/BrawlModeManager.h"
#include "match/rules/modes/brawl/BrawlPointObject.h"
#include "net/NetworkTime.h"
#include "online/records/Volumes.h"

namespace game {
namespace {

// Ann, a player of a dedicated host, far enough from Bob that his points don't fall before her feet.
struct BrawlTest : FightMatch {
  Hero &attacker = Spawn("ann", {-9, 0, 0}, 90, 1), &victim = Spawn("bob", {0, 0, 0}, -90, 2);
  // Reaches only 1 unit to the right of the ring's centre but 4 to the left, so points thrown to
  // the right land outside and have to be pulled back.
  const BoxVolume walkable{ring + Vector3(-4, -0.5f, -4), ring + Vector3(1, 4, 4)};

  BrawlTest() {
    host.In([&] { ModeManagerBase::Inst()->SceneSettings()->walkable = {walkable}; });
    Run(1);
  }

  Peer& JoinAndLook(const Text& playerId) {
    Peer& viewer = Join(playerId);
    // Without this the peer would count as one without a screen, and the tests that look at the
    // effects need one that shows them.
    viewer.In([] { net::NetworkServer::OverrideHeadlessValue(false); });
    Run(0.3);
    return viewer;
  }

  // Belongs to the peer whose world is running, as does Score().
  static BrawlModeManager& Mode() { return *dynamic_cast<BrawlModeManager*>(ModeManagerBase::Inst().Get()); }
  static float Score(const char* id) { return PlayerData::FindById(id)->Score(); }

  // Who knocks Bob out, or kills him, when he has so many points.
  void Defeat(const char* aggressor, float points, bool isDeadly) {
    host.In([&] {
      // All scores start from zero, so that what a record holds afterwards comes from this one
      // defeat.
      for (PlayerData& record : *PlayerData::Created) record.SetScore(0);
      PlayerData *from = PlayerData::FindById(aggressor).Get(), *to = PlayerData::FindById("bob").Get();
      to->SetScore(points);
      ModeEventsBase& hub = *ModeEventsBase::Instance();
      isDeadly ? hub.RaiseOnPlayerKilled({from, to, DamageType::RightPunch})
               : hub.RaiseOnPlayerKnockOut({from, to, DamageType::RightPunch});
    });
  }
  // The host's, at a place that the test chooses.
  Ref<BrawlPointObject> Put(Vector3 place) {
    return host.In([&] {
      // Takes an idle point before it makes a new one, as the number and order of the spawned
      // points are part of what the tests compare.
      Ref<BrawlPointObject> point = BrawlPointObject::TryFindIdle();
      if (!point) {
        point = Clone(Mode().pointPrefab);
        net::NetworkServer::Spawn(point->GetObject());
      }
      // The point begins one unit above the place where it comes to lie.
      point->Activate(place + Vector3::Up(), place);
      return point;
    });
  }
  // Net ids and x in one line of text, so that two peers can be compared at once, order included.
  static std::string Points() {
    std::string text;
    for (BrawlPointObject& point : *BrawlPointObject::ActivePoints)
      text += Format("{0} {1} ", point.NetId(), point.WorldPosition().x).Str();
    return text;
  }
};

TEST_F(BrawlTest, LosersLoseTheirPoints) {
  struct Case {
    const char* what;
    const char* aggressor;
    float points;
    bool isDeadly, isCountingDown;
    float left, earned;
    int spilled;
  };
  // A knock-out earns 1 and a kill 2. A knock-out costs the loser his points only during the
  // countdown. Whole points are spilled, at most 8: 5.5 spills 5 and 12.9 spills 8. 0.7 is lost
  // without leaving a point, while 0.4 is kept.
  for (const Case& c :
       std::initializer_list<Case>{{"a knock-out in the middle of the match", "ann", 5, false, false, 5, 1, 0},
                                   {"a knock-out in its last seconds", "ann", 5.5f, false, true, 0, 1, 5},
                                   {"a kill", "ann", 12.9f, true, false, 0, 2, 8},
                                   {"the arena did it", "", 3, true, false, 0, 0, 3},
                                   {"less than a whole point", "ann", 0.7f, true, false, 0, 2, 0},
                                   {"next to nothing", "ann", 0.4f, true, false, 0.4f, 2, 0}}) {
    host.In([&] {
      // Clears what the previous case spilled, or it would be counted again.
      for (BrawlPointObject& point : *BrawlPointObject::Spawned) point.Deactivate();
      Mode().SetTargetScoreCoundown(c.isCountingDown ? net::NetworkTime::Time() + 10 : ModeManagerBase::kNoDeadline);
    });
    Defeat(c.aggressor, c.points, c.isDeadly);
    host.In([&] {
      EXPECT_EQ(Score("bob"), c.left) << c.what;
      EXPECT_EQ(Score("ann"), c.earned) << c.what;
      EXPECT_EQ(BrawlPointObject::ActivePoints->Count(), c.spilled) << c.what;
    });
  }
  // The cases spilled 5, 8 and 3, which is 16 in all, but no more than 8 were ever needed at once.
  host.In([] { EXPECT_EQ(BrawlPointObject::Spawned->Count(), 8) << "they are used again"; });
}

TEST_F(BrawlTest, NobodyScoresWhenItIsOver) {
  host.In([] { Mode().SetMatchStatus(MatchStatus::Finished); });
  for (bool isDeadly : {false, true}) {
    Defeat("ann", 3, isDeadly);
    // Bob keeps his 3 and Ann gets nothing, so the sum shows both.
    host.In([] { EXPECT_EQ(Score("ann") + Score("bob"), 3); });
  }
}

TEST_F(BrawlTest, NoPointsLieOnWhatHangsOverhead) {
  host.In([&] {
    // Hangs above the place where the points fall. A search for ground from above would meet it
    // first, yet they must lie at the ring's height.
    BoxCollider* gate = HeroStage::AddGround(ring + Vector3(0, 2.5f, 0), {20, 0.6f, 20});
    gate->GetObject()->SetLayer(Layers::Index("Mover"));
  });
  Defeat("ann", 8, true);
  host.In([&] {
    EXPECT_EQ(BrawlPointObject::ActivePoints->Count(), 8);
    for (BrawlPointObject& point : *BrawlPointObject::ActivePoints) EXPECT_NEAR(point.WorldPosition().y, ring.y, 0.01);
  });
}

TEST_F(BrawlTest, NorOnPosts) {
  host.In([&] {
    // Five posts from 90 to 270 degrees, 2.25 units out: a half circle on the left, the side where
    // the walkable box has room for them.
    for (int i = 2; i <= 6; ++i) {
      const float angle = float(i) * std::numbers::pi_v<float> / 4;
      HeroStage::AddGround(ring + Vector3(std::cos(angle), 0, std::sin(angle)) * 2.25f + Vector3(0, 2.5f, 0),
                           {0.34f, 2.5f, 0.4f});
    }
  });
  // Repeated, as one round might miss the posts by luck. Each round puts its points away, so that
  // the next counts exactly 8 again.
  for (int i = 0; i < 10; ++i) {
    Defeat("ann", 8, true);
    host.In([&] {
      EXPECT_EQ(BrawlPointObject::ActivePoints->Count(), 8);
      for (BrawlPointObject& point : *BrawlPointObject::ActivePoints) {
        EXPECT_NEAR(point.WorldPosition().y, ring.y, 0.01);
        point.Deactivate();
      }
    });
  }
}

TEST_F(BrawlTest, PointsLieWhereHeroesWalk) {
  Defeat("ann", 8, true);
  Run(0.2);
  std::string expected = host.In([&] {
    // The kill also shields the attacker for a while: 0.2 seconds later more than 0.7 are left.
    EXPECT_GT(attacker.Status->ignoreDamageUntil, Clock::Now() + 0.7);
    int pulledBack = 0;
    for (BrawlPointObject& point : *BrawlPointObject::ActivePoints) {
      Vector3 place = point.WorldPosition();
      EXPECT_TRUE(walkable.IsInside(place));
      EXPECT_NEAR(place.y, ring.y, 0.01) << "on the ground";
      // An x exactly on the border means that the point was moved there from outside.
      pulledBack += place.x == walkable.max.x ? 1 : 0;
    }
    EXPECT_GT(pulledBack, 0);
    return Points();
  });
  EXPECT_EQ(peers[1].In(&Points), expected);
  JoinAndLook("cid").In([&] {  // who comes now sees them, too
    EXPECT_EQ(Points(), expected);
    for (BrawlPointObject& point : *BrawlPointObject::Spawned)
      EXPECT_TRUE(point.GetInChildren<BrawlPointObjectFX>()->IsVisible());
  });

  host.In([&] {  // too far from everything
    // No point can be brought from the ring into a box 20 units away. Bob loses his score all the
    // same, and nothing is left lying.
    Mode().SceneSettings()->walkable = {{ring + Vector3(20), ring + Vector3(22)}};
    for (BrawlPointObject& point : *BrawlPointObject::Spawned) point.Deactivate();
  });
  Defeat("ann", 8, true);
  host.In([] {
    EXPECT_EQ(Score("bob"), 0);
    EXPECT_EQ(BrawlPointObject::ActivePoints->Count(), 0);
  });
}

TEST_F(BrawlTest, TheHealthyTakeThem) {
  Peer& viewer = JoinAndLook("cid");
  // He lies on the second point but is unconscious, so he must not take it.
  host.In([&] { victim.Character()->SetHealthState(HealthState::Unconscious); });
  Put(ring + Vector3(-9, 0, 0));  // where ann is
  Put(ring);                      // below the victim
  // A star for each visible point and a dash for each hidden one, then Ann's score and Bob's. "-*
  // 1 0" means that the first point is taken and Ann has it.
  auto look = [&] {
    return viewer.In([&] {
      std::string text;
      for (BrawlPointObject& point : *BrawlPointObject::Spawned)
        text += point.GetInChildren<BrawlPointObjectFX>()->IsVisible() ? "*" : "-";
      return text + Format(" {0} {1}", Score("ann"), Score("bob")).Str();
    });
  };
  Run(1.4);
  EXPECT_EQ(look(), "** 0 0") << "not at once";
  Run(0.5);
  EXPECT_EQ(look(), "-* 1 0");
  host.In([&] {
    Mode().SetMatchStatus(MatchStatus::Active);
    // The remaining point has lain for 1.9 seconds. After one more it is at 2.9 and still there,
    // after another half it is at 3.4 and gone.
    Mode().maxPointLifetime = 3;
  });
  Run(1);
  EXPECT_EQ(look(), "-* 1 0");
  Run(0.5);
  EXPECT_EQ(look(), "-- 1 0") << "it lay too long";
  // Far from both heroes, and it uses the first idle point again, so the star moves to the front.
  Put(ring + Vector3(5, 0, 0));
  Run(0.1);
  EXPECT_EQ(look(), "*- 1 0");
  viewer.In([] {
    SuperCoolEffect::Inst()->SetIsPlaying(true);
    for (BrawlPointObject& point : *BrawlPointObject::Spawned)
      point.GetInChildren<BrawlPointObjectFX>()->SetVisibility(true);  // as it might leave them
    // When the effect ends it must hide the idle point again, not leave visible whatever it
    // touched.
    SuperCoolEffect::Inst()->SetIsPlaying(false);
  });
  EXPECT_EQ(look(), "*- 1 0");

  host.In([] { Mode().SetMatchStatus(MatchStatus::Finished); });
  Put(ring + Vector3(-9, 0, 0));
  // As long as it took Ann to get the first point, but now her score stays.
  Run(1.9);
  EXPECT_EQ(host.In([] { return Score("ann"); }), 1) << "the match is over";

  host.In([] { GameplayManager::Inst()->TerminateGameMode(); });
  Run(0.1);
  // Ending the mode removes the pooled points for every peer, idle ones included.
  for (Peer& peer : peers) peer.In([] { EXPECT_EQ(BrawlPointObject::Spawned->Count(), 0); });
}

}  // namespace
}  // namespace game
