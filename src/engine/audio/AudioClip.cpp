/*
 * Turns a clip's layers and note tracks into a plan, which a worker renders to samples. OnLoaded
 * needs the plan for the lengths in any case, but starts rendering early only if the speaker is
 * heard; otherwise the first call of Samples does. The same call makes them anew after Shrink has
 * dropped them.
 */
#include "engine/audio/AudioClip.h"

#include "engine/audio/Speaker.h"
#include "engine/audio/Synth.h"
#include "engine/base/Format.h"
#include "engine/world/Workers.h"

namespace engine {

REGISTER(AudioClip);

namespace {

// "F#3", as its distance from A4.
float Semitones(std::string_view note) {
  // A letter's index is its distance from C in semitones, the dots standing for the black keys: C
  // is 0, E 4, F 5, B 11.
  constexpr std::string_view kNames = "C.D.EF.G.A.B";
  size_t name = note.empty() ? std::string_view::npos : kNames.find(char(std::toupper(note[0])));
  // Where the octave's digit must stand: 2 in "F#3", 1 in "F3". Just one digit may follow, and it
  // must end the note.
  size_t octave = note.size() > 1 && (note[1] == '#' || note[1] == 'b') ? 2 : 1;
  if (name == std::string_view::npos || note[0] == '.' || note.size() != octave + 1 || !std::isdigit(note[octave]))
    throw FormatFault("\"" + std::string(note) + "\" is no note.");
  int sharp = octave == 1 ? 0 : note[1] == '#' ? 1 : -1;
  // A4 gives 9 + 48 - 57 = 0, and F#3 gives 5 + 1 + 36 - 57 = -15.
  return float(int(name) + sharp + (note[octave] - '0') * 12 - 57);
}

std::vector<std::string_view> Words(std::string_view text, std::string_view separators) {
  std::vector<std::string_view> words;
  // Runs of separators yield no empty words, and text made only of them yields none at all.
  for (size_t from = text.find_first_not_of(separators); from != std::string_view::npos;) {
    size_t to = std::min(text.find_first_of(separators, from), text.size());
    words.push_back(text.substr(from, to - from));
    from = text.find_first_not_of(separators, to);
  }
  return words;
}

}  // namespace

SoundPlan AudioClip::Plan() const {
  SoundPlan plan{.loop = std::max(loopAfter, 0.0f),
                 .volume = volume,
                 .echo = std::max(echo, 0.0f),
                 .echoVolume = Clamp01(echoVolume)};
  if (!layers.IsEmpty()) {
    plan.sounds.push_back(layers);
    plan.notes.push_back({});
    plan.length = LengthOf(layers, 0);
    if (echo > 0) plan.length += echo * 4;
  }
  size_t firstSound = plan.sounds.size();
  // A track without a sound still gets an empty entry, so that track i stays at firstSound + i.
  for (const SoundTrack& track : tracks) plan.sounds.push_back(track.sound ? track.sound->layers : List<SoundLayer>());
  int steps = 0;  // before the present part
  // Only odd steps are shifted: with a step of 0.125 and a swing of 0.2, step 2 starts at 0.25,
  // step 3 at 0.4 and step 4 at 0.5.
  auto time = [&](int at) { return step * (at + (at % 2 ? double(swing) : 0.0)); };
  for (const Text& part : order) {
    int length = 0;
    for (int i = 0; i < tracks.Count(); ++i) {
      const SoundTrack& track = tracks[i];
      const Text* notes = track.parts.Find(part);
      if (!notes) continue;
      // Starting at the end of the list keeps a "-" that opens a part from lengthening notes of
      // another track or part.
      size_t latest = plan.notes.size();
      int at = steps;
      for (std::string_view word : Words(*notes, " |\n")) {
        if (word == "-") {
          // Holds the whole latest chord to the end of this step, so "C4 - -" lasts three steps.
          // After a rest there is nothing to hold, and the step stays silent.
          for (size_t held = latest; held < plan.notes.size(); ++held)
            plan.notes[held].length = time(at + 1) - plan.notes[held].start;
        } else {
          latest = plan.notes.size();
          // "C4+E4" gives two notes at once; "." is split by itself into nothing, a rest that
          // still takes up its step.
          for (std::string_view note : Words(word, word == "." ? "." : "+")) {
            // An x plays the sound at its own pitch, and a small first letter halves the volume.
            bool isPlain = note == "X" || note == "x", isSoft = std::islower(note[0]);
            plan.notes.push_back({.sound = int(firstSound) + i,
                                  .start = time(at),
                                  .length = time(at + 1) - time(at),
                                  .ratio = isPlain ? 1 : std::exp2(Semitones(note) / 12),
                                  .volume = track.volume * (isSoft ? 0.5f : 1),
                                  .pan = track.pan});
          }
        }
        ++at;
      }
      // The longest track decides how long a part lasts; the others are silent for the remainder.
      length = std::max(length, at - steps);
    }
    steps += length;
  }
  double written = double(steps) * step;
  // With loopAfter at 8 and 10 seconds written, the length is 10 and the last two are the ending.
  // The thousandth keeps rounding in the sum of steps from passing for one.
  if (plan.loop == 0)
    plan.length = std::max(plan.length, written);
  else
    plan.length = written > plan.loop + 1e-3 ? written : plan.loop;
  return plan;
}

void AudioClip::OnLoaded() {
  SoundPlan plan = Plan();
  m_Length = float(plan.length);
  m_Loop = plan.loop > 0 ? float(plan.loop) : m_Length;
  if (Speaker::Current->IsHeard()) Make(std::move(plan));
}

void AudioClip::Make(SoundPlan plan) {
  m_Samples = std::make_shared<SoundSamples>();
  // The job owns the plan and shares the samples, so it can finish even if Shrink lets go of them
  // meanwhile.
  m_Making = Workers::RunAhead(
      Workers::Ahead::Sounds,
      [plan = std::move(plan), samples = m_Samples](const std::stop_token& stop) { plan.Render(*samples, stop); });
}

std::shared_ptr<const SoundSamples> AudioClip::Samples() {
  if (!m_Samples) Make(Plan());
  if (!m_Samples->isReady) Workers::Hurry(m_Making);
  return m_Samples;
}

// Whoever still holds the pointer keeps the old samples.
void AudioClip::Shrink() { m_Samples = nullptr; }

}  // namespace engine
