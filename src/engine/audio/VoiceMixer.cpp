#include "engine/audio/VoiceMixer.h"

#include "engine/audio/Synth.h"

namespace engine {
namespace {

constexpr size_t kBlock = 240;  // frames: volumes change within 5 ms, so that nothing clicks

// Even up to 0.8, then ever less: many loud sounds at once are pressed together, not cut.
float Limit(float value) {
  constexpr float kEven = 0.8f, kRest = 1 - kEven;
  float size = std::abs(value);
  return size <= kEven ? value : std::copysign(kEven + kRest * std::tanh((size - kEven) / kRest), value);
}

}  // namespace

void VoiceMixer::Publish(std::span<const Voice> voices) {
  List& list = m_Lists[size_t(m_Written)];
  list.count = int(std::min(voices.size(), list.voices.size()));
  std::copy_n(voices.begin(), list.count, list.voices.begin());
  std::fill(list.voices.begin() + list.count, list.voices.end(), Voice());
  m_Written = m_Handed.exchange(m_Written | kFresh) & ~kFresh;
}

void VoiceMixer::Mix(std::span<float> stereo) {
  std::fill(stereo.begin(), stereo.end(), 0.0f);
  if (m_Handed & kFresh) {
    m_Read = m_Handed.exchange(m_Read) & ~kFresh;
    const List& list = m_Lists[size_t(m_Read)];
    m_Former = m_Running;
    for (size_t i = 0; i < size_t(list.count); ++i) {
      const Voice& voice = list.voices[i];
      auto known =
          std::find_if(m_Former.begin(), m_Former.end(), [&](const Running& old) { return old.id == voice.id; });
      // One that begins in the midst of its sound swells up.
      m_Running[i] = known != m_Former.end()
                         ? *known
                         : Running{voice.id, voice.start * kSoundRate, voice.start > 0 ? 0 : voice.gain};
    }
    std::fill(m_Running.begin() + list.count, m_Running.end(), Running());
  }
  for (; !stereo.empty(); stereo = stereo.subspan(std::min(stereo.size(), kBlock * 2)))
    MixBlock(stereo.first(std::min(stereo.size(), kBlock * 2)));
}

void VoiceMixer::MixBlock(std::span<float> stereo) {
  const List& list = m_Lists[size_t(m_Read)];
  for (size_t i = 0; i < size_t(list.count); ++i)
    if (list.voices[i].sound && list.voices[i].sound->isReady.load(std::memory_order_acquire))
      MixVoice(list.voices[i], m_Running[i], list.voices[i].gain, stereo);

  float volume = m_IsMuted ? 0 : 1, change = (volume - m_Volume) / float(stereo.size());
  for (float& value : stereo) value = Limit(value) * (m_Volume += change);
  m_Volume = volume;
}

void VoiceMixer::MixVoice(const Voice& voice, Running& running, float gain, std::span<float> stereo) {
  const SoundSamples& sound = *voice.sound;
  int frames = sound.Frames();
  if (gain == 0 && running.gain == 0) {
    running.frame += voice.pitch * double(stereo.size() / 2);
    return;
  }
  size_t channels = size_t(sound.channels), right = channels - 1;
  float change = (gain - running.gain) / float(stereo.size() / 2);
  for (size_t i = 0; i < stereo.size(); i += 2) {
    if (running.frame >= frames) {
      if (!voice.loops || frames == 0) return;
      running.frame = std::fmod(running.frame, frames);
    }
    size_t at = size_t(running.frame), next = at + 1 < size_t(frames) ? at + 1 : voice.loops ? 0 : at;
    float part = float(running.frame - double(at));
    const int16_t* a = &sound.values[at * channels];
    const int16_t* b = &sound.values[next * channels];
    running.gain += change;
    float scale = running.gain / 32768;
    stereo[i] += (float(a[0]) + float(b[0] - a[0]) * part) * scale;
    stereo[i + 1] += (float(a[right]) + float(b[right] - a[right]) * part) * scale;
    running.frame += voice.pitch;
  }
  running.gain = gain;
}

}  // namespace engine
