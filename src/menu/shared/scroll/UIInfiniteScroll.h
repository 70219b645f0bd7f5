#pragma once

#include "engine/canvas/ScrollView.h"
#include "engine/world/Component.h"
#include "foundation/core/Engine.h"
#include "foundation/math/EasingFunctions.h"
#include "foundation/time/CoroutineX.h"

namespace game {

// Makes the scroll view beside it an endless carousel of its content's active children, which rests on whole pages.
class UIInfiniteScroll : public Component, public BeginDragHandler, public DragHandler, public EndDragHandler {
  DESCRIBED(UIInfiniteScroll, Component)

 public:
  FIELD(scrollRect, Ref<ScrollView>);
  FIELD(itemOffset, Vector2);  // from one page to the next
  FIELD(snapEasing, Easing) = Easing::Linear;
  FIELD(snapDuration, float) = 0.15f;
  FIELD(snapVelocityLimit, float) = 500;  // it coasts until it is slower

  CALLABLE(Refresh) void Refresh();  // lays the children out anew, from page 0; by itself when some come or go
  CALLABLE(SnapTo, int) void SnapTo(int deltaPage);
  int GetCurrentPage() const;  // counts on, turn after turn
  Vector2 GetAnchoredPos(int index) const { return itemOffset * (float(index) + 0.5f); }
  Vector2 GetPositionforPage(int page) const;
  bool IsDragging() const { return m_IsDragging; }
  bool IsSettled() const { return m_IsSettled; }

  void OnBeginDrag(const PointerData* data) override;
  void OnDrag(const PointerData* data) override;
  void OnEndDrag(const PointerData* data) override;
  void OnScroll();

  void OnCreate() override;
  void OnDisabled() override;

 private:
  int Along() const { return scrollRect->vertical ? 1 : 0; }
  void SwitchLayoutOff();
  void Wrap(UiRect& item) const;
  int SwipedPages(const PointerData& data) const;
  Routine Snap(int page);

  List<Ref<UiRect>> items;
  Vector2 disableMargin;  // half the carousel's length
  Vector2 initialContentPos;
  int snapDeltaPage = 0, dragBeginPage = 0;
  bool m_IsDragging = false, m_IsSettled = false;
  CoroutineX currentSnap;
};

}  // namespace game
