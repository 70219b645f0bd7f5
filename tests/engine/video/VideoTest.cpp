/*
 * Films pictures to a file and reads them back, first with the writer and the reader alone, then
 * through a camera, a recorder and a player in a running world. Frames are told apart by their
 * colours, with some tolerance because the compression loses detail. A film is complete when it
 * gets its final name; until then it lies under a name that ends in ".part", and goes if nobody
 * finishes it.
 */
#include "engine/graphics/Camera.h"
#include "engine/graphics/Texture.h"
#include "engine/storage/Files.h"
#include "engine/video/VideoClip.h"
#include "engine/video/VideoPlayer.h"
#include "engine/video/VideoRecorder.h"
#include "engine/world/App.h"
#include "support/PictureWorld.h"

namespace engine {
namespace {

// A colour below, another one above.
std::vector<uint8_t> Halves(int width, int height, std::array<uint8_t, 3> below, std::array<uint8_t, 3> above) {
  std::vector<uint8_t> pixels;
  for (int y = 0; y < height; ++y)
    for (int x = 0; x < width; ++x) {
      // Row 0 is the lowest one, so the lower half comes first in the bytes.
      const auto& color = y < height / 2 ? below : above;
      pixels.insert(pixels.end(), {color[0], color[1], color[2], 255});
    }
  return pixels;
}

TEST_F(TestWorld, VideoKeepsPicturesAndTimes) {
  std::filesystem::path file = testing::TempDir() + "video" + std::to_string(getpid()) + ".mp4";
  {
    VideoWriter writer(file, {.width = 320, .height = 180});
    // The blue of the lower half counts the frames: it rises by 5 up to 235, which still fits into
    // a byte. 48 frames at 24 a second make 2 seconds.
    for (int i = 0; i < 48; ++i) writer.Write(Halves(320, 180, {200, 30, uint8_t(i * 5)}, {20, 120, 220}), i / 24.0);
    EXPECT_FALSE(std::filesystem::exists(file));
    writer.Finish();
  }
  VideoReader reader(file);
  EXPECT_EQ(reader.Width(), 320);
  EXPECT_NEAR(reader.Length(), 2, 0.05);
  VideoFrame frame;
  // The second pass shows that Rewind leads back to the first frame with times from 0.
  for (int pass = 0; pass < 2; ++pass) {
    for (int i = 0; i < 48; ++i) {
      ASSERT_TRUE(reader.Read(frame));
      EXPECT_NEAR(frame.time, i / 24.0, 1e-3);
      // Row 20 is in the lower half, row 170 in the upper one. A pixel has four bytes, and the
      // third one is blue.
      EXPECT_NEAR(frame.pixels[(20 * 320 + 50) * 4], 200, 8);
      EXPECT_NEAR(frame.pixels[(20 * 320 + 50) * 4 + 2], i * 5, 8);
      EXPECT_NEAR(frame.pixels[(170 * 320 + 50) * 4 + 2], 220, 8);
    }
    EXPECT_FALSE(reader.Read(frame));
    reader.Rewind();
  }
  std::filesystem::remove(file);
}

TEST_F(PictureWorld, FilmsTheCameraAndPlaysIt) {
  Camera* camera = Add<Camera>();
  camera->background = Color(0.8f, 0.2f, 0.2f);
  auto recorder = std::make_unique<VideoRecorder>(camera, VideoSettings{.width = 320, .height = 180});
  // Fifty frames become about a second of film, whose colour changes in its middle.
  for (int i = 0; i < 50; ++i) {
    if (i == 25) camera->background = Color(0.1f, 0.3f, 0.9f);
    Frame();
  }
  Text file;
  recorder->Finish([&](const Text& path) { file = path; });
  // The recorder goes before the film is done, yet the path must still arrive during the next
  // frames.
  recorder = nullptr;
  world.Run(0.1);
  ASSERT_FALSE(file.IsAbsent());

  Ref<VideoClip> clip = VideoClip::Open(file.Str());
  ASSERT_TRUE(clip);
  EXPECT_EQ(clip->Width(), 320);
  EXPECT_NEAR(clip->Length(), 1, 0.06);

  VideoPlayer* player = Add<VideoPlayer>();
  int ends = 0;
  player->OnEnd.Add([&] { ++ends; });
  player->SetClip(clip);
  player->target = Texture::Create(320, 180);
  auto colour = [&] {
    const Bytes& raw = player->target->Raw();
    // The pixel in the middle of the picture: row 90, column 160.
    int at = (90 * 320 + 160) * 4;
    return std::array{raw[at] / 255.0f, raw[at + 1] / 255.0f, raw[at + 2] / 255.0f};
  };
  player->loop = true;
  player->Play();
  for (int pass = 0; pass < 2; ++pass) {
    // At 0.3 the first colour is seen, and the second that passes in the pause must not move the
    // film on. Another 0.4 leads to 0.7, behind the change, and the rest completes one length.
    // Each pass thus ends where it began.
    world.Run(0.3);
    EXPECT_NEAR(colour()[0], 0.8f, 0.04f);
    player->Pause();
    world.Run(1);
    EXPECT_TRUE(player->IsPaused());
    EXPECT_NEAR(colour()[2], 0.2f, 0.04f);
    player->Play();
    world.Run(0.4);
    EXPECT_NEAR(colour()[2], 0.9f, 0.04f);
    world.Run(clip->Length() - 0.7);
  }
  world.Run(0.04);
  EXPECT_EQ(ends, 2);
  // Without the loop the film ends once more and stays there.
  player->loop = false;
  world.Run(1.1);
  EXPECT_FALSE(player->IsPlaying());
  EXPECT_EQ(ends, 3);
}

TEST_F(PictureWorld, FilmsAreWholeOrNotThere) {
  auto files = [] {
    std::string names;
    // Keeps just the endings of the recorder's files, as the rest of their names may differ. An
    // unfinished film gives ".mp4.part".
    for (const auto& file : Files::List(""))
      if (file.name.StartsWith("recording")) names += file.name.Str().substr(file.name.Str().find('.'));
    return names;
  };
  auto film = [&] {
    auto recorder = std::make_unique<VideoRecorder>(Add<Camera>(), VideoSettings{.width = 320, .height = 180});
    world.Run(0.3);
    EXPECT_EQ(files(), ".mp4.part");
    return recorder;
  };
  // The recorder that is returned isn't kept, so it is destroyed right here without Finish.
  film();
  world.Run(0.1);
  EXPECT_EQ(files(), "");

  // One name looks like the recorder's own, the other doesn't and has to survive.
  for (const char* left : {"recording-1798342.mp4.part", "holiday.mp4.part"}) Files::WriteText(left, "x");
  VideoRecorder::RemoveLeftovers();
  EXPECT_EQ(files(), "");
  EXPECT_TRUE(exists(Files::DataFolder() / "holiday.mp4.part"));

  auto recorder = film();
  Text file;
  // Finishing as late as this must still work: the path has to be there when Close returns, with
  // no frame left to wait for.
  App::OnQuitting->Add([&] { recorder->Finish([&](const Text& path) { file = path; }); });
  world.Close();
  EXPECT_EQ(VideoReader(file.Str()).Width(), 320);
}

}  // namespace
}  // namespace engine
