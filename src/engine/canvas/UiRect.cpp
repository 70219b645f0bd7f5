/*
 * Places a rectangle inside the one above it from anchors, pivot, position and size delta. Size
 * and position are worked out together: the world's pose asks for LocalPosition, which leaves the
 * size in m_Size, and Size() asks for the pose before it reads that. Set touches the transform
 * after a change, so that neither goes stale. Where a screen canvas begins, the screen decides
 * size, position and scale instead.
 */
#include "engine/canvas/UiRect.h"

#include "engine/canvas/Canvas.h"
#include "engine/graphics/Screen.h"
#include "engine/world/Object.h"

namespace engine {

REGISTER(UiRect);

namespace {

// What content says in place of anchors.
struct RectInWords {
  DESCRIBED(RectInWords)
  FIELD(place, RectPlace) = RectPlace::MiddleCenter;
  FIELD(size, Vector2) = Vector2(100);
  FIELD(margin, Vector2);
};
REGISTER(RectInWords);

}  // namespace

// The short words are taken out and applied first, the remaining fields are read after them, so a
// pivot given beside a place wins. A margin alone does not start the short form, and a place
// without a size gets 100 by 100.
void UiRect::ReadJson(const Value& value, JsonReader& reader) {
  if (!value["place"].IsNull() || !value["size"].IsNull()) {
    auto words = Value::Object::Empty();
    Value::Object others = *value.AsObject();
    for (const char* word : {"place", "size", "margin"})
      if (const Value* given = others.Find(word)) {
        words.Set(word, *given);
        others.Remove(word);
      }
    RectInWords read;
    reader.ReadPlainly(ClassOf<RectInWords>(), &read, words);
    SetPlace(read.place, read.size, read.margin);
    return reader.ReadPlainly(ClassOf<UiRect>(), this, others);
  }
  reader.ReadPlainly(ClassOf<UiRect>(), this, value);
}

void UiRect::SetPlace(RectPlace place, Vector2 size, Vector2 margin) {
  int number = int(place), across = number % 3, up = 2 - number / 3;
  bool isWide = place == RectPlace::Full || (place >= RectPlace::Top && place <= RectPlace::Bottom);
  bool isHigh = place >= RectPlace::Left;
  if (place >= RectPlace::Top) up = 2 - across;  // of those that are wide
  // UpperRight is number 2, so across and up are 2, `at` is (1, 1) and inwards (-1, -1). With size
  // (230, 72) and margin (24, 20) the pivot lands at (-139, -56) from that corner. In the middle
  // inwards is 0, so a margin has no effect there.
  Vector2 at(float(across) / 2, float(up) / 2), inwards = Vector2(1) - at * 2;
  SetAnchorMin({isWide ? 0 : at.x, isHigh ? 0 : at.y});
  SetAnchorMax({isWide ? 1 : at.x, isHigh ? 1 : at.y});
  SetPivot(Vector2(0.5f));
  SetSizeDelta({isWide ? -2 * margin.x : size.x, isHigh ? -2 * margin.y : size.y});
  SetAnchoredPosition(
      {isWide ? 0 : inwards.x * (margin.x + size.x / 2), isHigh ? 0 : inwards.y * (margin.y + size.y / 2)});
}

const ClassInfo& UiRect::ChildClass() const { return ClassOf<UiRect>(); }

void UiRect::Set(Vector2& member, Vector2 value) {
  if (member.x == value.x && member.y == value.y) return;
  member = value;
  Touch();
}

const Canvas* UiRect::ScreenCanvas() const {
  if (Parent() && As<UiRect>(*Parent())) return nullptr;
  const Canvas* canvas = m_Canvas ? m_Canvas : GetObject()->Get<Canvas>().Get();
  return canvas && canvas->Kind() == CanvasKind::Screen ? canvas : nullptr;
}

Rect UiRect::RectAbove() const {
  const UiRect* above = Parent() ? As<UiRect>(*Parent()) : nullptr;
  return above ? above->LocalRect() : Rect();
}

// The world's pose asks for it after those above are fresh, and keeps the size with itself.
Vector3 UiRect::LocalPosition() const {
  if (ScreenCanvas()) {
    m_Size = Screen::Size() / LocalScale().x;
    return Screen::Size() * pivot;
  }
  Rect above = RectAbove();
  // In a space 400 wide, anchors from 0 to 1 and a delta of -20 give a width of 380. Without a
  // rectangle above, the anchors add nothing and the delta is the whole size.
  m_Size = above.Size() * (anchorMax - anchorMin) + sizeDelta;
  Vector2 from = above.Min() + above.Size() * (anchorMin + (anchorMax - anchorMin) * pivot);
  return {from.x + anchoredPosition.x, from.y + anchoredPosition.y, Transform::LocalPosition().z};
}

void UiRect::SetLocalPosition(Vector3 position) {
  // The step from the present place goes into anchoredPosition, because LocalPosition derives x
  // and y from that; only z is taken from the base class.
  anchoredPosition += Vector2(position) - Vector2(LocalPosition());
  Transform::SetLocalPosition(position);
}

Vector3 UiRect::LocalScale() const {
  return ScreenCanvas() ? Vector3(float(Screen::Height()) / (Canvas::kHeight * Screen::Tallness()))
                        : Transform::LocalScale();
}

Vector2 UiRect::Size() const {
  Position();
  return m_Size;
}

void UiRect::SetSize(Axis axis, float length) {
  Vector2 delta = sizeDelta;
  delta[int(axis)] = length - RectAbove().Size()[int(axis)] * (anchorMax - anchorMin)[int(axis)];
  SetSizeDelta(delta);
}

void UiRect::SetSize(Vector2 size) { SetSizeDelta(size - RectAbove().Size() * (anchorMax - anchorMin)); }

void UiRect::SetOffsetMin(Vector2 value) {
  // The upper right corner stays put: with pivot 0.5, size 100 and position 0, moving the lower
  // left from -50 to -70 gives size 120 and position -10, so the other corner is still at 50.
  Vector2 change = value - OffsetMin();
  SetSizeDelta(sizeDelta - change);
  SetAnchoredPosition(anchoredPosition + change * (Vector2(1) - pivot));
}

void UiRect::SetOffsetMax(Vector2 value) {
  Vector2 change = value - OffsetMax();
  SetSizeDelta(sizeDelta + change);
  SetAnchoredPosition(anchoredPosition + change * pivot);
}

Rect UiRect::LocalRect() const {
  Vector2 size = Size();
  return {size * -pivot, size};
}

Rect UiRect::WorldArea() const {
  const auto corners = WorldCorners();
  return {Vector2(corners[0]), Vector2(corners[2] - corners[0])};
}

std::array<Vector3, 4> UiRect::WorldCorners() const {
  Vector2 low = LocalRect().Min(), high = LocalRect().Max();
  return {ToWorld(low), ToWorld(Vector2(low.x, high.y)), ToWorld(high), ToWorld(Vector2(high.x, low.y))};
}

std::optional<Vector2> UiRect::Hit(const Ray& ray) const {
  float distance;
  // The plane has no edges, so the point may lie outside the rectangle; compare it with LocalRect
  // to know.
  if (!Plane{Forward(), Position()}.Hit(ray, distance)) return {};
  return Vector2(ToLocal(ray.At(distance)));
}

}  // namespace engine
