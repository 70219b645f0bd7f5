/*
 * Plays one state at a time on a set of transforms. Each frame it first lets the parameters change
 * the state, then moves the time on, then poses the targets from the state's curves. Poses are
 * offsets from a remembered rest, so they do not pile up. Until Play has found a state, parameters
 * lead nowhere.
 */
#include "engine/graphics/Animator.h"

#include "engine/base/Json.h"
#include "engine/world/Clock.h"
#include "engine/world/Transform.h"

namespace engine {

REGISTER(AnimatorTrack);
REGISTER(AnimatorState);
REGISTER(Animator);

void Animator::Play(PropertyId state) {
  // The first state of that name wins and starts from 0, even if it is already playing. An unknown
  // name changes nothing.
  for (int i = 0; i < states.Count(); ++i)
    if (PropertyId(states[i].name) == state) return Enter(i);
}

void Animator::OnFirstFrame() {
  if (!playsAtStart.IsEmpty()) Play(playsAtStart);
}

void Animator::Stop() { m_State = -1; }

void Animator::SetFloat(PropertyId parameter, float value) {
  for (Parameter& entry : m_Parameters)
    if (entry.name == parameter) {
      entry.value = value;
      return;
    }
  m_Parameters.push_back({parameter, value});
}

float Animator::Get(PropertyId parameter, float fallback) const {
  for (const Parameter& entry : m_Parameters)
    if (entry.name == parameter) return entry.value;
  return fallback;
}

void Animator::Enter(int state) {
  m_State = state;
  m_Time = 0;
}

void Animator::OnEachFrame() {
  if (m_State < 0) return;
  // A switched-on parameter leads to its state, a switched-off one back to the first without a parameter.
  auto isOn = [&](const AnimatorState& state) { return Get(state.isPlayedWhile, 0) != 0; };
  const Text& now = states[m_State].isPlayedWhile;
  for (int i = 0; i < states.Count(); ++i) {
    const AnimatorState& state = states[i];
    // With idle (no parameter), run and jump in this order, switching run off while jump is on
    // leads to idle in this frame and to jump in the next, as the first fit in the list is taken.
    bool leads = state.isPlayedWhile.IsEmpty() ? !now.IsEmpty() && !isOn(states[m_State]) : i != m_State && isOn(state);
    if (!leads) continue;
    Enter(i);
    break;
  }
  const AnimatorState& state = states[m_State];
  m_Time += Clock::Delta() * (state.speedBy.IsEmpty() ? 1 : Get(state.speedBy, 1));
  if (state.isLooping)
    m_Time = Repeat(m_Time, std::max(state.seconds, 0.01f));
  else if (m_Time > state.seconds)
    m_Time = state.seconds;
  Pose(state);
}

void Animator::Pose(const AnimatorState& state) {
  for (const AnimatorTrack& track : state.tracks) {
    if (!track.target) continue;
    Transform& target = *track.target;
    auto found = std::find_if(m_Rest.begin(), m_Rest.end(), [&](const Rest& rest) { return rest.target == &target; });
    // Taken before the first write to this target and shared by all states. A target that the next
    // state has no track for keeps its last pose.
    if (found == m_Rest.end())
      found = m_Rest.insert(found, {&target, target.LocalPosition(), target.LocalScale(), target.LocalRotation()});
    auto at = [&](const Curve& curve, float fallback) {
      return curve.keys.IsEmpty() ? fallback : curve.Evaluate(m_Time);
    };
    // An axis without keys must change nothing: 0 where the value is added or turned by, 1 where
    // it multiplies.
    float still = track.part == AnimatedPart::Scale ? 1 : 0;
    Vector3 value(at(track.x, still), at(track.y, still), at(track.z, still));
    switch (track.part) {
      case AnimatedPart::Position:
        target.SetLocalPosition(found->position + value);
        break;
      case AnimatedPart::Rotation:
        target.SetLocalRotation(found->rotation * Euler(value));
        break;
      case AnimatedPart::Scale:
        target.SetLocalScale(found->scale * value);
        break;
    }
  }
}

}  // namespace engine
