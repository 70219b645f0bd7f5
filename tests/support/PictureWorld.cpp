/*
 * Gives a test's world a hidden window and writes what its screen shows into PNG files. `Run` and
 * `Save` belong together: the one ends with a painted frame, which the other captures.
 */
#include "support/PictureWorld.h"

#include <fstream>

#include "engine/graphics/Painter.h"
#include "engine/graphics/Screen.h"
#include "engine/graphics/Window.h"

namespace engine {

PictureWorld::PictureWorld(int width, int height, WorldSettings settings) : TestWorld(std::move(settings)) {
  EXPECT_TRUE(Window::Open({.width = width, .height = height, .isHidden = true}));
}

void PictureWorld::Run(double seconds) {
  Painter::Current->isBlind = true;
  // One step short, as the `Frame` below adds it with the painter seeing again.
  world.Run(seconds - kStep);
  Painter::Current->isBlind = false;
  Frame();
}

Picture PictureWorld::Save(std::string_view name) {
  Picture picture = Screen::Capture();
  Save(name, picture);
  return picture;
}

void PictureWorld::Save(std::string_view name, const Picture& picture) {
  std::filesystem::create_directories("build/pictures");
  Bytes png = picture.ToPng();
  std::ofstream("build/pictures/" + std::string(name) + ".png", std::ios::binary)
      .write(reinterpret_cast<const char*>(png.begin()), png.Count());
}

}  // namespace engine
