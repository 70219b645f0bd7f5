/*
 * Turns button writes that come at any time into edges that a physics step sees once. Writers call
 * Set, Receive or Press under the present Frame; Update then raises Frame and refreshes the
 * buttons, and only after that does the step read them.
 */
#include "match/net/InputState.h"

#include "engine/world/Clock.h"

namespace game {

using engine::Clock;

float DigitalState::TimeSinceStateUpdate() const { return float(Clock::Now() - m_StateUpdatedTime); }
float DigitalState::TimeSincePrevStateUpdate() const { return float(Clock::Now() - m_PrevStateUpdatedTime); }

bool DigitalState::WentDown() const { return m_DownIn == Clock::Frames(); }
bool DigitalState::WentUp() const { return m_UpIn == Clock::Frames(); }

void DigitalState::Set(bool newState) {
  // Only the first write in an input frame moves the former state along, so a second one doesn't
  // wipe out the edge.
  if (m_CurrentFrame != m_Input.Frame) PreviousState = State;
  if (newState != State) {
    m_PrevStateUpdatedTime = m_StateUpdatedTime;
    State = newState;
    m_StateUpdatedTime = Clock::Now();
  }
  m_CurrentFrame = m_Input.Frame;
}

void DigitalState::Receive(bool isHeld) {
  // Pressed and released before any step: the release is kept for Refresh.
  m_IsOver = !isHeld && JustDown() && m_CurrentFrame == m_Input.Frame;
  if (!m_IsOver) Set(isHeld);
}

void DigitalState::Press(float seconds) {
  m_ReleaseTimestamp = Clock::Now() + seconds * Clock::Scale();
  m_PressedIn = Clock::Frames();
  m_IsPressSeen = false;
  if (!State) PreviousState = false;  // the last step may just have ended another press
  Set(true);
}

bool DigitalState::HasRunOut() const {
  // Pressed in clock frame 20, it ends in 22 at the earliest.
  return Clock::Now() > m_ReleaseTimestamp && m_IsPressSeen && Clock::Frames() > m_PressedIn + 1;
}

void DigitalState::Refresh() {
  if (HasRunOut()) {
    m_ReleaseTimestamp = kNever;
    Set(false);
  } else if (m_CurrentFrame < m_Input.Frame - 1) {
    Set(State && !m_IsOver);                               // nobody wrote it: its edge ends
    // A tap under Frame 7 is down in step 8 and up in step 9. Stepping back lets step 10 end the
    // release; otherwise it would show twice.
    if (std::exchange(m_IsOver, false)) --m_CurrentFrame;  // as if the release had come before this step
  }
  m_IsPressSeen = true;
  if (JustDown()) m_DownIn = Clock::Frames();
  if (std::exchange(m_WasHeld, State) && !State) m_UpIn = Clock::Frames();
}

void DigitalState::Reset() {
  State = PreviousState = false;
  m_StateUpdatedTime = m_PrevStateUpdatedTime = 0;
  m_ReleaseTimestamp = kNever;
  m_IsOver = m_WasHeld = false;
  m_DownIn = m_UpIn = -1;
}

void InputState::Update() {
  // Must rise before the refresh, which tells by it whether a write is new or a step old.
  ++Frame;
  for (DigitalState* button : {&Jump, &Dive, &Lift, &Hit, &Super, &Aim}) button->Refresh();
}

void InputState::ResetInput() {
  for (DigitalState* button : {&Jump, &Dive, &Lift, &Hit, &Super, &Aim}) button->Reset();
  Horizontal = Vertical = AimHorizontal = AimVertical = 0;
}

}  // namespace game
