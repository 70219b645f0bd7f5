/*
 * Stores where in the clip a sound was and the real time at which it was there, and derives its
 * present place from these on demand, with no update each frame. Changes that would alter this sum
 * for time already played first make the present place the new starting point. While enabled, the
 * source is listed with the speaker, and VoiceAt describes what it sounds like at a given moment.
 */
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
  if (m_State != State::Playing) return m_From;
  double place = m_From + std::max(now - m_Since, 0.0) * Pitch();
  if (!loop || Length() == 0) return place;
  // Starting before the loop point it turns there, starting beyond it only at the clip's end. With
  // a loop of 8 and a length of 10, a place of 17 counted from 0 becomes 1, and so does 11 counted
  // from 9.
  double turn = clip->Loop(), end = m_From < turn ? turn : Length();
  return place < end ? place : std::fmod(place - end, turn);
}

double AudioSource::PlaceInClip(double now) const {
  double place = PlaceAt(now);
  return place < Length() ? place : 0;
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
  // Must be read before the state changes, as PlaceAt returns the old m_From once it isn't
  // playing.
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
  // Taken at the old pitch; otherwise going from 1 to 2 after four seconds would jump from 4 to 8.
  GoOnFrom(PlaceAt(Clock::Real()));
  pitch = value;
}

void AudioSource::SetLoop(bool value) {
  // Folds the turns already played into one. Without this a place of 17 in a clip of 8 would be
  // past the end as soon as looping stops.
  if (loop && IsPlaying()) GoOnFrom(Time());
  loop = value;
}

void AudioSource::OnEnabled() { Speaker::Current->sources.Add(this); }

void AudioSource::OnDisabled() {
  Stop();
  Speaker::Current->sources.Remove(this);
}

std::optional<VoiceMixer::Voice> AudioSource::VoiceAt(double now, const Ref<Transform>& ear) const {
  constexpr double kLag = 0.1;  // how far the sound device may be behind the world's clock
  // The lag is real time and places are clip time, so at pitch 2 it covers 0.2 seconds of the
  // clip.
  bool isOver = !loop && PlaceAt(now) >= Length() + kLag * Pitch();
  if (m_State != State::Playing || Length() == 0 || isOver || now < m_Since) return {};
  float gain = pitch <= 0 ? 0 : Volume() * (mixer ? mixer->Gain(mixerGroup) : 1), pan = 0;
  if (ear) {
    constexpr float kWidth = 1.6f, kFarthest = 0.8f;  // the picture's edge is as far to a side as sound goes
    Vector3 place = GetTransform()->Position(), away = place - ear->Position();
    // Never zero, since both lines below divide by it; with the minimum distance in it, the pan
    // also moves to the middle as a source comes very near.
    float distance = Distance(place, ear->Position()), near = std::max({distance, minDistance, 1e-3f});
    gain *= distance > maxDistance ? 0 : minDistance / near;
    // A source 4 away and 1 to the right gets 0.25 * 1.6 = 0.4; one straight to the right would
    // get 1.6 and is held at 0.8.
    pan = std::clamp(Dot(away, ear->Right()) / near * kWidth, -kFarthest, kFarthest);
  }
  return VoiceMixer::Voice{m_Voice, clip->Samples(), PlaceInClip(now), Pitch(), gain, pan, loop};
}

}  // namespace engine
