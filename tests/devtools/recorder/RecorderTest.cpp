/*
 * Plays matches and writes files of chosen sizes to see when the recorder films and what the
 * uploader does with the films. Films begin in the data folder, and an upload moves them to the
 * player's folder in the local cloud. The tests follow them by listing both folders and by
 * counting logged lines.
 */
#include "devtools/recorder/GameplayVideoRecorder.h"
#include "devtools/recorder/GameplayVideoUploader.h"
#include "engine/graphics/Painter.h"
#include "engine/graphics/Screen.h"
#include "engine/video/VideoReader.h"
#include "engine/world/App.h"
#include "engine/world/Resources.h"
#include "match/rules/ModeManagerBase.h"
#include "match/session/GameServerConnector.h"
#include "match/session/MatchHost.h"
#include "online/LocalPlayerInfo.h"
#include "online/remote/RemoteActionsManager.h"
#include "services/LocalCloudFiles.h"
#include "support/menu/MenuTest.h"

namespace game {
namespace {

struct RecorderTest : MenuTest {
  // The flag must be there before Enter, as the recorder only comes with it. Without it Find gives
  // nothing and the next line has no recorder to ask for its uploader.
  void EnterRecording() {
    WorldSettings::Current->arguments.push_back("-record");
    Enter();
    recorder = Scenes::Find<GameplayVideoRecorder>();
    uploader = recorder->Get<GameplayVideoUploader>();
  }
  static std::vector<Text> Films(const Files::Path& folder) {
    std::vector<Text> names;
    // A folder that does not exist counts as empty, so Cloud() can be asked before the first
    // upload.
    if (!std::filesystem::exists(folder)) return names;
    for (const Files::Entry& file : Files::List(folder))
      if (file.name.Contains(".mp4")) names.push_back(file.name);
    return names;
  }
  static Files::Path Cloud() {
    return Files::DataFolder() / "cloud/gameplay_uploads" / LocalPlayerInfo::PlayerID().Str();
  }
  // Counts over all lines held so far, so the numbers add up within a test: two finished uploads
  // mean two since its start.
  int Logged(std::string_view part) {
    return int(std::ranges::count_if(lines, [&](const Text& line) { return line.Contains(part); }));
  }

  Ref<GameplayVideoRecorder> recorder;
  Ref<GameplayVideoUploader> uploader;
};

TEST_F(RecorderTest, FilmsAMatchThatPlaysBack) {
  Screen::SetResolution(650, 370);
  EnterRecording();
  // Half a second of film is small, and a film below the limit would be dropped instead of
  // uploaded.
  uploader->minUploadSizeMb = 0.001f;
  recorder->sceneSettings.Add({.sceneName = "ROOF"});
  Await([&] { return recorder->IsRecording(); });  // the menu, of which nothing is drawn

  MatchHost::Inst()->preferredArenas = {"Rooftop"};
  MatchHost::Inst()->StartMatch("brawl");
  Await([&] { return ModeManagerBase::HasInstance() && recorder->IsRecording(); });
  // Only this half second is drawn. Without it the frames would be alike and the count of pictures
  // below would fail.
  Painter::Current->isBlind = false;
  Run(0.5);
  Painter::Current->isBlind = true;
  GameServerConnector::Inst()->ExitToMenu();
  Await([&] { return Logged("Finished uploading") > 0; });

  // The film leaves the data folder once it is uploaded.
  EXPECT_TRUE(Films(Files::DataFolder()).empty());
  ASSERT_EQ(Films(Cloud()), std::vector<Text>{"rec_001_Rooftop_Brawl.mp4"});
  VideoReader film(Cloud() / "rec_001_Rooftop_Brawl.mp4");
  EXPECT_EQ(std::pair(film.Width(), film.Height()), std::pair(320, 180));
  // Equal frames fall together in the set, so ten entries need ten different pictures, not just
  // ten frames.
  std::set<std::vector<uint8_t>> pictures;
  for (VideoFrame frame; film.Read(frame);) pictures.insert(frame.pixels);
  EXPECT_GE(pictures.size(), 10);
}

TEST_F(RecorderTest, UploadsOneAtATimeAndDropsSmallFilms) {
  EnterRecording();
  uploader->minUploadSizeMb = 3;
  // The clock is set an hour back here and two hours forward further down, so the second round
  // sees the same files as an hour old.
  Clock::SetUtc(std::time(nullptr) * int64_t(1000) - 3'600'000);  // to it all files are young
  const char *small = "rec_001_Rooftop_Brawl.mp4", *holiday = "holiday.mp4";
  const std::vector<Text> large{"rec_002_Tutorial_None.mp4", "recording-1798342.mp4"};
  for (auto [name, size] : {std::pair(small, 1), {large[0].c_str(), 4}, {large[1].c_str(), 4}, {holiday, 1}})
    Files::WriteText(name, std::string(size * 1'000'000, 'x'));
  services::LocalCloudFiles::Current->FailNext(1);
  uploader->UploadFiles();
  // Both rec_001 and holiday.mp4 have 1 Mb, but there is one such line: a name that is not a
  // recording's is neither dropped nor uploaded.
  EXPECT_EQ(Logged("Skip uploading as the size is small: 1 Mb"), 1);
  EXPECT_EQ(Logged("Start uploading"), 1);
  Await([&] { return Logged("The service failed.") > 0; });
  // The failed upload leaves its file in place, so both large films are there for the second
  // round.
  const std::vector<Text> kept{holiday, large[0], large[1]};
  EXPECT_EQ(Films(Files::DataFolder()), kept);

  Files::WriteText("rec_003_MainMenu_None.mp4", "x");
  Clock::SetUtc(Clock::UtcMs() + 7'200'000);
  uploader->UploadFiles();
  EXPECT_EQ(Films(Files::DataFolder()), kept);
  // 4,000,000 bytes / 1024 = 3906 kb, once for each large film.
  Await([&] { return Logged("Finished uploading... (3906 kb)") == 2; });
  EXPECT_EQ(Films(Cloud()), large);
  EXPECT_EQ(Films(Files::DataFolder()), std::vector<Text>{holiday});
}

TEST_F(RecorderTest, LeavesThePlayerHisLastRoom) {
  EnterRecording();
  Await([&] { return recorder->IsRecording(); });
  // No disk has this much room, so the running film ends and the first try below starts none. With
  // 0 the second try succeeds.
  recorder->leastRoom = std::numeric_limits<int64_t>::max();
  Run(6);
  EXPECT_FALSE(recorder->IsRecording());
  for (bool isThere : {false, true}) {
    if (isThere) recorder->leastRoom = 0;
    recorder->TryStartRecording();
    Run(3);
    EXPECT_EQ(recorder->IsRecording(), isThere);
  }
}

TEST_F(RecorderTest, ComesOnlyWhenAskedForAndOnlyOnce) {
  Enter();
  EXPECT_FALSE(Scenes::Find<GameplayVideoRecorder>(WithInactive));
  // Two clones leave one recorder and one line about its start.
  for (int i = 0; i < 2; ++i) Clone(RemoteActionsManager::Inst()->gameplayRecorderPrefab);
  Run(3);
  EXPECT_EQ(Logged("Start Recording 640x360"), 1);
  App::OnFocused->Raise(false);
  EXPECT_FALSE(Scenes::Find<GameplayVideoRecorder>()->IsRecording());
  EXPECT_EQ(Scenes::FindAll<GameplayVideoRecorder>().Count(), 1);
}

}  // namespace
}  // namespace game
