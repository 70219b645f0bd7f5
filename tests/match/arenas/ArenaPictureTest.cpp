// Every arena through the player's camera, on a wide phone.
#include "Arenas.h"
#include "engine/graphics/Screen.h"
#include "engine/world/Frame.h"
#include "match/HomeMatch.h"
#include "match/bots/AI_Controller.h"
#include "match/hero/Hero.h"
#include "match/hero/rig/HeroTransformSyncher.h"
#include "match/presentation/camera/CameraTargetManager.h"
#include "match/rules/SceneData.h"

namespace game {
namespace {

struct ArenaView : HomeMatch {
  ArenaView(const Text& arena, int height) : HomeMatch(height * 20 / 9, height, arena) {}
  void TestBody() override {}

  // Draws the empty arena as a hero sees it, row by row from the back: from its corners, and every 11 m or less between
  // them.
  void Tour(FunctionRef<void()> look) {
    Scenes::FindObject("GameUI")->SetActive(false);
    Vector3 low(INFINITY), high(-INFINITY);
    for (const BoxVolume& box : SceneData::Inst()->Settings()->walkable)
      low = Min(low, box.min), high = Max(high, box.max);
    const Vector3 size = high - low;
    const int across = std::max(2, int(std::ceil(size.x / 11))), along = std::max(2, int(std::ceil(size.z / 11)));
    Transform* hero = NewObject("Hero")->GetTransform();
    CameraTargetManager::Inst()->Group()->Add(hero, 1, 1);
    for (int row = along; row >= 0; --row)
      for (int column = 0; column <= across; ++column) {
        hero->SetPosition(low +
                          Vector3(size.x * float(column) / float(across), 1.3f, size.z * float(row) / float(along)));
        Run(0.5);
        look();
      }
  }

  static Screen::Counts DearestView(const Text& arena, int quality) {
    ArenaView view(arena, 90);
    Screen::SetQualityLevel(quality);
    Screen::Counts most;
    view.Tour([&] {
      most.triangles = std::max(most.triangles, Screen::LastCounts().triangles);
      most.drawCalls = std::max(most.drawCalls, Screen::LastCounts().drawCalls);
    });
    printf("%s: %d triangles, %d draw calls\n", arena.Str().c_str(), most.triangles, most.drawCalls);
    return most;
  }

  static void SaveSheet(const Text& name, const std::vector<Picture>& shots) {
    constexpr int kInRow = 3;
    const int width = shots[0].width, height = shots[0].height, rows = (int(shots.size()) + kInRow - 1) / kInRow;
    Picture sheet(kInRow * width, rows * height);
    for (int i = 0; i < int(shots.size()); ++i)
      for (int y = 0; y < height; ++y)
        std::copy_n(&shots[i].pixels[y * width], width,
                    &sheet.At(i % kInRow * width, (rows - 1 - i / kInRow) * height + y));
    Save(name.View(), sheet);
  }
};

struct ArenaBudgetTest : testing::TestWithParam<int> {};
INSTANTIATE_TEST_SUITE_P(Qualities, ArenaBudgetTest, testing::Values(0, 2));

TEST_P(ArenaBudgetTest, NoneIsDearerToDrawThanTheRoof) {
  const Screen::Counts roof = ArenaView::DearestView("Rooftop", GetParam());
  for (const std::string& arena : Arenas()) {
    if (arena == "Rooftop") continue;
    const Screen::Counts own = ArenaView::DearestView(arena, GetParam());
    const bool hasFewHeroes = std::ranges::count(Arenas("practice"), arena) > 0;  // which leaves room for scenery
    EXPECT_LE(own.triangles, roof.triangles * (hasFewHeroes ? 1.25 : 1)) << arena;
    EXPECT_LE(own.drawCalls, roof.drawCalls) << arena;
  }
}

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
    if (std::ranges::count(Arenas(mode), GetParam()) == 0) continue;
    ArenaView view(GetParam(), 300);
    SceneData::Inst()->selectedGameMode = mode;
    view.Host();
    Screen::SetQualityLevel(1);
    view.Run(8);
    Transform* follower = NewObject("Follower")->GetTransform();
    CameraTargetManager::Inst()->Group()->Add(follower, 1, 1);
    Frame::OnRig->Add(follower, [follower] {
      for (Hero& hero : *Hero::Spawned)  // the player's own stands idle
        CameraTargetManager::Inst()->Group()->Remove(hero.Syncher()->RenderRig->breast.Get());
      for (AI_Controller& bot : *AI_Controller::Spawned)
        if (bot.hero && bot.hero->IsReady())
          return follower->SetPosition(bot.hero->Syncher()->RenderRig->breast->Position());
    });
    for (shots.clear(); shots.size() < 15; shots.push_back(Screen::Capture())) view.Run(4);
    view.SaveSheet("arena-" + GetParam() + "-" + mode, shots);
  }
}

}  // namespace
}  // namespace game
