#pragma once

#include "engine/base/Described.h"

namespace engine {

class AudioClip;

enum class Wave { Sine, Triangle, Square, Saw, Noise };
ENUM_NAMES(Wave, Sine, Triangle, Square, Saw, Noise)

enum class Filter { None, LowPass, HighPass, BandPass };
ENUM_NAMES(Filter, None, LowPass, HighPass, BandPass)

// One tone or noise of a sound. What is a list is passed through evenly, from its first number to its last: a tone of
// [220, 60] falls.
struct SoundLayer {
  DESCRIBED(SoundLayer)

  FIELD(wave, Wave) = Wave::Sine;
  FIELD(tone, List<float>);  // Hz
  FIELD(volume, float) = 1;
  FIELD(start, float) = 0;         // seconds after the sound's own
  FIELD(attack, float) = 0.002f;   // seconds up to its full volume,
  FIELD(hold, float) = 0;          // there,
  FIELD(fade, float) = 0.2f;       // and down to nothing
  FIELD(sustained, bool) = false;  // holds as long as the note that plays it

  FIELD(vibrato, float) = 0;      // semitones up and down
  FIELD(vibratoRate, float) = 6;  // Hz
  FIELD(bend, List<float>);       // how strongly a second tone bends this one: bells, squeaks
  FIELD(bendRatio, float) = 1;    // that tone's Hz for each of this one
  FIELD(drive, float) = 0;        // distorts

  FIELD(filter, Filter) = Filter::None;
  FIELD(cutoff, List<float>);   // Hz
  FIELD(resonance, float) = 0;  // from 0 to 1

  FIELD(copies, int) = 1;     // a crowd of them,
  FIELD(scatter, float) = 0;  // each up to so many seconds late
  FIELD(detune, float) = 0;   // and up to so many semitones off
};

// What one instrument plays in a piece of music. Each word of a part is a step:
//   C4 F#3 Bb2   a note; in small letters a soft one; several at once: C4+E4+G4
//   X x          the sound as it is, loud or soft
//   -  .         the note goes on; silence.    | only helps reading
struct SoundTrack {
  DESCRIBED(SoundTrack)

  FIELD(sound, Ref<AudioClip>);  // its layers, tuned to A4: 440 Hz
  FIELD(volume, float) = 1;
  FIELD(pan, float) = 0;          // from -1, left, to 1
  FIELD(parts, Map<Text, Text>);  // by name; the clip has their order
};

}  // namespace engine
