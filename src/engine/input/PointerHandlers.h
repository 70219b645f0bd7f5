#pragma once

#include "engine/base/Vector2.h"

namespace engine {

class Object;

struct PointerData {
  int id = 0;
  bool isPrimary = true;
  Vector2 position;  // in pixels from the lower left
  Vector2 pressPosition;
  bool isCanceled = false;  // taken away by the system, as by a call
};

// What components hear of pointers on graphics at or below their object. Each of these goes to the nearest object above
// the graphic that has a handler for it, and there to all of them. No data: code presses and releases, too.
//   class Lever : public Component, public PointerDownHandler { ...
struct PointerDownHandler {
  virtual void OnPointerDown(const PointerData* data) = 0;
};
struct PointerUpHandler {  // whoever hears a press hears its end, wherever the pointer is then
  virtual void OnPointerUp(const PointerData* data) = 0;
};
struct PointerClickHandler {  // pressed and released here, without scrolling between
  virtual void OnPointerClick(const PointerData* data) = 0;
};
struct BeginDragHandler {
  virtual void OnBeginDrag(const PointerData* data) = 0;
};
struct DragHandler {
  virtual void OnDrag(const PointerData* data) = 0;
};
struct EndDragHandler {
  virtual void OnEndDrag(const PointerData* data) = 0;
};
struct SubmitHandler {  // the Enter key, for whoever was clicked last
  virtual void OnSubmit(const PointerData* data) = 0;
};

// Presses a control with a pointer that is over it already, if no other one has that: it came down before the control
// was shown, or the control has let go of it.
void LayRestingPointerOn(Object& control);

}  // namespace engine
