/*
 * Mixes the published voices into interleaved stereo. Three lists change hands by index: Publish
 * fills its own and swaps it for the one in m_Handed, and Mix swaps its own for that one when it
 * is fresh. Mix then carries the position and gains of known voices over by id and works in
 * blocks. In each block the voices are added up, limited and faded by the mute volume, then
 * offered to `played` in mono.
 */
#include "engine/audio/VoiceMixer.h"

#include "engine/audio/Synth.h"

namespace engine {
namespace {

constexpr size_t kBlock = 240;  // frames: volumes change within 5 ms, so that nothing clicks

// Even up to 0.6, then ever less: many loud sounds at once are pressed together, not cut. What a device draws between
// two samples may lie above both, hence the ceiling.
float Limit(float value) {
  constexpr float kEven = 0.6f, kCeiling = 0.8f, kRest = kCeiling - kEven;
  float size = std::abs(value);
  // The slope is 1 at 0.6, so both parts join without a kink: 0.8 becomes 0.6 + 0.2 * tanh(1),
  // about 0.75.
  return size <= kEven ? value : std::copysign(kEven + kRest * std::tanh((size - kEven) / kRest), value);
}

// As loud on either side as in the middle.
float LeftGain(const VoiceMixer::Voice& voice) { return voice.gain * std::sqrt(1 - voice.pan); }
// The squares of both gains add up to twice that of the voice: pan 1 gives 0 and 1.41 times the
// gain.
float RightGain(const VoiceMixer::Voice& voice) { return voice.gain * std::sqrt(1 + voice.pan); }

}  // namespace

void VoiceMixer::Publish(std::span<const Voice> voices) {
  List& list = m_Lists[size_t(m_Written)];
  list.count = int(std::min(voices.size(), list.voices.size()));
  std::copy_n(voices.begin(), list.count, list.voices.begin());
  // Drops the older voices' shared pointers on this thread, so that the mixing thread need not
  // free what they held.
  std::fill(list.voices.begin() + list.count, list.voices.end(), Voice());
  // Gets the third list back, read or not: at first 0 goes out as 4 and 2 comes in. An unread one
  // is overwritten by the next call.
  m_Written = m_Handed.exchange(m_Written | kFresh) & ~kFresh;
}

void VoiceMixer::Mix(std::span<float> stereo) {
  std::fill(stereo.begin(), stereo.end(), 0.0f);
  if (m_Handed & kFresh) {
    // Only this thread takes the flag away, so what it gets is fresh even if Publish has put in a
    // newer list since the check.
    m_Read = m_Handed.exchange(m_Read) & ~kFresh;
    const List& list = m_Lists[size_t(m_Read)];
    m_Former = m_Running;
    for (size_t i = 0; i < size_t(list.count); ++i) {
      const Voice& voice = list.voices[i];
      auto known =
          std::find_if(m_Former.begin(), m_Former.end(), [&](const Running& old) { return old.id == voice.id; });
      // One that begins in the midst of its sound swells up.
      if (known != m_Former.end())
        m_Running[i] = *known;
      else
        m_Running[i] = {voice.id, voice.start * kSoundRate, voice.start > 0 ? 0 : LeftGain(voice),
                        voice.start > 0 ? 0 : RightGain(voice)};
    }
    std::fill(m_Running.begin() + list.count, m_Running.end(), Running());
  }
  for (; !stereo.empty(); stereo = stereo.subspan(std::min(stereo.size(), kBlock * 2)))
    MixBlock(stereo.first(std::min(stereo.size(), kBlock * 2)));
}

void VoiceMixer::MixBlock(std::span<float> stereo) {
  const List& list = m_Lists[size_t(m_Read)];
  for (size_t i = 0; i < size_t(list.count); ++i)
    if (list.voices[i].live)
      MixLive(list.voices[i], m_Running[i], stereo);
    else if (list.voices[i].sound && list.voices[i].sound->isReady.load(std::memory_order_acquire))
      MixVoice(list.voices[i], m_Running[i], stereo);

  // The volume moves a little with each value, by 1/480 in a full block when muting. The block
  // must not be empty, since its size divides here.
  float volume = m_IsMuted ? 0 : 1, change = (volume - m_Volume) / float(stereo.size());
  for (float& value : stereo) value = Limit(value) * (m_Volume += change);
  m_Volume = volume;
  if (played->HasRoom(stereo.size() / 2))
    for (size_t i = 0; i + 1 < stereo.size(); i += 2) played->Write((stereo[i] + stereo[i + 1]) / 2);
}

void VoiceMixer::MixLive(const Voice& voice, Running& running, std::span<float> stereo) {
  std::array<float, kBlock> samples;
  const size_t frames = stereo.size() / 2;
  voice.live->Read(std::span(samples).first(frames));
  const float change = (voice.gain - running.left) / float(frames);
  for (size_t i = 0; i < frames; ++i) {
    running.left += change;
    stereo[2 * i] += samples[i] * running.left;
    stereo[2 * i + 1] += samples[i] * running.left;
  }
  running.left = voice.gain;
}

void VoiceMixer::MixVoice(const Voice& voice, Running& running, std::span<float> stereo) {
  const SoundSamples& sound = *voice.sound;
  const int turn = sound.loop ? sound.loop : sound.Frames();
  if (turn == 0) return;
  // With loop 1000 of 1500 frames, a looping voice turns back at 1000; once `loops` is false it
  // runs on through the ending to 1500.
  int end = voice.loops && running.frame < turn ? turn : sound.Frames();
  auto advance = [&](double frames) {
    running.frame += frames;
    if (!voice.loops || running.frame < end) return;
    // A silent block moves on in one go and may pass a short sound several times: with turn and
    // end 100, frame 95 plus 240 gives 35.
    running.frame = std::fmod(running.frame - end, turn);
    end = turn;
  };
  const float left = LeftGain(voice), right = RightGain(voice), frames = float(stereo.size() / 2);
  if (left + right + running.left + running.right == 0) return advance(voice.pitch * double(frames));

  const size_t channels = size_t(sound.channels), second = channels - 1;
  const float leftChange = (left - running.left) / frames, rightChange = (right - running.right) / frames;
  for (size_t i = 0; i < stereo.size() && running.frame < end; i += 2) {
    size_t at = size_t(running.frame), next = at + 1 < size_t(end) ? at + 1 : voice.loops ? 0 : at;
    float part = float(running.frame - double(at));
    const int16_t* a = &sound.values[at * channels];
    const int16_t* b = &sound.values[next * channels];
    running.left += leftChange;
    running.right += rightChange;
    stereo[i] += (float(a[0]) + float(b[0] - a[0]) * part) * running.left / 32768;
    stereo[i + 1] += (float(a[second]) + float(b[second] - a[second]) * part) * running.right / 32768;
    advance(voice.pitch);
  }
  running.left = left;
  running.right = right;
}

}  // namespace engine
