#pragma once

#include "engine/canvas/UiRect.h"
#include "engine/input/PointerHandlers.h"

namespace engine {

// A value between two others, shown by how far a part of it reaches and by where its handle stands. Their anchors
// follow at once.
class Slider : public Component, public PointerDownHandler, public DragHandler {
  DESCRIBED(Slider, Component)
  NEEDS_TRANSFORM(UiRect)

 public:
  FIELD(fill, Ref<UiRect>);
  FIELD(handle, Ref<UiRect>);

  Event<float> OnChanged;  // only by a real change, also by code

  float Min() const { return min; }
  float Max() const { return max; }
  float Value() const { return value; }
  float Part() const { return InverseLerp(min, max, value); }
  void SetMin(float number);
  void SetMax(float number);
  CALLABLE(SetValue, float) void SetValue(float number);

  void OnPointerDown(const PointerData* data) override { OnDrag(data); }
  void OnDrag(const PointerData* data) override;
  void OnCreate() override { Show(); }

 private:
  void Show();

  FIELD(min, float) = 0;
  FIELD(max, float) = 1;
  FIELD(value, float) = 0;
};

}  // namespace engine
