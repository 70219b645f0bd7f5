/*
 * Scrolls a row of items without end, by carrying those that leave on one side over to the other,
 * and comes to rest on whole pages. Refresh lays out the active children from the start, and again
 * after they change. OnScroll runs on each move: it wraps the items and starts a snap once the
 * view is slow enough. The drag handlers steer it through m_IsDragging, m_IsSettled and
 * snapDeltaPage.
 */
#include "menu/shared/scroll/UIInfiniteScroll.h"

#include "engine/base/Log.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/ContentFitter.h"
#include "engine/canvas/LayoutGroup.h"
#include "engine/canvas/UiRect.h"
#include "engine/world/Clock.h"
#include "engine/world/Object.h"
#include "foundation/math/MathX.h"
#include "foundation/time/TaskMaster.h"
#include "menu/shared/scroll/TransformChildrenChangeListener.h"

namespace game {

REGISTER(UIInfiniteScroll);

void UIInfiniteScroll::OnCreate() {
  scrollRect->OnMoved.Add(this, [this](Vector2) { OnScroll(); });
  // The content itself travels on without end while its items wrap, so limits would stop it.
  scrollRect->limits = ScrollLimits::Unrestricted;
  // Must be known before Refresh, which puts the content back here, and pages are counted from it.
  initialContentPos = scrollRect->content->AnchoredPosition();
  if (scrollRect->horizontal && scrollRect->vertical)
    Log::Error(
        "UI_InfiniteScroll doesn't support scrolling in both directions, please choose one direction (horizontal or "
        "vertical)");
  SwitchLayoutOff();
  Refresh();
  TransformChildrenChangeListener::AddListener(scrollRect->content->GetObject(),
                                               {this, [this] {
                                                  TaskMaster::AddFrameDelayed({this, &UIInfiniteScroll::Refresh});
                                                }});
}

// A layout that stays on would put the items back in their row and undo what Wrap has moved.
void UIInfiniteScroll::SwitchLayoutOff() {
  auto switchOff = [](const auto& part, const char* complaint) {
    if (!part || !part->IsEnabled()) return;
    part->SetEnabled(false);
    Log::Error(complaint);
  };
  switchOff(scrollRect->content->Get<LayoutGroup>(), "LayoutGroup is not compatible");
  switchOff(scrollRect->content->Get<ContentFitter>(), "ContentSizeFitter is not compatible");
}

void UIInfiniteScroll::OnDisabled() {
  bool wasDragged = std::exchange(m_IsDragging, false);  // it won't hear of the drag's end
  // Stop stands first so that it runs even after a drag. A snap or drag cut short could leave the
  // view between two pages, hence the Refresh.
  if ((currentSnap.Stop() || wasDragged) && !IsEnding()) Refresh();
}

void UIInfiniteScroll::Refresh() {
  if (!scrollRect || !scrollRect->content) return;
  currentSnap.Stop();
  m_IsSettled = true;  // page 0 needs no snap, least of all the last swipe's
  scrollRect->velocity = {};
  scrollRect->content->SetAnchoredPosition(initialContentPos);
  items.Clear();
  for (const auto& child : scrollRect->content->Children()) {
    if (!child->GetObject()->IsActive()) continue;
    Ref<UiRect> item = child->Get<UiRect>();
    // Placed by the number of active items so far, so that an inactive child leaves no gap.
    item->SetAnchoredPosition(GetAnchoredPos(items.Count()));
    items.Add(item);
  }
  // Half the length of the row: 600 for four items at a step of 300.
  disableMargin = itemOffset * (float(items.Count()) / 2);
  OnScroll();
  Canvas::UpdateNow();
}

void UIInfiniteScroll::OnScroll() {
  for (const Ref<UiRect>& item : items) {
    if (!item || !scrollRect) return;  // a Refresh follows
    Wrap(*item);
  }
  if (m_IsDragging)
    currentSnap.Stop();
  else if (!m_IsSettled && !currentSnap.IsStarted() && Length(scrollRect->velocity) < snapVelocityLimit)
    SnapTo(snapDeltaPage);
}

void UIInfiniteScroll::Wrap(UiRect& item) const {
  constexpr float kSlack = 20;  // on one side, so that an item on the border doesn't jump to and fro
  int axis = scrollRect->horizontal ? 0 : 1;
  float place = scrollRect->GetRect()->ToLocal(item.Position())[axis], margin = disableMargin[axis];
  Vector2 way;
  // With a margin of 600 an item at 625 moves by -1200 to -575, and one at -601 to 599. Twice the
  // margin is the whole row, so the steps between items stay even.
  way[axis] = place > margin + kSlack ? -2 * margin : place < -margin ? 2 * margin : 0;
  item.SetAnchoredPosition(item.AnchoredPosition() + way);
}

// ---- Pages

int UIInfiniteScroll::GetCurrentPage() const {
  // The content moves against the page numbers: 650 back at a step of 300 is 2.17, so page 2. The
  // number isn't bounded, and can be negative or beyond the count of items.
  return MathX::RoundToInt((initialContentPos - scrollRect->content->AnchoredPosition())[Along()] /
                           itemOffset[Along()]);
}

Vector2 UIInfiniteScroll::GetPositionforPage(int page) const {
  const UiRect& content = *scrollRect->content;
  int axis = Along();
  // Floor, so that pages before the start count as turns too: with four items, page 5 is in turn 1
  // and page -1 in turn -1.
  float turns = items.IsEmpty() ? 0 : std::floor(float(page) / float(items.Count()));
  // A content with a length of its own shifts each whole turn.
  Vector2 shift;
  shift[axis] = (content.AnchoredPosition()[axis] >= 0 ? 1.0f : -1.0f) * content.SizeDelta()[axis] * turns;
  for (int steps = scrollRect->vertical ? 1 : 2; steps > 0 && shift[axis] != 0; --steps)
    shift[axis] += (shift[axis] > 0 ? 1.0f : -1.0f) * itemOffset[axis] * turns;
  return initialContentPos - itemOffset * float(page) + shift;
}

void UIInfiniteScroll::SnapTo(int deltaPage) { currentSnap.Start(Snap(GetCurrentPage() + deltaPage)); }

Routine UIInfiniteScroll::Snap(int page) {
  scrollRect->velocity = {};
  Ref<UiRect> content = scrollRect->content;
  Vector2 from = content->AnchoredPosition(), to = GetPositionforPage(page);
  // A duration of 0 skips the loop and its division, and the content goes straight to the page.
  for (double start = Clock::Now(); Clock::Now() < start + snapDuration; co_await NextFrame())
    content->SetAnchoredPosition(Lerp(from, to, Evaluate(snapEasing, float(Clock::Now() - start) / snapDuration)));
  content->SetAnchoredPosition(to);
  // Until now the running snap itself has kept OnScroll from starting another.
  m_IsSettled = true;
}

// ---- Drags

void UIInfiniteScroll::OnBeginDrag(const PointerData*) {
  m_IsDragging = m_IsSettled = true;
  dragBeginPage = GetCurrentPage();
  currentSnap.Stop();
}

// One thumb has left, and the other one goes on.
void UIInfiniteScroll::OnDrag(const PointerData* data) {
  if (!m_IsDragging) OnBeginDrag(data);
}

void UIInfiniteScroll::OnEndDrag(const PointerData* data) {
  // At a step of 300, a drag of -80 is still on its first page and turns to the next. One of -200
  // has already rounded to the next page, and a further step would skip it.
  snapDeltaPage = data && GetCurrentPage() == dragBeginPage ? SwipedPages(*data) : 0;
  m_IsDragging = m_IsSettled = false;
  // A view let go at rest may not move again, and then nothing else would start the snap.
  OnScroll();
}

// A fifth of a page is enough to turn it.
int UIInfiniteScroll::SwipedPages(const PointerData& data) const {
  auto at = [&](Vector2 pixel) { return Canvas::PointOn(*scrollRect->GetRect(), pixel).value_or(Vector2())[Along()]; };
  float way = at(data.position) - at(data.pressPosition);
  // A move towards the negative side brings on the next page, hence the turned sign.
  return std::abs(way) <= itemOffset[Along()] / 5 ? 0 : way > 0 ? -1 : 1;
}

}  // namespace game
