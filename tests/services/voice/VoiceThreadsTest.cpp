/*
 * Sends speech through the voice services in real time: a file or pipe serves as one player's
 * microphone, a relay on the loopback passes the voice on, and the other player's loudspeaker is a
 * file. `Join` adds a player with its own world and session, and `Run` steps the worlds of all
 * players until a condition holds. Device paths travel in environment variables, which the whole
 * process shares, so players are made one after another.
 */
#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <csignal>
#include <fstream>
#include <list>
#include <thread>

#include "engine/audio/Speaker.h"
#include "engine/world/World.h"
#include "services/voice/RelayedVoice.h"
#include "services/voice/VoiceRelay.h"
#include "support/Speech.h"

namespace services {
namespace {

using engine::World;

constexpr auto kMoment = std::chrono::milliseconds(10);

// The real thing: threads, sockets, and devices that are files.
class VoiceThreads : public testing::Test {
 public:
  struct Player {
    Player(const std::string& file) {
      // Set before the world is made, and the wait below lasts until the file exists, so the next
      // player can't change the path too early.
      setenv("SDL_DISKAUDIOFILE", file.c_str(), 1);
      world.emplace(engine::WorldSettings{.driven = false, .headless = false});
      voice = &*RelayedVoice::Current;
      while (!std::filesystem::exists(file)) std::this_thread::sleep_for(kMoment);  // its loudspeaker
    }
    std::optional<World> world;
    RelayedVoice* voice;
    Ref<VoiceChannel> channel;
  };

  VoiceThreads() {
    std::filesystem::create_directories(folder);
    setenv("SDL_AUDIODRIVER", "disk", 1);
    setenv("SDL_DISKAUDIOFILEIN", microphone.c_str(), 1);
    while (!relay.Open(port, false)) ++port;
    relay.ServeAside();
    relay.SetMembers("T_1", {"ann", "bob"});
  }
  ~VoiceThreads() override { std::filesystem::remove_all(folder); }

