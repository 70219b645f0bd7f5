#pragma once

#include "engine/base/Event.h"
#include "engine/world/Clock.h"
#include "foundation/core/Engine.h"

namespace game {

// Whether a hero does something, and for how long; in game time.
class ActionState {
 public:
  virtual ~ActionState() = default;

  Event<bool> OnChanged;

  virtual bool Value() const { return m_value; }
  virtual void SetValue(bool value) {
    if (value == m_value) return;
    m_value = value;
    (value ? trueTimeStamp : falseTimeStamp) = Clock::Now();
    OnChanged.RaiseGuarded(value);
  }
  operator bool() const { return Value(); }

  double TimeElapsed() const { return Clock::Now() - (m_value ? trueTimeStamp : falseTimeStamp); }  // since it changed
  double ElapsedSinceTrue() const { return Clock::Now() - trueTimeStamp; }
  double ElapsedSinceFalse() const { return Clock::Now() - falseTimeStamp; }

 private:
  bool m_value = false;
  double falseTimeStamp = 0, trueTimeStamp = 0;
};

}  // namespace game
