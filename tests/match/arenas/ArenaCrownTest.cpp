// No arena has a place where the crown is safe from bots.
#include "Arenas.h"
#include "engine/physics/Physics.h"
#include "foundation/core/Prefabs.h"
#include "match/bots/BotMatch.h"
#include "match/bots/NavigationPath.h"
#include "match/net/NetworkSpawnPoint.h"
#include "match/rules/modes/crown/CrownObject.h"

namespace game {
namespace {

// Scans the arena from above in a grid and lists the flat tops that a bot's path doesn't get close
// enough to.
struct ArenaPerchTest : RoofMatch, testing::WithParamInterface<std::string> {
  void Adapt(GameModeSettings&) override {}  // the arena keeps its bounds

  // What jumps and powers get a hero onto, and fists from the bots' ground don't reach.
  static std::string Perches() {
    constexpr float kAboveFists = 1.9f, kStride = 0.25f;
    // Only the first box of the bounds is scanned.
    const BoxVolume& bounds = SceneData::Inst()->Settings()->bounds[0];
    const Vector3 start = NetworkSpawnPoint::Spawned->First()->GetTransform()->Position();
    const LayerMask solid{"Environment", "Mover"};
    std::string perches;
    for (float x = bounds.min.x; x < bounds.max.x; x += kStride)
      for (float z = bounds.min.z; z < bounds.max.z; z += kStride) {
        RayHit top;
        // The ray starts 5 m above the bounds and takes the first solid thing below. Tops lower
        // than 1.9 m, less than 1 m under the ceiling, or tilted by more than about 2.5 degrees
        // don't count.
        if (!Physics::Ray({x, bounds.max.y + 5, z}, -Vector3::Up(), INFINITY, solid, &top) ||
            top.point.y < kAboveFists || top.point.y > bounds.max.y - 1 || top.normal.y < 0.999f)
          continue;
        NavigationPath way(64);
        way.Calculate(start, top.point, -1);
        // The path may end below the top. For a top at 3 m, an end at 1.5 m is near enough for
        // fists, while an end at 0 m makes it a perch, as does having no path at all.
        if (way.Corners.empty() || top.point.y - way.Corners.back().y > kAboveFists)
          perches += top.collider->Name().Str() + " " + ToJson(top.point).Str() + "\n";
      }
    return perches;
  }
};
INSTANTIATE_TEST_SUITE_P(Arenas, ArenaPerchTest, testing::ValuesIn(Arenas("crown")),
                         [](const auto& arena) { return arena.param; });

TEST_P(ArenaPerchTest, ThereIsNoneOnHostOrClient) {
  Peer& host = Start(AddPeer(GetParam()), "");
  host.In([] {
    SceneData::Inst()->selectedGameMode = "crown";
    GameplayManager::Inst()->StartDefaultMode();
  });
  Peer& client = Join("bob");
  Run(1);
  // Both peers are scanned, since each has its own copy of the arena.
  for (Peer* peer : {&host, &client})
    peer->In([] {
      EXPECT_EQ(Perches(), "");
      EXPECT_FALSE(Scenes::FindObject("Shuttle"));
    });
}

// One bot stands still with the crown, beyond the water or the void. The other one is hard, as who falls behind is.
struct HideoutTest : BotMatch {
  // Keeps the rules of BotMatch and changes only the number of bots.
  void Adapt(GameModeSettings& rules) override {
    BotMatch::Adapt(rules);
    rules.MaxPossibleAIPlayers = 2;
  }

  // Puts the blue bot into the hideout with the crown and waits for a hit by anyone.
  void ExpectToBeFoundAt(const Text& scene, Vector3 hideout) {
    mode = "crown", arena = scene;
    Begin(1, Difficulty::Hard, Difficulty::Hard);
    Play(4.5);
    Ref<Hero> wearer = host->In([&] {
      PlayerData& record = *Teams::GetTeam(Team::BLUE)->Players.First();
      // Later than the match can last, so the bot doesn't walk out of the hideout.
      record.Get<AI_Controller>()->disableUntil = 1e9;
      DestroyNow(Ref(record.Character()->GetObject()));
      // The bot's hero is replaced by a new one at the hideout. It is cloned inactive so that it
      // has its controller id before it wakes up, and is spawned on the network last.
      auto* character = CloneInactive(Prefabs::GetCharacter<NetworkCharacter>(record.HeroId()), hideout, Quaternion());
      character->SetControllerID(record.ControllerID());
      character->GetObject()->SetActive(true);
      net::NetworkServer::Spawn(character->GetObject());
      return character->Hero();
    });
    Play(0.3);
    host->In([&] { CrownObject::Spawned->First()->SetOwner(wearer); });
    while (IsActive() && Sum(&Deeds::hits) == 0) Play(0.5);
    EXPECT_GT(Score(Team::BLUE), 0);
    // Blue has to score, which shows that the crown counted, but the hunter must arrive before it
    // has 40 points.
    EXPECT_LT(Score(Team::BLUE), 40);
  }
};

TEST_F(HideoutTest, OnTheIsland) { ExpectToBeFoundAt("PirateShip", {3, 0.1f, 12.5f}); }
TEST_F(HideoutTest, InAPod) { ExpectToBeFoundAt("SpaceStation", {-7.5f, 0.1f, 14.8f}); }

}  // namespace
}  // namespace game
