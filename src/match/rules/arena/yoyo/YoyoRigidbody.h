#pragma once

#include "match/rules/arena/movers/PhysicsObject.h"
#include "match/rules/arena/yoyo/YoYoState.h"

namespace engine {
class Path;
}

namespace game {

// Goes out and back, again and again. It yields how far out it is; the classes below make a movement of that.
class YoyoRigidbody : public PhysicsObject {
  DESCRIBED(YoyoRigidbody, PhysicsObject)

 public:
  FIELD(playOnStart, bool) = true;
  FIELD(loops, int) = -1;  // cycles after the first; 0 or less: without end
  FIELD(inCurve, Curve) = Curve::Linear(0, 0, 1, 1);
  FIELD(outCurve, Curve) = Curve::Linear(0, 0, 1, 1);
  // Seconds; all but the first are drawn anew for each cycle.
  FIELD(delayInitial, RandomValue) = RandomValue(0.5f, 0.5f);
  FIELD(delayBetween, RandomValue) = RandomValue(0.5f, 0.5f);
  FIELD(attack, RandomValue) = RandomValue(1, 1);
  FIELD(sustain, RandomValue) = RandomValue(0.5f, 0.5f);
  FIELD(decay, RandomValue) = RandomValue(1, 1);

  Event<YoYoState> OnStateChanged;
  Event<float> OnNomalizedTimeChanged;

  YoYoState State() const { return m_state; }
  float NormalizedTime() const { return m_normalizedTime; }  // 0 at rest, 1 fully out; in steps of over 0.01
  float ElapsedTime();                                       // since the rest before this cycle began

  CALLABLE(Play) virtual void Play();
  CALLABLE(Stop) virtual void Stop();                  // at once, back where it began
  CALLABLE(StopDeferred) virtual void StopDeferred();  // after this cycle

  void OnCreate() override;
  void OnFirstFrame() override;
  void OnPhysicsStep() override { UpdateState(); }

 protected:
  virtual void UpdateState();
  void Approach(Vector3 target, float velocityMultiplier);

 private:
  void SetState(YoYoState state);
  void SetNormalizedTime(float time);
  void Rewind();
  void EndCycle();

  YoYoState m_state = YoYoState::Disabled;
  float m_normalizedTime = 0;
  int currentLoop = 0;        // -1: this one is the last
  double startTimestamp = 0;  // of this cycle's attack, in game time
  Vector3 initialPos;
  Quaternion initialRot;
};

// From where to where, in the space of the object's parent. On the other axes it stays where it is.
struct YoyoMoveSettings {
  DESCRIBED(YoyoMoveSettings)
  enum class Axis { None = 0, X = 2, Y = 4, Z = 8 };  // flags
  FIELD(axis, Axis) = Axis::None;
  FIELD(fromX, float) = 0;
  FIELD(fromY, float) = 0;
  FIELD(fromZ, float) = 0;
  FIELD(toX, float) = 0;
  FIELD(toY, float) = 0;
  FIELD(toZ, float) = 0;

  bool HasX() const { return int(axis) & int(Axis::X); }
  bool HasY() const { return int(axis) & int(Axis::Y); }
  bool HasZ() const { return int(axis) & int(Axis::Z); }

  // In the world.
  Vector3 GetStartPosition(const Transform& transform) const { return GetPosition(transform, 0); }
  Vector3 GetEndPosition(const Transform& transform) const { return GetPosition(transform, 1); }
  Vector3 GetPosition(const Transform& transform, float t) const;
  Vector3 Convert(const Transform& transform, Vector3 place) const;
};
ENUM_NAMES(YoyoMoveSettings::Axis, None, X, Y, Z)

class YoyoMoveRigidbody : public YoyoRigidbody {
  DESCRIBED(YoyoMoveRigidbody, YoyoRigidbody)

 public:
  FIELD(velocityMultiplier, float) = 20;
  FIELD(settings, YoyoMoveSettings);

  void OnCreate() override;
  void OnPhysicsStep() override;

 private:
  Vector3 startPos, endPos;
};

class YoyoMovePathRigidbody : public YoyoRigidbody {
  DESCRIBED(YoyoMovePathRigidbody, YoyoRigidbody)

 public:
  FIELD(velocityMultiplier, float) = 20;
  FIELD(path, Ref<Path>);

  void OnPhysicsStep() override;
};

// Swings an axis of its body from one direction of the world to another.
class YoyoRotateRigidbody : public YoyoRigidbody {
  DESCRIBED(YoyoRotateRigidbody, YoyoRigidbody)

 public:
  FIELD(fromDirection, Vector3);
  FIELD(toDirection, Vector3);
  FIELD(localAlignmentDirection, Vector3) = Vector3::Up();
  FIELD(forceMultiplier, float) = 100;
  FIELD(lerpVelocity, float) = 1;
  FIELD(localSpace, bool) = false;  // the whole swing is turned as the object's parent is

  void OnPhysicsStep() override;
};

}  // namespace game
