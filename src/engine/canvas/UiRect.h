#pragma once

#include "engine/world/Transform.h"

namespace engine {

class Canvas;
class CanvasPart;

enum class Axis { X, Y };

// At which corner, side or middle of what is around it something lies, or along which it reaches.
enum class RectPlace {
  UpperLeft,
  UpperCenter,
  UpperRight,
  MiddleLeft,
  MiddleCenter,
  MiddleRight,
  LowerLeft,
  LowerCenter,
  LowerRight,
  Top,
  Middle,
  Bottom,  // as wide as that
  Left,
  Center,
  Right,  // as high
  Full,
};
ENUM_NAMES(RectPlace, UpperLeft, UpperCenter, UpperRight, MiddleLeft, MiddleCenter, MiddleRight, LowerLeft, LowerCenter,
           LowerRight, Top, Middle, Bottom, Left, Center, Right, Full)

// The rectangle that something takes in an interface. Its anchors are points of the rectangle above it, in parts of
// that from the lower left; its own size and place count from there. Below anything else it hangs on a point. Every
// value reads right at once after a write. Content may say it in fewer words:
//   "UiRect": { "place": "UpperRight", "size": [230, 72], "margin": [24, 20] }
class UiRect : public Transform {
  DESCRIBED(UiRect, Transform)

 public:
  Vector2 AnchorMin() const { return anchorMin; }
  Vector2 AnchorMax() const { return anchorMax; }
  Vector2 Pivot() const { return pivot; }  // the point that is placed, in parts of its own size
  Vector2 AnchoredPosition() const {
    return anchoredPosition;
  }                                                // of the pivot, from the same point between the anchors
  Vector2 SizeDelta() const { return sizeDelta; }  // how much larger it is than the space between them
  void SetAnchorMin(Vector2 value) { Set(anchorMin, value); }
  void SetAnchorMax(Vector2 value) { Set(anchorMax, value); }
  void SetPivot(Vector2 value) { Set(pivot, value); }
  void SetAnchoredPosition(Vector2 value) { Set(anchoredPosition, value); }
  void SetSizeDelta(Vector2 value) { Set(sizeDelta, value); }

  // Anchors and all else at once. `margin` keeps it away from the sides where it lies.
  void SetPlace(RectPlace place, Vector2 size = {}, Vector2 margin = {});

  Vector2 Size() const;
  void SetSize(Axis axis, float length);  // keeps the anchors
  void SetSize(Vector2 size);

  // Of its lower left and upper right corner, from the anchors there.
  Vector2 OffsetMin() const { return anchoredPosition - sizeDelta * pivot; }
  Vector2 OffsetMax() const { return anchoredPosition + sizeDelta * (Vector2(1) - pivot); }
  void SetOffsetMin(Vector2 value);
  void SetOffsetMax(Vector2 value);

  Rect LocalRect() const;                            // around its pivot
  std::array<Vector3, 4> WorldCorners() const;       // lower left, upper left, upper right, lower right
  Rect WorldArea() const;                            // from the first of them to the third
  std::optional<Vector2> Hit(const Ray& ray) const;  // where it goes through the rectangle's plane, in its own units

  // The first enabled one of its object, such as its Graphic; null without.
  template <class T>
  T* Part() const {
    for (CanvasPart* part : m_Parts)
      if (T* found = As<T>(*part)) return found;
    return nullptr;
  }

  Vector3 LocalPosition() const override;
  void SetLocalPosition(Vector3 position) override;
  Vector3 LocalScale() const override;

  void ReadJson(const Value& value, JsonReader& reader);

 protected:
  const ClassInfo& ChildClass() const override;

 private:
  friend class Canvas;
  friend class CanvasPart;
  friend class CanvasWalk;
  void Set(Vector2& member, Vector2 value);
  Rect RectAbove() const;
  const Canvas* ScreenCanvas() const;  // that lies over the screen and begins here

  FIELD(anchorMin, Vector2) = Vector2(0.5f);
  FIELD(anchorMax, Vector2) = Vector2(0.5f);
  FIELD(pivot, Vector2) = Vector2(0.5f);
  FIELD(anchoredPosition, Vector2);
  FIELD(sizeDelta, Vector2) = Vector2(100);

  mutable Vector2 m_Size;            // fresh with the world's pose
  std::vector<CanvasPart*> m_Parts;  // enabled ones, by age
  Canvas* m_Canvas = nullptr;        // that begins here, enabled or not
};

}  // namespace engine
