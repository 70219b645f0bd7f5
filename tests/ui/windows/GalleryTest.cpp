#include "support/PictureWorld.h"

namespace game {
using namespace engine;
namespace {

struct GalleryTest : PictureWorld {
  GalleryTest() : PictureWorld(1920, 1080) {}
};

TEST_F(GalleryTest, Walk) {
  world.Start("Interface");
  Run(1);
  Save("interface-buttons");
}

}  // namespace
}  // namespace game
