// Every arena through the player's camera, on a wide phone.
#include "Arenas.h"
#include "engine/graphics/Screen.h"
#include "engine/graphics/rig/VirtualCamera.h"
#include "engine/world/Frame.h"
#include "match/HomeMatch.h"
#include "match/bots/AI_Controller.h"
#include "match/hero/BodyParts.h"
#include "match/hero/Hero.h"
#include "match/hero/rig/HeroTransformSyncher.h"
#include "match/players/Players.h"
#include "match/presentation/camera/CameraTargetManager.h"
#include "match/rules/SceneData.h"
#include "support/match/MoveHero.h"

namespace game {
namespace {

// A home match that tests create as a local object, often several in one test. That is why it has
// an empty TestBody: the fixture's class would be abstract without it.
struct ArenaView : HomeMatch {
  // The wide phone is 20:9, so a height of 90 gives a width of 200 and a height of 300 gives 666.
  ArenaView(const Text& arena, int height) : ArenaView(arena, height * 20 / 9, height) {}
  ArenaView(const Text& arena, int width, int height) : HomeMatch(width, height, arena) {}
  void TestBody() override {}

  // Draws the empty arena as a hero sees it, row by row from the back: from its corners, and every 11 m or less between
  // them.
  void Tour(FunctionRef<void()> look) {
    // Hidden, so that the interface is neither in the pictures nor in the counts.
    Scenes::FindObject("GameUI")->SetActive(false);
    // Starts inside out, so the first walkable box sets both corners and later ones widen them.
    Vector3 low(INFINITY), high(-INFINITY);
    for (const BoxVolume& box : SceneData::Inst()->Settings()->walkable)
      low = Min(low, box.min), high = Max(high, box.max);
    const Vector3 size = high - low;
    // The number of steps, not of places: 30 m make 3 steps of 10 m and thus 4 places. Even a
    // small arena gets 2 steps, so its middle is visited too.
    const int across = std::max(2, int(std::ceil(size.x / 11))), along = std::max(2, int(std::ceil(size.z / 11)));
    Transform* hero = NewObject("Hero")->GetTransform();
    // The hero is an empty object that only gives the camera something to follow.
    CameraTargetManager::Inst()->Group()->Add(hero, 1, 1);
    for (int row = along; row >= 0; --row)
      for (int column = 0; column <= across; ++column) {
        hero->SetPosition(low +
                          Vector3(size.x * float(column) / float(across), 1.3f, size.z * float(row) / float(along)));
        // Gives the camera half a second to catch up before the look.
        Run(0.5);
        look();
      }
  }

  static Screen::Counts DearestView(const Text& arena, int quality) {
    ArenaView view(arena, 90);
    Screen::SetQualityLevel(quality);
    Screen::Counts most;
    // The two maxima are taken separately and may come from different places of the tour.
    view.Tour([&] {
      most.triangles = std::max(most.triangles, Screen::LastCounts().triangles);
      most.drawCalls = std::max(most.drawCalls, Screen::LastCounts().drawCalls);
    });
    printf("%s: %d triangles, %d draw calls\n", arena.Str().c_str(), most.triangles, most.drawCalls);
    return most;
  }

