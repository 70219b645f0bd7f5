/*
 * Holds a value between min and max and sets the anchors of fill and handle by it. Drags and the
 * setters all go through SetValue, which clamps, shows and only then tells listeners.
 */
#include "engine/canvas/Slider.h"

#include "engine/canvas/Canvas.h"

namespace engine {

REGISTER(Slider);

void Slider::SetMin(float number) {
  min = number;
  SetValue(value);
}
void Slider::SetMax(float number) {
  max = number;
  SetValue(value);
}

void Slider::SetValue(float number) {
  // std::clamp needs its bounds in order; with max below min, the value becomes min.
  number = std::clamp(number, min, std::max(min, max));
  bool isNew = number != value;
  value = number;
  Show();
  if (isNew) OnChanged.RaiseGuarded(value);
}

void Slider::Show() {
  float part = Part();
  if (fill) fill->SetAnchorMax({part, fill->AnchorMax().y});
  if (!handle) return;
  handle->SetAnchorMin({part, handle->AnchorMin().y});
  handle->SetAnchorMax({part, handle->AnchorMax().y});
}

// Its parts run between the ends of what they stand in.
void Slider::OnDrag(const PointerData* data) {
  if (!data) return;
  Ref<UiRect> part = handle ? handle : fill;
  Transform* track = part ? part->Parent() : nullptr;
  const UiRect* rect = track ? As<UiRect>(*track) : nullptr;
  std::optional<Vector2> at = rect ? Canvas::PointOn(*rect, data->position) : std::nullopt;
  // From 0 to 10 on a track from -50 to 50, a pointer at 25 gives 7.5.
  if (at) SetValue(min + (max - min) * InverseLerp(rect->LocalRect().x, rect->LocalRect().Max().x, at->x));
}

}  // namespace engine
