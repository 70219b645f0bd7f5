#pragma once

#include <cstdint>

#include "engine/base/Quaternion.h"

namespace engine {

// A sequence of numbers that only its seed decides, on every machine.
class RandomStream {
 public:
  explicit RandomStream(uint64_t seed);

  uint64_t Next();
  double Unit();                      // from 0 up to, but not including, 1
  int32_t Int(int32_t a, int32_t b);  // b is left out, but for equal bounds
  float Float(float a, float b);      // both ends can come
  Vector2 InCircle();                 // of radius 1
  Vector3 InSphere();
  Vector3 OnSphere();
  Quaternion Rotation();

 private:
  uint64_t m_State[4];
};

// The current world's stream; in a worker job, the job's own. Both follow from the world's seed.
class Random {
 public:
  static RandomStream& Stream();
  static void Restart(uint64_t seed);

  static double Unit() { return Stream().Unit(); }
  static int32_t Int(int32_t a, int32_t b) { return Stream().Int(a, b); }
  static float Float(float a, float b) { return Stream().Float(a, b); }
  static Vector2 InCircle() { return Stream().InCircle(); }
  static Vector3 InSphere() { return Stream().InSphere(); }
  static Vector3 OnSphere() { return Stream().OnSphere(); }
  static Quaternion Rotation() { return Stream().Rotation(); }
};

}  // namespace engine
