#pragma once

#include "engine/canvas/Image.h"
#include "engine/canvas/ScrollView.h"
#include "engine/input/Haptics.h"
#include "engine/world/WiredEvent.h"
#include "models/MinMax.h"

namespace game {

// Pulled down far enough and let go, the scroll view beside it stays there and asks for news, until EndRefreshing.
class UIScrollRectPullToRefresh : public Component, public DragHandler, public EndDragHandler {
  DESCRIBED(UIScrollRectPullToRefresh, Component)

 public:
  FIELD(m_ScrollRect, Ref<ScrollView>);
  FIELD(vibration, HapticPreset) = HapticPreset::Selection;
  FIELD(indicatorImage, Ref<Image>);
  FIELD(m_PullDistanceRequiredRefresh, float) = 150;
  FIELD(indicatorPullRotation, FloatRange);
  FIELD(indicatorLoadingRotationSpeed, float) = 0;  // degrees in a second
  FIELD(onPullToRefresh, WiredEvent);

  float Progress() const { return m_Progress; }
  bool IsRefreshing() const { return m_IsRefreshing; }
  CALLABLE(EndRefreshing) void EndRefreshing();

  void OnDrag(const PointerData*) override { dragging = true; }  // also by the other thumb, when one has left
  void OnEndDrag(const PointerData* data) override;
  void OnScroll();

  void OnFirstFrame() override;
  void OnEachFrame() override;
  void OnDisabled() override { dragging = false; }

 private:
  void OnPull(float distance);
  void BeginRefreshing();

  float m_InitialPosition = 0, m_Progress = 0;
  Vector2 m_PositionStop;
  bool m_IsPulled = false;  // armed
  bool m_IsRefreshing = false;
  bool dragging = false;
};

}  // namespace game
