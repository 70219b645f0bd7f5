#include "engine/canvas/ScrollView.h"

#include "engine/canvas/Canvas.h"
#include "engine/world/Clock.h"

namespace engine {

REGISTER(ScrollView);

namespace {

constexpr float kSlowDown = 0.135f;  // what is left of the speed after a second
constexpr float kStopped = 1;        // units in a second
constexpr float kReadable = 500;     // what is slower can be tapped
constexpr float kSpring = 12;        // how fast it springs back: the part of the way in a second, and so on
constexpr float kWheel = 90;         // units for a notch

// The further it is pulled, the less it follows.
float Rubber(float beyond, float room) {
  float size = std::max(room, 1.0f);
  return std::copysign((1 - 1 / (std::abs(beyond) * 0.55f / size + 1)) * size, beyond);
}

}  // namespace

Rect ScrollView::ContentRect() const {
  Rect own = content->LocalRect();
  Vector2 scale(content->LocalScale());
  Vector2 low = Vector2(GetRect()->ToLocal(content->ToWorld(own.Min())));
  return {low, own.Size() * scale};
}

// How far the content has to go so that no space shows beside it.
Vector2 ScrollView::Overshoot() const {
  Rect view = GetRect()->LocalRect(), inside = ContentRect();
  Vector2 way;
  // What fits lies at the left, and at the top.
  if (horizontal) {
    if (inside.width <= view.width || inside.x > view.x)
      way.x = view.x - inside.x;
    else
      way.x = std::max(0.0f, view.Max().x - inside.Max().x);
  }
  if (vertical) {
    if (inside.height <= view.height || inside.Max().y < view.Max().y)
      way.y = view.Max().y - inside.Max().y;
    else
      way.y = std::min(0.0f, view.y - inside.y);
  }
  return way;
}

Vector2 ScrollView::NormalizedPosition() const {
  if (!content) return {0, 1};
  Rect view = GetRect()->LocalRect(), inside = ContentRect();
  Vector2 hidden = inside.Size() - view.Size(), passed = view.Min() - inside.Min();
  return {hidden.x > 0.01f ? passed.x / hidden.x : 0, hidden.y > 0.01f ? passed.y / hidden.y : 1};
}

void ScrollView::SetNormalizedPosition(Vector2 value) {
  if (!content) return;
  Vector2 hidden = ContentRect().Size() - GetRect()->LocalRect().Size();
  Vector2 way = (NormalizedPosition() - value) * Max(hidden, Vector2());
  Move(way);
}

void ScrollView::Move(Vector2 way) {
  if (content && way != Vector2()) content->SetAnchoredPosition(content->AnchoredPosition() + way);
}

void ScrollView::Turn(Vector2 notches) {
  Vector2 way = Vector2(horizontal ? -notches.x : 0, vertical ? -notches.y : 0) * kWheel;
  if (horizontal && !vertical) way.x += notches.y * kWheel;
  Move(way);
  if (limits == ScrollLimits::Elastic && content) Move(Overshoot());
}

bool ScrollView::Stop() { return Length(std::exchange(velocity, {})) > kReadable; }

void ScrollView::OnBeginDrag(const PointerData* data) {
  std::optional<Vector2> at = data ? Canvas::PointOn(*GetRect(), data->position) : std::nullopt;
  if (!at || !content) return;
  m_Pointer = data->id;  // the thumb that came last scrolls
  m_DragStart = *at;
  m_ContentStart = content->AnchoredPosition();
  velocity = {};
}

void ScrollView::OnDrag(const PointerData* data) {
  if (!m_Pointer) OnBeginDrag(data);  // it has left, and the other one goes on
  std::optional<Vector2> at =
      data && m_Pointer == data->id ? Canvas::PointOn(*GetRect(), data->position) : std::nullopt;
  if (!at || !content) return;
  Vector2 way = *at - m_DragStart;
  Move(m_ContentStart + Vector2(horizontal ? way.x : 0, vertical ? way.y : 0) - content->AnchoredPosition());
  if (limits != ScrollLimits::Elastic) return;
  Vector2 beyond = Overshoot(), room = GetRect()->Size();
  Move({beyond.x - Rubber(beyond.x, room.x), beyond.y - Rubber(beyond.y, room.y)});
}

void ScrollView::OnEndDrag(const PointerData* data) {
  if (!data || m_Pointer == data->id) m_Pointer.reset();
}

void ScrollView::OnEnabled() {
  Clip::OnEnabled();
  m_Told.reset();
  if (content) m_Last = content->AnchoredPosition();
}

void ScrollView::OnDisabled() {
  Clip::OnDisabled();
  m_Pointer.reset();
  velocity = {};
}

void ScrollView::OnLateFrame() {
  float seconds = Clock::RealDelta();
  if (!content || seconds <= 0) return;
  if (IsDragged()) {
    // A finger that rests for a moment before it leaves throws nothing.
    Vector2 speed = (content->AnchoredPosition() - m_Last) / seconds;
    velocity = inertia ? Lerp(velocity, speed, seconds * 10) : Vector2();
  } else {
    Vector2 beyond = limits == ScrollLimits::Elastic ? Overshoot() : Vector2();
    for (int part = 0; part < 2; ++part) {
      if (beyond[part] != 0) {
        velocity[part] = 0;
        beyond[part] *= std::abs(beyond[part]) < 0.5f ? 1 : 1 - std::exp(-kSpring * seconds);
      } else {
        velocity[part] *= std::pow(kSlowDown, seconds);
        if (std::abs(velocity[part]) < kStopped) velocity[part] = 0;
      }
    }
    Move(beyond + velocity * seconds);
  }
  m_Last = content->AnchoredPosition();
  Rect place = ContentRect(), before = std::exchange(m_Told, place).value_or(place);
  if (std::memcmp(&place, &before, sizeof(Rect)) != 0) OnMoved.RaiseGuarded(NormalizedPosition());
}

}  // namespace engine
