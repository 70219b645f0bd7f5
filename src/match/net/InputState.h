#pragma once

#include <limits>

namespace game {

class InputState;

// One button, as its hero sees it from step to step.
class DigitalState {
 public:
  explicit DigitalState(InputState& input) : m_Input(input) {}

  bool State = false;
  bool PreviousState = false;  // in the input frame before
  // For who reads in each step.
  bool JustDown() const { return State && !PreviousState; }
  bool JustUp() const { return PreviousState && !State; }
  // For who reads in each frame, which may have no step or many: since the last frame. A tap can give both.
  bool WentDown() const;
  bool WentUp() const;
  float TimeSinceStateUpdate() const;      // game time
  float TimeSincePrevStateUpdate() const;  // at a release: how long it was held

  void Set(bool newState);
  void Receive(bool isHeld);  // a tap between two steps is not lost
  // As long on a host that is too slow. At least until a step has seen it and the next frame could renew it.
  void Press(float seconds);
  void Refresh();
  void Reset();

 private:
  static constexpr double kNever = std::numeric_limits<float>::max();

  bool HasRunOut() const;

  InputState& m_Input;
  double m_StateUpdatedTime = 0;
  double m_PrevStateUpdatedTime = 0;
  double m_ReleaseTimestamp = kNever;
  int m_CurrentFrame = 0;  // of the last write
  bool m_IsOver = false;   // a tap that no step has seen yet
  bool m_IsPressSeen = false;
  bool m_WasHeld = false;                            // in the last step
  int m_PressedIn = -1, m_DownIn = -1, m_UpIn = -1;  // the clock's frames
};

// What a hero is told to do: written by its player's messages or by a bot, read in each physics step.
class InputState {
 public:
  InputState() = default;
  InputState(const InputState&) = delete;

  float Horizontal = 0, Vertical = 0;        // world x and z, -1..1
  float AimHorizontal = 0, AimVertical = 0;  // zero when nobody aims
  DigitalState Jump{*this}, Dive{*this}, Lift{*this}, Hit{*this}, Super{*this}, Aim{*this};
  int Frame = 0;

  void Update();  // once a physics step, before anybody reads
  void ResetInput();
};

}  // namespace game
