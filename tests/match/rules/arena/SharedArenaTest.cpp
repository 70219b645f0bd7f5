/*
 * Checks that the host and its clients agree about the arena over a line that loses, delays and
 * jitters packets. Each test changes mechanisms in the host's world, lets time pass, then reads
 * the same part by its path in both worlds. It covers joining late, a car that the client moves by
 * itself, and a match that follows another.
 */
#include "Works.h"
#include "engine/graphics/Renderer.h"
#include "engine/graphics/SpriteRenderer.h"
#include "match/rules/arena/doors/SlidingDoorController.h"
#include "match/rules/arena/obstacles/DestructableObstacle.h"
#include "match/rules/arena/powerups/PowerUpObject.h"
#include "match/rules/arena/rides/ZiplineCarriage.h"
#include "match/rules/arena/traps/DinosaurTrap.h"
#include "match/rules/arena/vehicles/NetworkPathFollower.h"

namespace game {
namespace {

struct SharedArenaTest : Works {
  struct Pose {
    Vector3 position;
    Quaternion rotation;
  };
  // Looks in the world of the peer that is running, so it has to be called inside In().
  static Pose PoseOf(const Text& path) {
    const Transform& place = *Part(path).GetTransform();
    return {place.Position(), place.Rotation()};
  }
  void SendCar() {
    auto& car = The<NetworkPathFollower>("Road/Car");
    host.In([&] { car.Begin(car.paths.First().Get()); });
  }
};

TEST_F(SharedArenaTest, ALateJoinerSeesEverythingWhereItIs) {
  // These heroes set off the plank, the puncher and the puller, so that those are away from their
  // rest when the client joins.
  Stand("Plank");
  Stand("Puncher", {0, 0, 1.8f});
  Stand("Puller");
  host.In([] {
    Part("Gate/Door").Get<SlidingDoorController>()->Close();
    Part("TileBridge/Tile 1/Slab").Get<DestructableObstacle>()->Destruct();
  });
  Run(2);
  host.In([] {
    Part("Zipline/Handle").Get<ZiplineCarriage>()->Play();
    Part("Dinosaur/Trap").Get<DinosaurTrap>()->Trigger();
    auto helicopter = Part("Helicopter/Aircraft").Get<NetworkPathFollower>();
    helicopter->Begin(helicopter->paths.First().Get());
  });
  Peer& client = JoinOnBadLine("bob");
  Run(0.5);
  SendCar();
  Run(1.2);
  // The slab broke before the client came, so the state it got on joining must include the gap.
  client.In([] { EXPECT_FALSE(Part("TileBridge/Tile 1/Slab").Get<Collider>()->IsEnabled()); });

  // Streams are late by the line, vehicles not at all: each must be where the host had it within the last moments.
  for (const char* path :
       {"Platform/Deck", "PathPlatform/Deck", "CirclingPlatform/Deck", "Lift/Deck", "Spinner/Bar", "Turntable/Disc",
        "Hammer/Mallet", "WreckingBall/Ball", "Puncher/Glove", "Gate/Door", "Plank/Raft", "Zipline/Handle",
        "Puller/Snare", "Dinosaur/Head", "Helicopter/Aircraft/Body", "FloatingJunk/Satellite 1"}) {
    // The host's last twelve poses are kept and the client's is read after them. One match within
    // 0.2 units and 4 degrees is enough, since the delay decides which of them the client is
    // showing.
    std::vector<Pose> lately;
    for (int frame = 0; frame < 12; ++frame) {
      Frame();
      lately.push_back(host.In([&] { return PoseOf(path); }));
    }
    const Pose seen = client.In([&] { return PoseOf(path); });
    EXPECT_TRUE(std::ranges::any_of(lately,
                                    [&](const Pose& pose) {
                                      return Distance(pose.position, seen.position) < 0.2f &&
                                             Angle(pose.rotation, seen.rotation) < 4;
                                    }))
        << path << ToJson(seen.position).Str() << ToJson(lately.back().position).Str();
  }

  // The loop above ran 16 parts times 12 frames, 192 in all, and by then the slab is back for the
  // client too.
  client.In([] { EXPECT_TRUE(Part("TileBridge/Tile 1/Slab").Get<Collider>()->IsEnabled()); });
  auto powerUp = [] { return PowerUpObject::Spawned->First()->GetTransform()->Position(); };
  EXPECT_EQ(client.In(powerUp), host.In(powerUp));
}

TEST_F(SharedArenaTest, ClientsAreWarnedOfACarAndMoveItThemselves) {
  Peer& client = JoinOnBadLine("bob");
  Run(2);
  SendCar();
  float brightest = 0;
  auto alpha = [&] { return client.In([] { return Part("Road/Sign").Get<SpriteRenderer>()->color.a; }); };
  // No frame has run since the car was sent, so the client can't know of it yet.
  EXPECT_EQ(alpha(), 0);
  for (int frame = 0; frame < 40; ++frame, Frame()) brightest = std::max(brightest, alpha());
  EXPECT_GT(brightest, 0.9f);
  // From here on nothing reaches the client. If its car still keeps within 0.6 of the host's, it
  // is moving the car itself, and it must also put out the sign without being told.
  line.Way(client.world).cut = true;
  Run(1.4);
  EXPECT_LT(Distance(client.In([] { return PoseOf("Road/Car/Body").position; }), PlaceOf("Road/Car/Body")), 0.6f);
  EXPECT_EQ(alpha(), 0);
}

TEST_F(SharedArenaTest, TheNextMatchFindsTheArenaAsNew) {
  Peer& first = JoinOnBadLine("ann");
  Run(1.5);
  // The reference turns false once the client's gate is destroyed, which tells whether its old
  // scene is still there.
  Ref<Object> seenByFirst = first.In([] { return &Part("Gate"); });
  host.In([] {
    SceneData::Inst()->selectedGameMode = "brawl";
    Part("Gate/Door").Get<SlidingDoorController>()->Close();
    GameplayManager::Inst()->KillServer();
  });
  Run(1);
  EXPECT_TRUE(seenByFirst) << "he still looks at the result";
  // The gate was closed before the server was killed, so an open one belongs to a freshly loaded
  // arena. The chosen mode has to outlive that.
  EXPECT_TRUE(The<SlidingDoorController>("Gate/Door").IsOpened);
  EXPECT_EQ(host.In([] { return SceneData::Inst()->selectedGameMode; }), "brawl");

  // The next one comes before the finished match has gone by itself.
  host.In([] {
    GameplayManager::Inst()->StartDefaultMode();
    Part("Gate/Door").Get<SlidingDoorController>()->Close();
    // Far longer than the test runs, so it can't be this delay that ends the old match; bob's
    // joining has to bring the new one.
    SceneData::Inst()->Settings()->onFinishedActionDelay = 100;
    ModeManagerBase::Inst()->SetMatchStatus(MatchStatus::Finished);
  });
  JoinOnBadLine("bob");
  Run(2.5);
  EXPECT_TRUE(The<SlidingDoorController>("Gate/Door").IsOpened);
  EXPECT_NE(Record(host, "bob"), nullptr);
  // The last peer is bob.
  EXPECT_EQ(Records(peers.back()), Records(host));
}

}  // namespace
}  // namespace game
