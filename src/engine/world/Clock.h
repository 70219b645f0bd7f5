#pragma once

#include <cstdint>

namespace engine {

inline constexpr double kStep = 0.02;  // of game time; every physics step, always

// The current world's time, in seconds. Keep times in double: a float loses the step after three days.
class Clock {
 public:
  // Game time, scaled; constant within a frame. Inside a physics step: that step's own time, and 0.02.
  static double Now();
  static float Delta();
  // Since start-up, through pauses and slow motion.
  static double Real();
  static float RealDelta();
  static double SinceSceneLoaded();

  // "This share of the gap each frame" at any frame rate, as it is at 60: Lerp(x, goal, Clock::Share(0.2f)).
  static float Share(float eachFrame);      // in game time
  static float RealShare(float eachFrame);  // also through pauses and slow motion

  static int Frames();
  static int Steps();
  static bool InStep();

  static float Scale();
  static void SetScale(float scale);  // 0 stands still

  static int64_t UtcMs();  // the device's clock
  static int64_t LocalOffsetMs();

  static int FrameRate();              // -1: the platform's
  static void SetFrameRate(int rate);  // headless hosts remember it but run at 50

  static void SetUtc(int64_t ms, int64_t localOffsetMs = 0);  // driven worlds

 private:
  friend class World;
  friend class Scenes;
  struct State;
  static State& Current();
  static void MarkSceneLoaded();
};

}  // namespace engine
