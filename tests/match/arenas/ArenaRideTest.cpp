// Shells and sharks stay in every arena, wherever they are steered.
#include "Arenas.h"
#include "match/net/NetworkSpawnPoint.h"
#include "match/powers/RideMatch.h"

namespace game {
namespace {

// Sends riders through an arena in random directions and checks after each frame that they are
// still inside.
struct ArenaRideTest : RideMatch, testing::WithParamInterface<std::string> {
  void Adapt(GameModeSettings& rules) override {
    // RideMatch::Adapt changes the bounds, so the arena's own are kept and put back; otherwise
    // nothing would hold the riders at its real edges.
    const List<BoxVolume> own = SceneData::Inst()->Settings()->bounds;
    RideMatch::Adapt(rules);
    SceneData::Inst()->Settings()->bounds = own;
  }

  // Starts a dedicated host and puts one rider on each spawn point, six at most, with turtles and
  // sharks by turns.
  void Begin() {
    constexpr size_t kRiders = 6;
    std::vector<Vector3> starts;
    host = &Host("");
    host->In([&] {
      GameplayManager::Inst()->StartDefaultMode();
      for (NetworkSpawnPoint& start : *NetworkSpawnPoint::Spawned) starts.push_back(start.GetTransform()->Position());
    });
    // The place is passed relative to kMiddle, so that is taken off the position in the world.
    for (size_t i = 0; i < std::min(starts.size(), kRiders); ++i)
      riders.push_back(&AddUser(Format("rider {0}", int(i)), i % 2 ? "h_shark" : "h_turtle", 1, starts[i] - kMiddle));
  }

  // Railings are 1 m high and at least 0.4 thick. A ride may cut their corners.
  static bool IsInRailing(Vector3 place) {
    // All four points around the place must touch something solid. At a cut corner at least one of
    // them is free, and the place passes.
    constexpr float kWellInside = 0.09f;
    // One slot is enough, since it only matters whether there is a hit.
    Collider* railing[1];
    return std::ranges::all_of(std::array<Vector3, 4>{{{1, 0, 0}, {-1, 0, 0}, {0, 0, 1}, {0, 0, -1}}},
                               [&](Vector3 side) {
                                 const Vector3 point = place + Vector3(0, 0.98f, 0) + side * kWellInside;
                                 return Physics::OverlapSphere(point, 0.01f, {"Environment"}, railing) > 0;
                               });
  }

  // Near the ground that bots know, or in water that was made to swim in.
  static bool IsInArena(Vector3 place) {
    // Depth and railings are checked first and rule a place out even in water. After that, water
    // within 0.5 m below is enough, or else a walkable box no more than 3.5 m away: with a box up
    // to x = 10, 13.4 is inside and 13.6 is out. The height of the box isn't compared.
    constexpr float kBeside = 3.5f, kDeepest = -1.5f;
    if (place.y < kDeepest || IsInRailing(place)) return false;
    if (Physics::Ray(place + Vector3(0, 0.5f, 0), -Vector3::Up(), 1, {"Water"})) return true;
    return std::ranges::any_of(SceneData::Inst()->Settings()->walkable, [&](const BoxVolume& box) {
      return place.x > box.min.x - kBeside && place.x < box.max.x + kBeside && place.z > box.min.z - kBeside &&
             place.z < box.max.z + kBeside;
    });
  }

  std::vector<Ref<Hero>> riders;
};
// An arena that has several of these modes runs once for each list; the prefixes keep the names
// apart.
INSTANTIATE_TEST_SUITE_P(Brawls, ArenaRideTest, testing::ValuesIn(Arenas("brawl")),
                         [](const auto& arena) { return arena.param; });
INSTANTIATE_TEST_SUITE_P(Fields, ArenaRideTest, testing::ValuesIn(Arenas("football")),
                         [](const auto& arena) { return arena.param; });
INSTANTIATE_TEST_SUITE_P(Tracks, ArenaRideTest, testing::ValuesIn(Arenas("race")),
                         [](const auto& arena) { return arena.param; });

TEST_P(ArenaRideTest, NobodyLeavesIt) {
  constexpr int kSeconds = 20;
  arena = GetParam();
  Begin();
  // Without riders the loops below would check nothing and the test would pass.
  ASSERT_FALSE(riders.empty());
  std::map<Hero*, Vector3> ways;
  auto isUp = [](const Ref<Hero>& rider) {  // traps may get them
    return rider && rider->Character()->HealthState() == HealthState::Healthy;
  };
  // 50 frames make a second, so this is 1000 frames.
  for (int frame = 0; frame < kSeconds * 50; ++frame) {
    host->In([&] {
      for (const Ref<Hero>& rider : riders) {
        if (!isUp(rider)) continue;
        Vector3& way = ways[rider.Get()];
        // A new direction every half second. It is kept per hero, as the input is set again in
        // each frame.
        if (frame % 25 == 0) way = Euler(0, Random::Float(0, 360), 0) * Vector3::Forward();
        // Filled up in each frame, so that a lack of energy doesn't end the ride.
        rider->Status->SetEnergy(100);
        rider->Input->Super.Set(true);  // bots are told to stand still here and there, and let go of it
        rider->Input->Horizontal = way.x;
        rider->Input->Vertical = way.z;
      }
    });
    Frame();
    for (const Ref<Hero>& rider : riders) {
      if (!isUp(rider)) continue;
      const Vector3 place = rider->Body->Pelvis.Position();
      // The first 25 frames aren't checked, which gives the riders half a second to get going.
      ASSERT_TRUE(frame < 25 || host->In([&] { return IsInArena(place); }))
          << rider->HeroId().Str() << " at " << ToJson(place).Str() << " after " << frame / 50.0 << " s";
    }
  }
}

}  // namespace
}  // namespace game
