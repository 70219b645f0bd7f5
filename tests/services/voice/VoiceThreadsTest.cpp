#include <unistd.h>

#include <fstream>
#include <thread>

#include "engine/audio/Speaker.h"
#include "engine/world/World.h"
#include "services/voice/RelayedVoice.h"
#include "services/voice/VoiceRelay.h"
#include "support/Speech.h"

namespace services {
namespace {

using engine::World;

// The real thing: threads, sockets, and devices that are files.
TEST(VoiceThreads, AVoiceGoesFromDeviceToDevice) {
  const std::string folder = std::filesystem::temp_directory_path() / ("voice" + std::to_string(getpid()));
  std::filesystem::create_directories(folder);
  std::vector<float> said(48'000 * 40);
  engine::Speech{130}(said);
  std::ofstream(folder + "/in", std::ios::binary)
      .write(reinterpret_cast<const char*>(said.data()), std::streamsize(said.size() * sizeof(float)));
  setenv("SDL_AUDIODRIVER", "disk", 1);
  setenv("SDL_DISKAUDIOFILEIN", (folder + "/in").c_str(), 1);

  uint16_t port = uint16_t(20'000 + getpid() % 9'000);
  VoiceRelay relay("secret");
  while (!relay.Open(port, false)) ++port;
  relay.ServeAside();
  relay.SetMembers("T_1", {"ann", "bob"});

  struct Player {
    Player(const std::string& folder, const std::string& name) {
      setenv("SDL_DISKAUDIOFILE", (folder + "/" + name).c_str(), 1);
      world.emplace(engine::WorldSettings{.driven = false, .headless = false});
      voice = &*RelayedVoice::Current;
    }
    std::optional<World> world;
    RelayedVoice* voice;
    Ref<VoiceChannel> channel;
  };
  {
    Player players[] = {{folder, "ann"}, {folder, "bob"}};
    const engine::Text server = engine::Format("127.0.0.1:{0}", port);
    auto run = [&](const std::function<bool()>& until) {
      for (int i = 0; i < 3'000 && !until(); ++i) {
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
        for (Player& player : players) player.world->Frame(0.01);
      }
      EXPECT_TRUE(until());
    };
    for (int i = 0; i < 2; ++i) {
      World::Use use(*players[i].world);
      const std::string account = i == 0 ? "ann" : "bob";
      relay.SetAddresses(account, {"127.0.0.1"});
      const engine::Text key = relay.KeyOf(account);
      Ref<VoiceSession> session = players[i].voice->Session(account);
      session->LogIn(server, session->Token(key, 60), {});
      run([&] { return session->GetState() == VoiceSession::State::LoggedIn; });
      players[i].channel = session->Channel("T_1");
      players[i].channel->Connect(players[i].channel->Token(key, 60), {}, {});
    }
    players[0].voice->SetInputMuted(false);
    run([&] {
      auto participants = players[1].channel->Participants();
      return participants.size() == 2 && participants[0]->Energy() > 0.05f;
    });
    int frames = 0;
    run([&] { return ++frames > 300; });
    players[0].voice->SetInputMuted(true);
    run([&] { return players[1].channel->Participants()[0]->Energy() == 0; });
  }
  std::ifstream file(folder + "/bob", std::ios::binary);
  std::vector<float> heard(std::filesystem::file_size(folder + "/bob") / sizeof(float));
  file.read(reinterpret_cast<char*>(heard.data()), std::streamsize(heard.size() * sizeof(float)));
  std::vector<float> second(48'000);
  double loudest = 0, pitch = 0;
  for (size_t from = 0; from + 96'000 <= heard.size(); from += 48'000) {
    for (size_t i = 0; i < second.size(); ++i) second[i] = heard[from + 2 * i];
    if (engine::LoudnessOf(second) <= loudest) continue;
    loudest = engine::LoudnessOf(second);
    pitch = engine::PitchOf(second);
  }
  EXPECT_GT(loudest, 0.02);
  EXPECT_NEAR(pitch, 130, 12);
  std::filesystem::remove_all(folder);
}

}  // namespace
}  // namespace services
