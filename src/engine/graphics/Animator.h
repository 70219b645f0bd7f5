#pragma once

#include "engine/base/Curve.h"
#include "engine/base/Quaternion.h"
#include "engine/graphics/PropertyId.h"
#include "engine/world/Component.h"

namespace engine {

enum class AnimatedPart { Position, Rotation, Scale };
ENUM_NAMES(AnimatedPart, Position, Rotation, Scale)

// How one transform moves during a state, relative to where it stood when the animator was made.
struct AnimatorTrack {
  DESCRIBED(AnimatorTrack)
  FIELD(target, Ref<Transform>);
  FIELD(part, AnimatedPart) = AnimatedPart::Rotation;
  FIELD(x, Curve);
  FIELD(y, Curve);
  FIELD(z, Curve);
};

struct AnimatorState {
  DESCRIBED(AnimatorState)
  FIELD(name, Text);
  FIELD(seconds, float) = 1;
  FIELD(isLooping, bool) = true;
  FIELD(isPlayedWhile, Text);  // the bool parameter that leads here from any other state
  FIELD(speedBy, Text);        // the float parameter that it is as fast as
  FIELD(tracks, List<AnimatorTrack>);
};

// Plays stored movements. Names are hashed, as a PropertyId does it.
class Animator : public Component {
  DESCRIBED(Animator, Component)

 public:
  FIELD(states, List<AnimatorState>);
  FIELD(playsAtStart, Text);

  void Play(PropertyId state);
  void Stop();  // stays as it is
  bool IsPlaying() const { return m_State >= 0; }
  void SetBool(PropertyId parameter, bool value) { SetFloat(parameter, value ? 1 : 0); }
  void SetFloat(PropertyId parameter, float value);

  void OnFirstFrame() override;
  void OnEachFrame() override;

 private:
  struct Parameter {
    PropertyId name;
    float value;
  };
  float Get(PropertyId parameter, float fallback) const;
  void Enter(int state);
  void Pose(const AnimatorState& state);

  std::vector<Parameter> m_Parameters;
  struct Rest {  // where a target stood before it was moved
    Ref<Transform> target;
    Vector3 position, scale;
    Quaternion rotation;
  };
  std::vector<Rest> m_Rest;
  int m_State = -1;
  float m_Time = 0;
};

}  // namespace engine
