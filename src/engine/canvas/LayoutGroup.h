#pragma once

#include "engine/canvas/LayoutPart.h"
#include "engine/canvas/PlainLabel.h"

namespace engine {

struct Padding {
  DESCRIBED(Padding)
  FIELD(left, float) = 0;
  FIELD(right, float) = 0;
  FIELD(top, float) = 0;
  FIELD(bottom, float) = 0;

  float Before(Axis axis) const { return axis == Axis::X ? left : top; }
  float Sum(Axis axis) const { return axis == Axis::X ? left + right : top + bottom; }
};

// Puts the active objects below its own in order, once a frame. Each is as large as its LayoutElement wants, else as it
// is. They hang at its upper left corner.
class LayoutGroup : public LayoutPart {
  DESCRIBED(LayoutGroup, LayoutPart)

 public:
  FIELD(padding, Padding);
  FIELD(anchor, Anchor) = Anchor::UpperLeft;  // where they stand when there is room left

  virtual float PreferredSize(Axis axis) const = 0;

 protected:
  std::span<UiRect* const> Members() const;
  static void Place(UiRect& member, Axis axis, float from, float size);  // from the left, or from above
  float Room(Axis axis) const { return GetRect()->Size()[int(axis)] - padding.Sum(axis); }
  float Start(Axis axis, float size) const;  // of what is so large

 private:
  mutable std::vector<UiRect*> m_Members;
};

// A row or a column.
class LineGroup : public LayoutGroup {
  DESCRIBED(LineGroup, LayoutGroup)

 public:
  FIELD(spacing, float) = 0;
  FIELD(fillsWidth, bool) = false;  // its members share all of it
  FIELD(fillsHeight, bool) = false;

  float PreferredSize(Axis axis) const override;
  void Arrange(Axis axis) override;

 protected:
  LineGroup() = default;
  explicit LineGroup(Axis along) : m_Along(along) {}

 private:
  Axis m_Along = Axis::X;
};

class HorizontalGroup : public LineGroup {
  DESCRIBED(HorizontalGroup, LineGroup)

 public:
  HorizontalGroup() : LineGroup(Axis::X) {}
};

class VerticalGroup : public LineGroup {
  DESCRIBED(VerticalGroup, LineGroup)

 public:
  VerticalGroup() : LineGroup(Axis::Y) {}
};

// Cells of one size, row by row.
class GridGroup : public LayoutGroup {
  DESCRIBED(GridGroup, LayoutGroup)

 public:
  FIELD(cellSize, Vector2) = Vector2(100);
  FIELD(spacing, Vector2);
  FIELD(columns, int) = 0;          // 0: as many as fit
  FIELD(fillsWidth, bool) = false;  // its columns share all of it

  float PreferredSize(Axis axis) const override;
  void Arrange(Axis axis) override;

 private:
  int Count(Axis axis) const;  // of cells side by side
};

}  // namespace engine
