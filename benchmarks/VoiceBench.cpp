#include <arpa/inet.h>
#include <opus/opus.h>
#include <sys/socket.h>
#include <unistd.h>

#include "Bench.h"
#include "engine/web/UdpSocket.h"
#include "services/voice/HeardVoice.h"
#include "services/voice/SpokenVoice.h"
#include "services/voice/VoiceRelay.h"
#include "support/Speech.h"

using namespace services;
using engine::SampleRing;

namespace {

constexpr int kSecond = 100;  // parts

// What a game does beside its frames while its player talks and hears two mates, in shares of one processor.
void MeasureGame() {
  auto played = std::make_shared<SampleRing>();
  SpokenVoice mouth(played);
  HeardVoice mates[2];
  engine::Speech speech(140);
  std::vector<std::array<float, SpokenVoice::kPart>> said(10 * kSecond);
  for (auto& part : said) speech(part);

  std::vector<voice::Speech> frames;
  double start = bench::ThreadSeconds();
  for (auto& part : said) {
    for (float sample : part) played->Write(sample * 0.3f);
    if (const voice::Speech* frame = mouth.Hear(part)) frames.push_back(*frame);
  }
  const double speaking = (bench::ThreadSeconds() - start) / 10;

  start = bench::ThreadSeconds();
  std::array<float, 2 * SpokenVoice::kPart> heard;
  for (const voice::Speech& frame : frames)
    for (HeardVoice& mate : mates) {
      mate.Put(frame, 0);
      mate.Read(heard);
    }
  const double hearing = (bench::ThreadSeconds() - start) / 10;
  bench::Ratio("speaking, to the time that it lasts", 0.05, speaking);
  bench::Ratio("hearing two mates, to the time that it lasts", 0.01, hearing);
}

}  // namespace

BENCH(voice) { MeasureGame(); }
