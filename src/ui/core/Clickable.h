#pragma once

#include "engine/input/PointerHandlers.h"
#include "engine/world/Component.h"
#include "engine/world/WiredEvent.h"
#include "foundation/core/Engine.h"

namespace game {

// What reacts to a tap, or to Enter, while it is interactable.
class Clickable : public Component, public PointerClickHandler, public SubmitHandler {
  DESCRIBED(Clickable, Component)

 public:
  FIELD(onInteractable, WiredEvent);
  FIELD(onUninteractable, WiredEvent);
  FIELD(intervalBetweenClicks, float) = 0;  // in real seconds, the least between two that count

  bool Interactable() const { return m_Interactable; }
  CALLABLE(SetInteractable, bool) void SetInteractable(bool value);

  virtual double LastClickTime() const { return m_LastClickTime; }
  virtual void SetLastClickTime(double time) { m_LastClickTime = time; }
  CALLABLE(Press) virtual void Press() = 0;

  void OnPointerClick(const PointerData* data) override { OnSubmit(data); }  // of any finger
  void OnSubmit(const PointerData* data) override;

 private:
  FIELD(m_Interactable, bool) = true;
  double m_LastClickTime = std::numeric_limits<float>::lowest();
};

}  // namespace game
