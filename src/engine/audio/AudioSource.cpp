#include "engine/audio/AudioSource.h"

#include "engine/audio/AudioClip.h"
#include "engine/audio/AudioMixer.h"
#include "engine/audio/Speaker.h"
#include "engine/world/Clock.h"
#include "engine/world/Transform.h"

namespace engine {

REGISTER(AudioSource);

namespace {
PerWorld<int> s_LastVoice;
}

double AudioSource::Length() const { return clip ? clip->Length() : 0; }

double AudioSource::PlaceAt(double now) const {
  return m_State == State::Playing ? m_From + std::max(now - m_Since, 0.0) * Pitch() : m_From;
}

double AudioSource::PlaceInClip(double now) const {
  double place = PlaceAt(now), length = Length();
  if (place < length) return place;
  return loop && length > 0 ? std::fmod(place, length) : 0;
}

void AudioSource::GoOnFrom(double seconds) {
  m_From = seconds;
  m_Since = std::max(m_Since, Clock::Real());  // a delay goes on
}

void AudioSource::Play() {
  if (m_State != State::Paused) m_From = 0;
  PlayDelayed(0);
}

void AudioSource::PlayDelayed(double seconds) {
  if (!IsActiveAndEnabled()) return;
  if (m_State != State::Paused) m_From = 0;
  m_State = State::Playing;
  m_Since = Clock::Real() + seconds;
  m_Voice = ++*s_LastVoice;
}

void AudioSource::Pause() {
  if (!IsPlaying()) return;
  m_From = Time();
  m_State = State::Paused;
}

void AudioSource::Stop() {
  m_State = State::Stopped;
  m_From = m_Since = 0;
}

bool AudioSource::IsPlaying() const {
  double length = Length();
  return m_State == State::Playing && length > 0 && (loop || PlaceAt(Clock::Real()) < length);
}

float AudioSource::Time() const { return float(PlaceInClip(Clock::Real())); }

void AudioSource::SetTime(float seconds) {
  GoOnFrom(std::clamp(double(seconds), 0.0, Length()));
  m_Voice = ++*s_LastVoice;
}

void AudioSource::SetClip(const Ref<AudioClip>& value) {
  if (clip == value) return;
  Stop();
  clip = value;
}

void AudioSource::SetPitch(float value) {
  GoOnFrom(PlaceAt(Clock::Real()));
  pitch = value;
}

void AudioSource::SetLoop(bool value) {
  if (loop && IsPlaying()) GoOnFrom(Time());
  loop = value;
}

void AudioSource::OnEnabled() { Speaker::Current->sources.Add(this); }

void AudioSource::OnDisabled() {
  Stop();
  Speaker::Current->sources.Remove(this);
}

std::optional<VoiceMixer::Voice> AudioSource::VoiceAt(double now, const std::optional<Vector3>& ear) const {
  constexpr double kLag = 0.1;  // how far the sound device may be behind the world's clock
  bool isOver = !loop && PlaceAt(now) >= Length() + kLag * Pitch();
  if (m_State != State::Playing || Length() == 0 || isOver || now < m_Since) return {};
  float gain = pitch <= 0 ? 0 : Volume() * (mixer ? mixer->Gain(mixerGroup) : 1);
  if (ear) {
    float distance = Distance(*ear, GetTransform()->Position());
    gain *= distance > maxDistance ? 0 : minDistance / std::max({distance, minDistance, 1e-3f});
  }
  return VoiceMixer::Voice{m_Voice, clip->Samples(), PlaceInClip(now), Pitch(), gain, loop};
}

}  // namespace engine
