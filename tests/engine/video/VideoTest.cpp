#include "engine/video/VideoReader.h"
#include "engine/video/VideoWriter.h"
#include "support/TestWorld.h"

namespace engine {
namespace {

// A colour below, another one above.
std::vector<uint8_t> Halves(int width, int height, std::array<uint8_t, 3> below, std::array<uint8_t, 3> above) {
  std::vector<uint8_t> pixels;
  for (int y = 0; y < height; ++y)
    for (int x = 0; x < width; ++x) {
      const auto& color = y < height / 2 ? below : above;
      pixels.insert(pixels.end(), {color[0], color[1], color[2], 255});
    }
  return pixels;
}

TEST_F(TestWorld, VideoKeepsPicturesAndTimes) {
  std::filesystem::path file = testing::TempDir() + "video" + std::to_string(getpid()) + ".mp4";
  {
    VideoWriter writer(file, {.width = 320, .height = 180});
    for (int i = 0; i < 48; ++i) writer.Write(Halves(320, 180, {200, 30, uint8_t(i * 5)}, {20, 120, 220}), i / 24.0);
    EXPECT_FALSE(std::filesystem::exists(file));
    writer.Finish();
  }
  VideoReader reader(file);
  EXPECT_EQ(reader.Width(), 320);
  EXPECT_NEAR(reader.Length(), 2, 0.05);
  VideoFrame frame;
  for (int pass = 0; pass < 2; ++pass) {
    for (int i = 0; i < 48; ++i) {
      ASSERT_TRUE(reader.Read(frame));
      EXPECT_NEAR(frame.time, i / 24.0, 1e-3);
      EXPECT_NEAR(frame.pixels[(20 * 320 + 50) * 4], 200, 8);
      EXPECT_NEAR(frame.pixels[(20 * 320 + 50) * 4 + 2], i * 5, 8);
      EXPECT_NEAR(frame.pixels[(170 * 320 + 50) * 4 + 2], 220, 8);
    }
    EXPECT_FALSE(reader.Read(frame));
    reader.Rewind();
  }
  std::filesystem::remove(file);
}

}  // namespace
}  // namespace engine
