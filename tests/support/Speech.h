#pragma once

#include <cmath>
#include <span>
#include <vector>

namespace engine {

// Somebody who talks without a pause: four syllables a second on vowels, with a melody around his pitch in Hz.
//   Microphone::Current->SetSource(Speech(120));
class Speech {
 public:
  explicit Speech(double pitch, float volume = 0.3f) : m_Pitch(pitch), m_Volume(volume) {}

  void operator()(std::span<float> samples) {
    for (float& sample : samples) sample = Next();
  }
  float Next() {
    constexpr double kRate = 48'000, kTurn = 2 * M_PI, kSyllables = 4, kHighest = 3'500;
    const double time = double(m_Count++) / kRate, pitch = m_Pitch * (1 + 0.06 * std::sin(kTurn * 0.7 * time));
    const double vowel = 500 + 250 * std::sin(kTurn * 1.3 * time);
    m_Phase = std::fmod(m_Phase + pitch / kRate, 1);
    double sum = 0;
    for (int i = 1; i * pitch < kHighest; ++i) {
      auto near = [&](double formant, double width) { return 1 / (1 + std::pow((i * pitch - formant) / width, 2)); };
      sum += std::sin(kTurn * i * m_Phase) * (near(vowel, 120) + 0.4 * near(3 * vowel, 200) + 0.05);
    }
    return float(sum * std::pow(std::sin(M_PI * kSyllables * time), 2)) * m_Volume;
  }

 private:
  double m_Pitch, m_Phase = 0;
  float m_Volume;
  long m_Count = 0;
};

inline double LoudnessOf(std::span<const float> samples) {
  double power = 0;
  for (float sample : samples) power += double(sample) * sample;
  return samples.empty() ? 0 : std::sqrt(power / double(samples.size()));
}

// Of the voice in mono samples, in Hz: where the sound is most like itself a little later.
inline double PitchOf(std::span<const float> samples) {
  constexpr size_t kStep = 6, kShortest = 48'000 / 400, kLongest = 48'000 / 70;
  double best = 0;
  size_t period = kShortest;
  for (size_t lag = kShortest; lag <= kLongest; ++lag) {
    double likeness = 0;
    for (size_t i = lag; i < samples.size(); i += kStep) likeness += double(samples[i]) * samples[i - lag];
    if (likeness > best * 1.02) best = likeness, period = lag;
  }
  return 48'000.0 / double(period);
}

// Of a loudspeaker's stereo.
inline std::vector<float> LastSeconds(const std::vector<float>& stereo, double seconds) {
  const size_t count = std::min(size_t(seconds * 48'000), stereo.size() / 2);
  std::vector<float> mono;
  for (size_t i = stereo.size() / 2 - count; i < stereo.size() / 2; ++i) mono.push_back(stereo[2 * i]);
  return mono;
}

}  // namespace engine