  // Gives up after 3'000 rounds of at least 10 ms, so no sooner than 30 seconds. `until` is asked
  // once more after its success and must still hold then.
  void Run(const std::function<bool()>& until) {
    for (int i = 0; i < 3'000 && !until(); ++i) {
      std::this_thread::sleep_for(kMoment);
      for (Player& player : players) player.world->Frame(0.01);
    }
    EXPECT_TRUE(until());
  }
  void Run(int frames) {
    // With 3, the count goes 2, 1, 0 for three frames, and -1 ends it. More than 3'000 frames
    // would fail.
    Run([&] { return --frames < 0; });
  }
  void Join(const std::string& account) {
    Player& player = players.emplace_back(folder + "/" + account);
    World::Use use(*player.world);
    relay.SetAddresses(account, {"127.0.0.1"});
    const engine::Text key = relay.KeyOf(account);
    Ref<VoiceSession> session = player.voice->Session(account);
    session->LogIn(engine::Format("127.0.0.1:{0}", port), session->Token(key, 60), {});
    Run([&] { return session->GetState() == VoiceSession::State::LoggedIn; });
    player.channel = session->Channel("T_1");
    player.channel->Connect(player.channel->Token(key, 60), {}, {});
  }
  bool HearsAnn() {
    auto participants = players.back().channel->Participants();
    return participants.size() == 2 && participants[0]->Energy() > 0.05f;
  }
  static std::vector<float> Said(int seconds) {
    std::vector<float> said(48'000 * size_t(seconds));
    engine::Speech{130}(said);
    return said;
  }

  const std::string folder = std::filesystem::temp_directory_path() / ("voice" + std::to_string(getpid()));
  const std::string microphone = folder + "/in";
  // Runs side by side start apart: process 12345 begins at 20'000 + 3'345 = 23'345, and the
  // constructor counts up until `Open` succeeds.
  uint16_t port = uint16_t(20'000 + getpid() % 9'000);
  VoiceRelay relay{"secret"};
  std::list<Player> players;
};

TEST_F(VoiceThreads, AVoiceGoesFromDeviceToDevice) {
  const std::vector<float> said = Said(40);
  std::ofstream(microphone, std::ios::binary)
      .write(reinterpret_cast<const char*>(said.data()), std::streamsize(said.size() * sizeof(float)));
  Join("ann");
  Join("bob");
  players.front().voice->SetInputMuted(false);
  Run([&] { return HearsAnn(); });
  Run(300);
  players.front().voice->SetInputMuted(true);
  Run([&] { return players.back().channel->Participants()[0]->Energy() == 0; });
  players.clear();

  std::ifstream file(folder + "/bob", std::ios::binary);
  std::vector<float> heard(std::filesystem::file_size(folder + "/bob") / sizeof(float));
  file.read(reinterpret_cast<char*>(heard.data()), std::streamsize(heard.size() * sizeof(float)));
  std::vector<float> second(48'000);
  double loudest = 0, pitch = 0;
  // The file is read as stereo: 96'000 floats are one second, and the window moves on by half of
  // that. Taking the loudest one skips the silence before and after the speech.
  for (size_t from = 0; from + 96'000 <= heard.size(); from += 48'000) {
    for (size_t i = 0; i < second.size(); ++i) second[i] = heard[from + 2 * i];
    if (engine::LoudnessOf(second) <= loudest) continue;
    loudest = engine::LoudnessOf(second);
    pitch = engine::PitchOf(second);
  }
  EXPECT_GT(loudest, 0.02);
  // `Speech` sways by 6 percent, so its 130 Hz range from 122.2 to 137.8.
  EXPECT_NEAR(pitch, 130, 12);
}

// A pipe opens once somebody writes into it, as a wireless headset does once it has woken up.
TEST_F(VoiceThreads, NobodyWaitsForASlowMicrophone) {
  // Writing to a pipe whose reader has gone then returns an error instead of ending the process.
  std::signal(SIGPIPE, SIG_IGN);
  ASSERT_EQ(mkfifo(microphone.c_str(), 0600), 0);
  auto connect = [&] { return open(microphone.c_str(), O_WRONLY | O_NONBLOCK); };  // -1 while it isn't being opened
  Join("ann");
  Join("bob");
  RelayedVoice& ann = *players.front().voice;
  auto toggle = [&] {
    for (bool isMuted : {false, true, false}) {
      ann.SetInputMuted(isMuted);
      Run(3);
    }
  };
  std::atomic<bool> isOver = false, wasStuck = false;
  // After 60 seconds this opens the pipe again and again, which frees a reader blocked in opening
  // it, so the test fails instead of hanging. Nothing may return before the join: destroying a
  // joinable thread ends the process.
  std::thread rescue([&] {
    for (int i = 0; i < 6'000 && !isOver; ++i) std::this_thread::sleep_for(kMoment);
    for (wasStuck = !isOver; !isOver; std::this_thread::sleep_for(kMoment)) close(connect());
  });

  toggle();
  std::optional<bool> isThere;
  {
    World::Use use(*players.front().world);
    ann.FindMicrophone([&](bool answer) { isThere = answer; });
  }
  Run(30);
  EXPECT_FALSE(ann.IsDeaf());
  int pipe = -1;
  // `until` is asked again after its success, so a pipe that is open is kept, not opened twice.
  Run([&] { return pipe >= 0 || (pipe = connect()) >= 0; });
  const std::vector<float> said = Said(5);
  auto left = std::as_bytes(std::span(said));
  Run([&] {
    // A full pipe takes a part or returns -1, so `left` moves on only by what was taken.
    const ssize_t written = write(pipe, left.data(), left.size());
    if (written > 0) left = left.subspan(size_t(written));
    return HearsAnn();
  });
  EXPECT_EQ(isThere, true);
  close(pipe);

  // And the game ends while it opens once more.
  ann.SetInputMuted(true);
  Run(10);
  toggle();
  players.clear();
  // Set after the worlds have ended, so that the rescue covers a hang in `players.clear()`, too.
  isOver = true;
  rescue.join();
  EXPECT_FALSE(wasStuck);
  while ((pipe = connect()) >= 0) close(pipe), std::this_thread::sleep_for(kMoment);
}

}  // namespace
}  // namespace services
