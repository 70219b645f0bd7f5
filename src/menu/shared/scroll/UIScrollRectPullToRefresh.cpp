/*
 * Turns a downward pull of the scroll content into one refresh request. OnScroll measures how far
 * the content lies below its start and OnPull acts on it: reaching the required distance under the
 * finger arms the request, and being there after release fires it. The content is then put at the
 * stop position until EndRefreshing, while OnEachFrame turns the indicator.
 */
#include "menu/shared/scroll/UIScrollRectPullToRefresh.h"

#include "engine/canvas/UiRect.h"
#include "engine/world/Clock.h"
#include "foundation/math/EasingFunctions.h"
#include "ui/widgets/UIVibration.h"

namespace game {

REGISTER(UIScrollRectPullToRefresh);

void UIScrollRectPullToRefresh::OnFirstFrame() {
  Vector2 start = m_ScrollRect->content->AnchoredPosition();
  m_InitialPosition = start.y;
  m_PositionStop = start - Vector2(0, m_PullDistanceRequiredRefresh);
  m_ScrollRect->OnMoved.Add(this, [this](Vector2) { OnScroll(); });
}

// The view springs back a good part before it tells of the move.
void UIScrollRectPullToRefresh::OnEndDrag(const PointerData*) {
  OnScroll();  // the finger's last move may have come in this frame
  dragging = false;
  // With dragging now false, a pull armed by the call above fires here.
  OnScroll();
}

void UIScrollRectPullToRefresh::OnScroll() {
  float distance = m_InitialPosition - m_ScrollRect->content->AnchoredPosition().y;
  if (distance >= 0) OnPull(distance);
}

void UIScrollRectPullToRefresh::OnPull(float distance) {
  if (distance < 1 && m_IsRefreshing) EndRefreshing();
  m_Progress = distance / m_PullDistanceRequiredRefresh;
  // At 150 required, 120 gives 0.8 and stops here; 150 goes on to arm.
  if (m_Progress < 1 || (m_IsPulled && dragging)) return;
  m_Progress = 0;
  if (std::exchange(m_IsPulled, dragging && !m_IsRefreshing)) BeginRefreshing();
}

void UIScrollRectPullToRefresh::BeginRefreshing() {
  m_ScrollRect->vertical = false;
  m_ScrollRect->velocity = {};
  m_ScrollRect->content->SetAnchoredPosition(m_PositionStop);
  // Set before the event, so that a listener may call EndRefreshing at once.
  m_IsRefreshing = true;
  Guard(Name(), [&] { onPullToRefresh.Raise(); });
  UIVibration::Vibrate(vibration);
}

void UIScrollRectPullToRefresh::EndRefreshing() {
  m_ScrollRect->vertical = true;
  m_IsPulled = m_IsRefreshing = false;
}

void UIScrollRectPullToRefresh::OnEachFrame() {
  Transform& indicator = *indicatorImage->GetTransform();
  if (m_IsRefreshing)
    indicator.SetLocalRotation(indicator.LocalRotation() * Euler(0, 0, indicatorLoadingRotationSpeed * Clock::Delta()));
  else if (dragging)
    indicator.SetLocalEulerAngles({0, 0, indicatorPullRotation.Lerp(EasingFunctions::Cubic::InOut(m_Progress))});
}

}  // namespace game
