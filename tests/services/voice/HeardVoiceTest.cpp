/*
 * Sends synthetic speech through the encoder, a simulated line and the decoder, then measures what
 * comes out. Call does all of it in its constructor, in steps of 10 ms of counted time, and keeps
 * both the spoken and the heard samples. The tests compare the two by lag, pitch and loudness, at
 * moments late enough for the receiver to have settled.
 */
#include "services/voice/HeardVoice.h"

#include <gtest/gtest.h>

#include <random>

#include "services/voice/SpokenVoice.h"
#include "support/Speech.h"

namespace services {
namespace {

using engine::SampleRing;

struct Line {
  double loss, jitter;  // a share; in seconds
  double outage = 0;    // from then on all of it comes at once
};

constexpr double kInterruption = 3;  // s, when a line's outage or a microphone's pause begins

// A voice over a bad line, as it is heard. Nothing waits for real time.
struct Call {
  Call(Line line, double seconds, float volume = 0.3f, double pause = 0) {
    // The fixed seed loses and delays the same frames in each run.
    std::mt19937_64 random(1);
    // The upper 53 bits divided by 2^53 give an even spread from 0 up to, but not including, 1.
    auto chance = [&] { return double(random() >> 11) / double(1ull << 53); };
    SpokenVoice mouth(std::make_shared<SampleRing>());
    mouth.Begin(1'000);
    HeardVoice ear;
    engine::Speech speech(140, volume);
    // Sorted by time of arrival, so jitter can make frames overtake each other, and frames due at
    // the same moment are all kept.
    std::multimap<double, voice::Speech> underWay;
    std::array<float, SpokenVoice::kPart> part;
    for (double now = 0; now < seconds; now += 0.01) {
      speech(part);
      said.insert(said.end(), part.begin(), part.end());
      auto isWithin = [&](double length) { return now >= kInterruption && now < kInterruption + length; };
      // During a pause the encoder isn't called at all, as if the microphone delivered nothing.
      if (const voice::Speech* frame = isWithin(pause) ? nullptr : mouth.Hear(part)) {
        ++frames;
        bytes += frame->size;
        // With an outage of 0.5 s, a frame spoken at 3.2 s leaves at 3.5 s, together with all
        // others held back.
        const double sent = isWithin(line.outage) ? kInterruption + line.outage : now;
        if (chance() >= line.loss) underWay.emplace(sent + chance() * line.jitter, *frame);
      }
      for (; !underWay.empty() && underWay.begin()->first <= now; underWay.erase(underWay.begin()))
        ear.Put(underWay.begin()->second, now);
      ear.Read(part);
      heard.insert(heard.end(), part.begin(), part.end());
    }
  }

  // How far the words lag behind, by their loudness, and how much alike both are then.
  std::pair<double, double> Lag(double from, double to) const {
    constexpr size_t kStep = 240;
    auto curve = [&](const std::vector<float>& sound) {
      std::vector<double> levels;
      for (size_t i = size_t(from * 48'000); i + kStep < size_t(to * 48'000); i += kStep)
        levels.push_back(engine::LoudnessOf(std::span(sound).subspan(i, kStep)));
      return levels;
    };
    const std::vector<double> a = curve(said), b = curve(heard);
    std::pair<double, double> best;
    // Tries delays of 0 to 59 steps of 5 ms, up to 295 ms, and correlates each loudness of the
    // heard voice with that of the spoken one so much earlier.
    for (size_t lag = 0; lag < 60; ++lag) {
      double ab = 0, aa = 0, bb = 0, sumA = 0, sumB = 0;
      const double count = double(a.size() - lag);
      for (size_t i = lag; i < a.size(); ++i) sumA += a[i - lag], sumB += b[i];
      for (size_t i = lag; i < a.size(); ++i) {
        const double x = a[i - lag] - sumA / count, y = b[i] - sumB / count;
        ab += x * y, aa += x * x, bb += y * y;
      }
      // Complete silence has no variance and would divide by zero. It yields a lag of 0, so a
      // short lag means something only along with a high likeness.
      const double likeness = bb > 0 ? ab / std::sqrt(aa * bb) : 0;
      if (likeness > best.second) best = {double(lag) * kStep / 48'000, likeness};
    }
    return best;
  }

  std::vector<float> said, heard;
  int frames = 0, bytes = 0;
};

TEST(HeardVoice, WaitsNoLongerThanTheLineNeeds) {
  const struct {
    Line line;
    double longestLag;
  } cases[] = {{{0, 0}, 0.06}, {{0, 0.04}, 0.1}, {{0.05, 0.04}, 0.1}, {{0.05, 0.1}, 0.17}};
  for (const auto& [line, longestLag] : cases) {
    SCOPED_TRACE(testing::Message() << line.loss << " lost, " << line.jitter << " s of jitter");

    const Call call(line, 12);
    // The first 6 s are left out, in which the receiver still adapts to the line.
    const auto [lag, likeness] = call.Lag(6, 12);
    EXPECT_LT(lag, longestLag);
    EXPECT_GT(likeness, 0.85);
    EXPECT_NEAR(engine::PitchOf(std::span(call.heard).subspan(8 * 48'000, 48'000)), 140, 12);
    // On average less than 4,000 bytes, or 32 kbit, for each second spoken.
    EXPECT_LT(call.bytes / 12, 4'000);
  }
}

// As when he changes his headset, or his Wi-Fi hangs.
TEST(HeardVoice, ComesBackAfterAnyPauseOfTheMicrophoneOrTheLine) {
  for (double length : {0.1, 0.35, 0.5, 0.62, 0.9})
    for (bool isLine : {false, true}) {
      SCOPED_TRACE(testing::Message() << length << " s of the " << (isLine ? "line" : "microphone"));
      const Call call({0, 0.01, isLine ? length : 0}, 5, 0.3f, isLine ? 0 : length);
      // The voice has 0.2 s to return: after 0.5 s of silence, the half second from 3.7 s on is
      // measured.
      const auto back = size_t((kInterruption + length + 0.2) * 48'000);
      EXPECT_GT(engine::LoudnessOf(std::span(call.heard).subspan(back, 24'000)), 0.05);
    }
}

TEST(HeardVoice, IsAsLoudFromAnyMicrophone) {
  auto level = [](const std::vector<float>& sound) { return 20 * std::log10(engine::LoudnessOf(sound)); };
  // Each volume is four times the one before, about 12 dB, so the inputs lie some 36 dB apart.
  for (float volume : {0.005f, 0.02f, 0.08f, 0.32f}) {
    const Call call({0, 0}, 18, volume);
    // Only the last 4 of 18 s count, when the gain has had time to adapt.
    EXPECT_NEAR(level({call.heard.end() - 4 * 48'000, call.heard.end()}), -18, 3.5) << level(call.said) << " dBFS";
  }
}

}  // namespace
}  // namespace services
