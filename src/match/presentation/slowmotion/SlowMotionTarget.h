#pragma once

#include "engine/world/Transform.h"
#include "match/net/sync/CircularBuffer.h"

namespace game {

struct TransformSynchSettings;

enum class SlowMotionEffectState { None, Attack, Sustain, Decay };
ENUM_NAMES(SlowMotionEffectState, None, Attack, Sustain, Decay)

// The recent local poses of one transform, to be shown again later.
class SlowMotionTarget {
  DESCRIBED(SlowMotionTarget)

 public:
  FIELD(frameIntervalOnDecay, float) = 0.3f;  // seconds between snapshots while the replay catches up
  FIELD(trackPosition, bool) = true;
  FIELD(trackRotation, bool) = true;
  FIELD(trackScale, bool) = false;
  FIELD(trans, Ref<Transform>);

  static SlowMotionTarget Create(const TransformSynchSettings& settings);  // tracks what travels

  void AddSnapshot(const Transform& source, double timestamp, SlowMotionEffectState state);
  void Interpolate(double time);  // what is older is forgotten

  // Around a replay on the very transform that lives on. No snapshot will do: the decay leaves some out.
  void KeepLivePose();
  void RestoreLivePose() { Show(live); }

 private:
  struct Snapshot {
    double timestamp = 0;  // game time
    Vector3 position;
    Quaternion rotation;
    Vector3 scale;
  };
  static Snapshot Take(const Transform& source, double timestamp);
  void Show(const Snapshot& pose);

  CircularBuffer<Snapshot> snapshots{90};
  Snapshot live;
};

}  // namespace game
