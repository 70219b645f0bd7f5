#include "PhysicsTest.h"
#include "engine/world/Frame.h"
#include "support/Puppet.h"

namespace engine {
namespace {

using namespace puppet;

struct HeroBodyTest : PhysicsTest {
  using Hero = Puppet<EngineParts>;
  std::vector<std::unique_ptr<Hero>> heroes;
  std::function<void()> act;

  static WorldSettings WithContent() {
    WorldSettings settings = Settings();
    settings.content = "tests/content";
    return settings;
  }
  HeroBodyTest() {
    WorldSettings::Current->content = "tests/content";
    Floor();
    Frame::OnBeforeStep->Add([this] {
      for (auto& hero : heroes) hero->Stand();
      if (act) act();
    });
  }
  Hero& AddHero(Vector3 position) {
    return *heroes.emplace_back(std::make_unique<Hero>(EngineParts(position)));
  }
  static bool IsUpright(const Hero& hero) {
    return hero.parts.Up(Breast).y > 0.7f && hero.parts.At(Head).y - hero.parts.At(Pelvis).y > 0.25f;
  }
};

TEST_F(HeroBodyTest, Stands) {
  Hero& hero = AddHero({0, 0.02f, 0});
  for (int i = 0; i < 60; ++i) {
    Run(1);
    std::printf("%d %g %g %g up %g\n", i, hero.parts.At(Breast).x, hero.parts.At(Breast).y, hero.parts.At(Breast).z, hero.parts.Up(Breast).y);
  }
}

}  // namespace
}  // namespace engine
