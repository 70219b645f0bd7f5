#include <set>

#include "engine/graphics/Screen.h"
#include "support/PictureWorld.h"

namespace engine {
namespace {

// One scene with every material and effect, on the shapes that phones have.
TEST_F(PictureWorld, GalleryFillsEveryScreen) {
  world.Start("Gallery");
  for (int i = 0; i < 8; ++i) world.Frame(0.1);
  for (auto [name, width] :
       {std::pair("gallery-4-3", 960), std::pair("gallery-16-9", 1280), std::pair("gallery-20-9", 1600)}) {
    Screen::SetResolution(width, 720);
    Frame();
    Picture picture = Save(name);
    ASSERT_EQ(picture.width, width);
    std::set<uint32_t> colors;
    for (const Color32& pixel : picture.pixels)
      colors.insert(uint32_t(pixel.r) << 16 | uint32_t(pixel.g) << 8 | pixel.b);
    EXPECT_GT(colors.size(), 5000);
  }
}

}  // namespace
}  // namespace engine