  // Joins shots into one picture, three in a row. There must be at least one shot, and all must
  // have the size of the first, which sets the size of the cells.
  static void SaveSheet(const Text& name, const std::vector<Picture>& shots) {
    constexpr int kInRow = 3;
    const int width = shots[0].width, height = shots[0].height, rows = (int(shots.size()) + kInRow - 1) / kInRow;
    Picture sheet(kInRow * width, rows * height);
    // The first shots go to the highest y: of 15 shots in 5 rows, shot 0 starts at y = 4 * height
    // and shot 14 in the third column at y = 0. Cells that no shot fills stay as the new picture
    // has them.
    for (int i = 0; i < int(shots.size()); ++i)
      for (int y = 0; y < height; ++y)
        std::copy_n(&shots[i].pixels[y * width], width,
                    &sheet.At(i % kInRow * width, (rows - 1 - i / kInRow) * height + y));
    Save(name.View(), sheet);
  }
};

// The most that one view may cost at a quality level.
struct Budget {
  int quality, triangles, drawCalls;
};
struct ArenaBudgetTest : testing::TestWithParam<Budget> {};
INSTANTIATE_TEST_SUITE_P(Qualities, ArenaBudgetTest, testing::Values(Budget{0, 22'000, 12}, Budget{2, 160'000, 23}),
                         [](const auto& budget) { return std::to_string(budget.param.quality); });

TEST_P(ArenaBudgetTest, NoneIsTooDearToDraw) {
  const Budget& budget = GetParam();
  for (const std::string& arena : Arenas()) {
    // Each arena gets a world of its own, which is gone before the next one starts.
    const Screen::Counts own = ArenaView::DearestView(arena, budget.quality);
    const bool hasFewHeroes = std::ranges::count(Arenas("practice"), arena) > 0;  // which leaves room for scenery
    // A practice arena may have a quarter more triangles, 27'500 instead of 22'000 at quality 0,
    // but no more draw calls.
    EXPECT_LE(own.triangles, budget.triangles * (hasFewHeroes ? 1.25 : 1)) << arena;
    EXPECT_LE(own.drawCalls, budget.drawCalls) << arena;
  }
}

// Whoever stands at the far edge has the fight before him; whoever leaves or falls has neither him nor the ground lost.
TEST(ArenaViewTest, StaysWithTheFight) {
  // At the far edge the middle stays short of the hero: at z = 11.6 on the ship it is 8.8. A hero
  // fallen to y = -2 doesn't pull it down with him.
  const struct {
    const char* arena;
    Vector3 hero, middle;  // of the picture
  } kCases[] = {{"PirateShip", {0, 1, 4.8f}, {0, 1, 2}},        {"PirateShip", {0, 1, 11.6f}, {0, 1, 8.8f}},
                {"PirateShip", {9.8f, 1, 0}, {6.8f, 1, 0}},     {"SpaceStation", {0, 1, 4.2f}, {0, 1, 1.8f}},
                {"SpaceStation", {7, 1, 14}, {6.7f, 1, 11.2f}}, {"RaceLevel1", {0, -2, 10}, {0, 0, 10}},
                {"RaceLevel1", {70, -2, 60}, {70, 1.95f, 60}},  {"RaceLevel2", {-24, -2, 90}, {-24, 1.95f, 90}}};
  for (const auto& [arena, place, middle] : kCases) {
    ArenaView view(arena, 90);
    Transform* hero = NewObject("Hero")->GetTransform();
    // He is in place before the camera's group gets him, so the camera never sees him at the
    // origin.
    hero->SetPosition(place);
    CameraTargetManager::Inst()->Group()->Add(hero, 1, 1);
    view.Run(0.1);
    // The camera follows this point, so its position is the middle of the picture.
    const Vector3 seen = Scenes::Find<VirtualCamera>()->Follow->Position();
    EXPECT_LT(Distance(seen, middle), 0.01f) << arena << ToJson(place).Str() << ToJson(seen).Str();
  }
}

// One arena to shoot, with the two spots where the own hero stands and the shape of the screen.
struct Sight {
  const char* arena;
  Vector3 far, near;  // places at the edges
  float aspect = 16 / 9.0f;
};
struct SightTest : testing::TestWithParam<Sight> {
  static void Put(Hero& hero, Vector3 place) {
    // MoveHero takes a shift, not a place: it is the way from the breast's present position to 1.1
    // m above the wanted spot.
    MoveHero(hero, place + Vector3(0, 1.1f, 0) - hero.LiveBreastPosition());
  }
};
constexpr float kTablet = 4 / 3.0f, kLong = 20 / 9.0f;
// The aspect in ninths ends the name, which tells the three of PirateShip apart: 16, 20 and 12.
INSTANTIATE_TEST_SUITE_P(
    Sights, SightTest,
    testing::Values(
        Sight{"PirateShip", {0, 0, 4.5f}, {-7, 0, -4.5f}}, Sight{"PirateShip", {0, 0, 4.5f}, {-7, 0, -4.5f}, kLong},
        Sight{"PirateShip", {0, 0, 4.5f}, {-7, 0, -4.5f}, kTablet}, Sight{"SpaceStation", {4.6f, 0, 3.9f}, {-9, 0, -4}},
        Sight{"Rooftop", {2, 0, 5.8f}, {-8.3f, 0, -5.8f}}, Sight{"HelipadRooftop", {4, 0, 5.5f}, {-6.6f, 0, -5.4f}},
        Sight{"JurassicDesert", {4, 0, 5.5f}, {-9, 0, -5.8f}}, Sight{"CityCrossroad", {4, 0, 5.9f}, {-9.5f, 0, -5.8f}},
        Sight{"SoccerYard", {4, 0, 6.6f}, {-12, 0, -6.6f}}, Sight{"GymFootball", {4, 0, 5.6f}, {-10, 0, -5.6f}},
        Sight{"RaceLevel1", {3.5f, 0, 10}, {-3.5f, 0, 3}}),
    [](const auto& sight) { return sight.param.arena + std::to_string(int(sight.param.aspect * 9)); });

// The player at an edge, five others in the middle, and all in a heap: build/pictures/sight-*.png
TEST_P(SightTest, DISABLED_Shoot) {
  // Googletest skips tests named DISABLED_ unless it is told to run them as well, so pictures are
  // made only on demand.
  const Sight& sight = GetParam();
  // At a height of 720, 16:9 is 1280 wide, 20:9 is 1600 and 4:3 is 960.
  ArenaView view(sight.arena, int(720 * sight.aspect), 720);
  // The mode has to be chosen before Host starts the match.
  SceneData::Inst()->selectedGameMode = SceneData::Inst()->Settings()->supportedModes[0];
  view.Host();
  view.Run(14);
  Hero* own = HeroOf(LocalRecord());
  ASSERT_TRUE(own);
  std::vector<Picture> shots;
  // Moves the own hero to one spot and up to five others around another, then takes a picture. The
  // offsets are scaled by apart: {-2, 0, 0.6} becomes {-3.2, 0, 0.96} at 1.6 and {-1, 0, 0.3} at
  // 0.5.
  auto shoot = [&](Vector3 place, Vector3 others, float apart) {
    constexpr Vector3 kAround[] = {{-2, 0, 0.6f}, {-1, 0, -1.2f}, {0.4f, 0, 0.8f}, {1, 0, -1}, {2, 0, 0.3f}};
    Put(*own, place);
    int next = 0;
    // Heroes beyond the fifth stay where they are.
    for (Hero& hero : *Hero::Spawned)
      if (&hero != own && next < 5) Put(hero, others + kAround[next++] * apart);
    view.Run(0.9);
    shots.push_back(Screen::Capture());
  };
  shoot(sight.far, {0, 0, -2}, 1.6f);
  shoot(sight.near, {0, 0, 0}, 1.6f);
  shoot({0, 0, -3}, {0, 0, -3}, 0.5f);
  view.SaveSheet(Format("sight-{0}-{1}", sight.arena, int(sight.aspect * 9)), shots);
}

// The shots are a member, so a test that saves several sheets has to empty them in between.
struct ArenaPictureTest : testing::TestWithParam<std::string> {
  std::vector<Picture> shots;
};
INSTANTIATE_TEST_SUITE_P(Arenas, ArenaPictureTest, testing::ValuesIn(Arenas()),
                         [](const auto& arena) { return arena.param; });

// build/pictures/arena-*-tour.png
TEST_P(ArenaPictureTest, DISABLED_Tour) {
  ArenaView view(GetParam(), 300);
  Screen::SetQualityLevel(2);
  view.Tour([&] { shots.push_back(Screen::Capture()); });
  view.SaveSheet("arena-" + GetParam() + "-tour", shots);
}

// A minute of each mode, over a bot's shoulder: build/pictures/arena-*-brawl.png and so on.
TEST_P(ArenaPictureTest, DISABLED_Film) {
  for (const char* mode : {"brawl", "crown", "chicken"}) {
    // Modes that the arena doesn't offer are left out.
    if (std::ranges::count(Arenas(mode), GetParam()) == 0) continue;
    ArenaView view(GetParam(), 300);
    SceneData::Inst()->selectedGameMode = mode;
    view.Host();
    Screen::SetQualityLevel(1);
    view.Run(8);
    Transform* follower = NewObject("Follower")->GetTransform();
    CameraTargetManager::Inst()->Group()->Add(follower, 1, 1);
    // Runs with the rig's updates: it takes the heroes' own targets out of the group, which leaves
    // the follower alone, and then puts that on the first bot whose hero is ready. With no such
    // bot it stays where it was; when one drops out, the next takes over.
    Frame::OnRig->Add(follower, [follower] {
      for (Hero& hero : *Hero::Spawned)  // the player's own stands idle
        CameraTargetManager::Inst()->Group()->Remove(hero.Syncher()->RenderRig->breast.Get());
      for (AI_Controller& bot : *AI_Controller::Spawned)
        if (bot.hero && bot.hero->IsReady())
          return follower->SetPosition(bot.hero->Syncher()->RenderRig->breast->Position());
    });
    // 15 shots, 4 s apart, make the minute and fill 5 rows. Clearing drops the shots of the mode
    // before.
    for (shots.clear(); shots.size() < 15; shots.push_back(Screen::Capture())) view.Run(4);
    view.SaveSheet("arena-" + GetParam() + "-" + mode, shots);
  }
}

}  // namespace
}  // namespace game
