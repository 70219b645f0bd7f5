#include <arpa/inet.h>
#include <sys/socket.h>
#include <unistd.h>

#include "Bench.h"
#include "services/voice/HeardVoice.h"
#include "services/voice/SpokenVoice.h"
#include "services/voice/VoiceLine.h"
#include "services/voice/VoiceRelay.h"
#include "support/Speech.h"

using namespace services;

namespace {

// What a game does beside its frames, as a share of one processor's time.
void MeasureGame() {
  constexpr int kSeconds = 10, kParts = 100 * kSeconds;
  auto played = std::make_shared<engine::SampleRing>();
  SpokenVoice mouth(played);
  HeardVoice mates[2];
  engine::Speech speech(140);
  std::vector<std::array<float, SpokenVoice::kPart>> said(kParts);
  for (auto& part : said) speech(part);

  std::vector<voice::Speech> frames;
  double start = bench::ThreadSeconds();
  for (auto& part : said) {
    for (float sample : part) played->Write(sample * 0.3f);
    if (const voice::Speech* frame = mouth.Hear(part)) frames.push_back(*frame);
  }
  bench::Ratio("talking, to the time that it lasts", 0.04, (bench::ThreadSeconds() - start) / kSeconds);

  std::array<float, 2 * SpokenVoice::kPart> heard;
  start = bench::ThreadSeconds();
  const long before = bench::Allocations();
  for (const voice::Speech& frame : frames)
    for (HeardVoice& mate : mates) {
      mate.Put(frame, 0);
      mate.Read(heard);
    }
  const double hearing = (bench::ThreadSeconds() - start) / kSeconds, made = double(bench::Allocations() - before);
  bench::Count("allocations while hearing", 0, made);
  bench::Ratio("hearing two mates, to the time that it lasts", 0.02, hearing);
}

// What the backend does for each datagram, against the bare way of its bytes.
void MeasureRelay() {
  VoiceRelay relay("secret");
  const uint16_t port = bench::FreePort();
  relay.Open(port, false);
  relay.SetMembers("T_1", {"0", "1", "2"});
  VoiceLine lines[3];
  for (int i = 0; i < 3; ++i) {
    const std::string account = std::to_string(i), key = relay.KeyOf(account);
    relay.SetAddresses(account, {"127.0.0.1"});
    lines[i].Follow({.logIn = 1,
                     .host = "127.0.0.1",
                     .port = port,
                     .account = account,
                     .right = voice::RightTo(key, account),
                     .channels = {{.join = 1, .name = "T_1", .right = voice::RightTo(key, "T_1")}}});
  }
  double now = 100;
  auto turn = [&] {
    now += 0.02;
    for (VoiceLine& line : lines) line.Work(now);
    relay.Serve(now);
  };
  while (lines[0].Known().channels[0].members.size() < 3) turn();

  // Only their sockets: the listeners' own work doesn't count.
  voice::Speech speech{.size = 60};
  auto drain = [&] {
    uint8_t bytes[200];
    for (VoiceLine& line : lines)
      while (recv(line.Socket(), bytes, sizeof bytes, 0) >= 0) {}
  };
  sockaddr_in to{.sin_family = AF_INET, .sin_port = htons(port)};
  to.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
  const int plain = socket(AF_INET, SOCK_DGRAM | SOCK_NONBLOCK, 0),
            ears = socket(AF_INET, SOCK_DGRAM | SOCK_NONBLOCK, 0);
  sockaddr_in own{.sin_family = AF_INET}, ear{.sin_family = AF_INET};
  own.sin_addr = ear.sin_addr = to.sin_addr;
  for (auto [file, address] : {std::pair(plain, &own), {ears, &ear}}) {
    socklen_t size = sizeof(sockaddr_in);
    bind(file, reinterpret_cast<sockaddr*>(address), size);
    getsockname(file, reinterpret_cast<sockaddr*>(address), &size);
  }
  bench::Ratio(
      "passing a frame on to two, to the bare way of its bytes", 2,
      [&] {
        ++speech.frame;
        lines[0].Say("T_1", speech);
        relay.Serve(now += 0.02);
        drain();
      },
      [&] {
        uint8_t bytes[1'200]{};
        sendto(ears, bytes, 75, 0, reinterpret_cast<sockaddr*>(&own), sizeof own);
        while (recv(plain, bytes, sizeof bytes, 0) >= 0)
          for (int i = 0; i < 2; ++i) sendto(plain, bytes, 79, 0, reinterpret_cast<sockaddr*>(&ear), sizeof ear);
        for (int i = 0; i < 3; ++i)
          while (recv(ears, bytes, sizeof bytes, 0) >= 0) {}
      });
  close(plain);
  close(ears);
}

}  // namespace

BENCH(voice) {
  MeasureGame();
  MeasureRelay();
}
