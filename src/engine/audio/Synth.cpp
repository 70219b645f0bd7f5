/*
 * Turns the notes of a SoundPlan into 16-bit samples. RenderNote makes each note in mono, layer by
 * layer, from a wave, a filter, distortion and an envelope. Render places the notes in one float
 * mix, pans them, adds echoes, folds what rings on past the loop back onto its start and scales
 * the result. It sets isReady last, with release order, so that a thread that sees it by an
 * acquire also sees the samples.
 */
#include "engine/audio/Synth.h"

#include "engine/audio/AudioClip.h"
#include "engine/world/Random.h"

namespace engine {

REGISTER(SoundLayer);
REGISTER(SoundTrack);

namespace {

constexpr float kTurn = 2 * kPi;
constexpr int kBlock = 32;          // samples between two looks at what changes slowly
constexpr double kSoftEnd = 0.005;  // seconds, for what is cut off

// Frequencies glide evenly for the ear.
float Glide(const List<float>& values, float part, float fallback) {
  if (values.IsEmpty()) return fallback;
  float place = part * float(values.Count() - 1);
  int from = std::min(int(place), values.Count() - 1), to = std::min(from + 1, values.Count() - 1);
  float a = values[from], b = values[to], t = place - float(from);
  // Equal parts are equal ratios: halfway through [220, 60] this gives about 115, not 140. Zero or
  // less has no such ratio and is blended linearly.
  return a > 0 && b > 0 ? a * std::pow(b / a, t) : LerpUnclamped(a, b, t);
}

float Ratio(float semitones) { return std::exp2(semitones / 12); }

// Rounds the corner that a wave of this step has at the start of each turn: sharp ones ring at wrong pitches.
float Corner(float phase, float step) {
  if (phase < step) {
    float t = phase / step;
    return t + t - t * t - 1;
  }
  if (phase > 1 - step) {
    float t = (phase - 1) / step;
    return t * t + t + t + 1;
  }
  return 0;
}

float Sample(Wave wave, float phase, float step, RandomStream& random) {
  switch (wave) {
    case Wave::Sine:
      return std::sin(phase * kTurn);
    case Wave::Triangle:
      return 1 - 4 * std::abs(phase - 0.5f);
    case Wave::Saw:
      // At phase 0 the bare saw and the corner are both -1, and just before 1 both are near 1, so
      // the two sides of the jump meet at 0.
      return 2 * phase - 1 - Corner(phase, step);
    case Wave::Square: {
      // A square jumps twice a turn, up at 0 and down at 0.5. The second corner is therefore taken
      // half a turn away and with the opposite sign.
      float half = phase + (phase < 0.5f ? 0.5f : -0.5f);
      return (phase < 0.5f ? 1.0f : -1.0f) + Corner(phase, step) - Corner(half, step);
    }
    case Wave::Noise:
      return float(random.Unit()) * 2 - 1;
  }
  return 0;
}

// Two poles; keeps its shape while the frequency moves.
class Sieve {
 public:
  void Tune(float frequency, float resonance) {
    // The tangent grows without bound towards half the sample rate, so the frequency is held to
    // 0.45 of the rate, 21600 Hz. Resonance from 0 to 1 lowers the damping from 2 to 0.1; at 0 the
    // filter would ring forever.
    float g = std::tan(kPi * std::clamp(frequency / float(kSoundRate), 0.0001f, 0.45f));
    m_Damping = 2 - 1.9f * Clamp01(resonance);
    m_A1 = 1 / (1 + g * (g + m_Damping));
    m_A2 = g * m_A1;
    m_A3 = g * m_A2;
  }
  float Pass(Filter filter, float value) {
    // m_Band and m_Low are the filter's memory from sample to sample. Tune leaves them alone, so a
    // moving cutoff doesn't start it anew.
    float rest = value - m_Low;
    float band = m_A1 * m_Band + m_A2 * rest, low = m_Low + m_A2 * m_Band + m_A3 * rest;
    m_Band = 2 * band - m_Band;
    m_Low = 2 * low - m_Low;
    switch (filter) {
      case Filter::LowPass:
        return low;
      case Filter::BandPass:
        // The bare band peaks at 1 / m_Damping; this brings the peak back to 1 at each resonance.
        return band * m_Damping;
      case Filter::HighPass:
        return value - m_Damping * band - low;
      case Filter::None:
        break;
    }
    return value;
  }

