#pragma once

#include "engine/canvas/Clip.h"
#include "engine/input/PointerHandlers.h"

namespace engine {

enum class ScrollLimits { Unrestricted, Elastic };  // Elastic: springs back
ENUM_NAMES(ScrollLimits, Unrestricted, Elastic)

// Shows a part of something larger, which fingers and the wheel move.
class ScrollView : public Clip, public BeginDragHandler, public DragHandler, public EndDragHandler {
  DESCRIBED(ScrollView, Clip)

 public:
  FIELD(content, Ref<UiRect>);
  FIELD(horizontal, bool) = false;
  FIELD(vertical, bool) = true;
  FIELD(limits, ScrollLimits) = ScrollLimits::Elastic;
  FIELD(inertia, bool) = true;
  FIELD(velocity, Vector2);  // units in a second

  Event<Vector2> OnMoved;  // with the normalised position, once in a frame that moved it, also by code

  // (0, 0) shows the content's lower left, y = 1 its top. Content that fits reads (0, 1).
  Vector2 NormalizedPosition() const;
  void SetNormalizedPosition(Vector2 value);
  bool IsDragged() const { return m_Pointer.has_value(); }

  void OnBeginDrag(const PointerData* data) override;
  void OnDrag(const PointerData* data) override;
  void OnEndDrag(const PointerData* data) override;
  void Turn(Vector2 notches);  // of the wheel
  bool Stop();                 // true if it coasted so fast that nobody could have meant anything on it

  void OnEnabled() override;
  void OnLateFrame() override;
  void OnDisabled() override;

 private:
  Rect ContentRect() const;   // in its own units
  Vector2 Overshoot() const;  // how far the content has to go back
  void Move(Vector2 way);

  std::optional<int> m_Pointer;
  Vector2 m_DragStart, m_ContentStart;  // in its own units
  Vector2 m_Last;                       // where the content was in the last frame
  std::optional<Rect> m_Told;           // where it was when listeners heard of it
};

}  // namespace engine
