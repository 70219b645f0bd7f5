#pragma once

#include "engine/graphics/Picture.h"
#include "support/TestWorld.h"

namespace engine {

// A test that looks at what is drawn; no display is needed.
//   TEST_F(PictureWorld, HeroStandsBehindTheWall) { ... Frame(); Picture picture = Save("hero-behind-wall"); }
class PictureWorld : public TestWorld {
 public:
  explicit PictureWorld(int width = 640, int height = 360, WorldSettings settings = Settings());

  // Draws the last of its frames only.
  void Run(double seconds);

  // The last frame, kept as build/pictures/<name>.png for whoever wants to see it.
  Picture Save(std::string_view name);
  static void Save(std::string_view name, const Picture& picture);  // one that the test has made
};

}  // namespace engine