 private:
  float m_Damping = 2, m_A1 = 0, m_A2 = 0, m_A3 = 0, m_Band = 0, m_Low = 0;
};

struct Envelope {
  Envelope(const SoundLayer& layer, double noteLength)
      : attack(std::max(layer.attack, 0.0f)),
        hold(layer.sustained ? std::max(float(noteLength) - attack, 0.0f) : std::max(layer.hold, 0.0f)),
        fade(std::max(layer.fade, 0.0f)) {}

  float Length() const { return attack + hold + fade; }
  float At(float time) const {
    if (time < attack) return time / attack;
    float left = 1 - (time - attack - hold) / std::max(fade, 1e-6f);
    if (left >= 1) return 1;
    if (left <= 0) return 0;
    // Halfway through the fade, 0.5 becomes 0.125.
    return hold > 0 ? left : left * left * left;  // struck things lose most of their sound at once
  }

  // Keep attack before hold: members are set in this order, and hold is worked out from attack.
  float attack, hold, fade;
};

void AddLayer(const SoundLayer& layer, double noteLength, float ratio, RandomStream& random,
              std::vector<float>& sound) {
  Envelope envelope(layer, noteLength);
  int count = int(envelope.Length() * float(kSoundRate));
  for (int copy = 0; copy < std::max(layer.copies, 1); ++copy) {
    float late = layer.scatter * float(random.Unit());
    float pitch = ratio * Ratio(layer.detune * (float(random.Unit()) * 2 - 1));
    size_t from = size_t((std::max(layer.start, 0.0f) + late) * float(kSoundRate));
    if (sound.size() < from + size_t(count)) sound.resize(from + size_t(count));
    Sieve sieve;
    float phase = 0, bendPhase = 0, step = 0, bend = 0, drive = 1 + std::max(layer.drive, 0.0f);
    for (int i = 0; i < count; ++i) {
      float time = float(i) / float(kSoundRate);
      // Powers, sines and tangents are costly, so they are worked out 1500 times a second and stay
      // fixed in between.
      if (i % kBlock == 0) {
        float part = float(i) / float(count);
        float sway = layer.vibrato ? Ratio(layer.vibrato * std::sin(time * layer.vibratoRate * kTurn)) : 1;
        // In turns per sample: 440 Hz is about 0.0092. Staying below half a turn keeps the two
        // ranges in Corner apart.
        step = std::min(Glide(layer.tone, part, 440) * pitch * sway / float(kSoundRate), 0.45f);
        bend = Glide(layer.bend, part, 0);
        if (layer.filter != Filter::None) sieve.Tune(Glide(layer.cutoff, part, 1000) * pitch, layer.resonance);
      }
      float place = phase;
      // The second tone shifts the phase, by bend in radians: a bend of 2 moves it by at most 0.32
      // of a turn.
      if (bend) place = Repeat(place + bend * std::sin(bendPhase * kTurn) / kTurn, 1);
      float value = Sample(layer.wave, place, step, random);
      phase += step;
      phase -= std::floor(phase);
      bendPhase += step * layer.bendRatio;
      bendPhase -= std::floor(bendPhase);
      if (layer.filter != Filter::None) value = sieve.Pass(layer.filter, value);
      // The division keeps full scale in place: 1 still comes out as 1.
      if (layer.drive > 0) value = std::tanh(value * drive) / std::tanh(drive);
      sound[from + size_t(i)] += value * envelope.At(time) * layer.volume;
    }
  }
}

std::vector<float> RenderNote(const List<SoundLayer>& layers, double length, float ratio) {
  std::vector<float> sound;
  sound.reserve(size_t(LengthOf(layers, length) * kSoundRate) + 1);
  // A fixed seed makes a note with noise or scatter come out the same each time.
  RandomStream random(1);
  for (const SoundLayer& layer : layers) AddLayer(layer, length, ratio, random, sound);
  return sound;
}

void AddEchoes(std::vector<float>& sound, size_t channels, double delay, float volume) {
  // Whole frames, so i and its origin are on the same side until the xor swaps them; with one
  // channel it changes nothing. Going forward in place, echoes echo again: at a volume of 0.5 they
  // come at 0.5, 0.25, 0.125.
  size_t behind = size_t(delay * kSoundRate) * channels;
  // Each comes back on the other side.
  for (size_t i = behind; i < sound.size(); ++i) sound[i] += volume * sound[(i - behind) ^ (channels - 1)];
}

}  // namespace

// Counts the scatter in full, so the copies may end sooner than this.
double LengthOf(const List<SoundLayer>& sound, double noteLength) {
  double length = 0;
  for (const SoundLayer& layer : sound)
    length =
        std::max(length, double(std::max(layer.start, 0.0f) + layer.scatter + Envelope(layer, noteLength).Length()));
  return length;
}

void SoundPlan::Render(SoundSamples& samples, const std::stop_token& stop) const {
  size_t channels = std::any_of(notes.begin(), notes.end(), [](const Note& note) { return note.pan != 0; }) ? 2 : 1;
  size_t frames = size_t(std::llround(length * kSoundRate)), turn = size_t(std::llround(loop * kSoundRate));
  auto isEnding = [&](const Note& note) { return loop > 0 && note.start > loop - 1e-3; };
  double last = loop;  // when the loop has died away; its ending comes after that
  for (const Note& note : notes)
    if (loop > 0 && !isEnding(note))
      last = std::max(last, note.start + LengthOf(sounds[size_t(note.sound)], note.length));
  // Room for eight echoes: at a volume of 0.5 the last is down to 1/256.
  if (loop > 0) last += echo * 8;
  // The mix holds the loop, then this tail, then the ending. With a loop of 4 s, a length of 6 and
  // a last of 5, it is 7 s long and the ending starts at 5; once the tail is folded back and cut
  // out, 6 s remain.
  size_t tail = size_t((last - loop) * kSoundRate);
  std::vector<float> mixed((frames + tail) * channels);

  std::map<std::tuple<int, float, double>, std::vector<float>> made;  // most notes come again
  for (const Note& note : notes) {
    if (stop.stop_requested()) return;
    std::vector<float>& sound = made[{note.sound, note.ratio, note.length}];
    if (sound.empty()) sound = RenderNote(sounds[size_t(note.sound)], note.length, note.ratio);
    // Keeps the power even: -1 is all left, 0 gives both sides 0.707, and 1 is all right.
    float angle = (std::clamp(note.pan, -1.0f, 1.0f) + 1) * kPi / 4;
    float gain[] = {channels == 1 ? note.volume : note.volume * std::cos(angle), note.volume * std::sin(angle)};
    size_t from = size_t(std::llround(note.start * kSoundRate)) + (isEnding(note) ? tail : 0);
    for (size_t i = 0; i < sound.size() && (from + i) * channels < mixed.size(); ++i)
      for (size_t channel = 0; channel < channels; ++channel)
        mixed[(from + i) * channels + channel] += sound[i] * gain[channel];
  }

  if (echo > 0) AddEchoes(mixed, channels, echo, echoVolume);
  size_t size = frames * channels;
  if (loop > 0) {
    auto from = mixed.begin() + std::ptrdiff_t(turn * channels), to = from + std::ptrdiff_t(tail * channels);
    // The remainder lets a tail longer than the loop wrap more than once: 5 s of it over a loop of
    // 2 s are laid down in three rounds.
    for (size_t i = 0; i < tail * channels; ++i) mixed[i % (turn * channels)] += from[std::ptrdiff_t(i)];
    mixed.erase(from, to);
  }
  // Only what ends for good is softened, over 5 ms. Where the loop fills the whole length, a fade
  // would leave a dip at each return.
  if (turn < frames) {
    size_t soft = std::min(size_t(kSoftEnd * kSoundRate), frames);
    for (size_t i = 0; i < soft * channels; ++i) mixed[size - 1 - i] *= float(i / channels) / float(soft);
  }

  float loudest = 1e-6f;
  for (float value : mixed) loudest = std::max(loudest, std::abs(value));
  // Measured after the folding, which can raise the peak. A peak of 2 at full volume gets a gain
  // of 16383.5 and lands on 32767; the 1e-6 above keeps silence from dividing by zero.
  float gain = Clamp01(volume) * 32767 / loudest;
  samples.channels = int(channels);
  samples.loop = int(turn);
  samples.values.resize(size);
  for (size_t i = 0; i < size; ++i) samples.values[i] = int16_t(std::lrint(mixed[i] * gain));
  samples.isReady.store(true, std::memory_order_release);
}

}  // namespace engine
