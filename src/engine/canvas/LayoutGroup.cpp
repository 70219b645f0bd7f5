/*
 * Measures and places the active child rectangles of a group, one axis at a time. PreferredSize
 * adds up what the members take, and Arrange turns that into positions by way of Start and Place.
 */
#include "engine/canvas/LayoutGroup.h"

#include "engine/canvas/LayoutElement.h"
#include "engine/world/Object.h"

namespace engine {

REGISTER(Padding);
REGISTER(LayoutGroup);
REGISTER(LineGroup);
REGISTER(HorizontalGroup);
REGISTER(VerticalGroup);
REGISTER(GridGroup);

std::span<UiRect* const> LayoutGroup::Members() const {
  // Each call refills the same buffer that earlier spans point into. LineGroup::Arrange holds a
  // span while PreferredSize calls this again, which relies on the same children being found both
  // times.
  m_Members.clear();
  for (Transform* child : GetRect()->Children()) {
    UiRect* member = As<UiRect>(*child);
    if (!member || !child->GetObject()->IsActive()) continue;
    const LayoutElement* element = member->Part<LayoutElement>();
    if (!element || !element->ignoresLayout) m_Members.push_back(member);
  }
  return m_Members;
}

void LayoutGroup::Place(UiRect& member, Axis axis, float from, float size) {
  int part = int(axis);
  Vector2 low = member.AnchorMin(), high = member.AnchorMax(), position = member.AnchoredPosition();
  // Both anchors go to the left edge, or to the top for Y, so `from` counts from there.
  low[part] = high[part] = axis == Axis::X ? 0 : 1;
  member.SetAnchorMin(low);
  member.SetAnchorMax(high);
  member.SetSize(axis, size);
  // With a pivot of 0.5, from 10 and size 40 give 30 for X and -30 for Y, as Y grows upwards.
  position[part] = axis == Axis::X ? from + member.Pivot().x * size : -from - (1 - member.Pivot().y) * size;
  member.SetAnchoredPosition(position);
}

float LayoutGroup::Start(Axis axis, float size) const {
  // Anchors count in rows of three: 5 is column 2 and row 1, so right and halfway down. Halfway, a
  // size of 40 in a room of 100 starts 30 after the padding.
  int part = axis == Axis::X ? int(anchor) % 3 : int(anchor) / 3;
  return padding.Before(axis) + (Room(axis) - size) * float(part) / 2;
}

// ---- Rows and columns

namespace {

float WantedSize(const UiRect& member, Axis axis) {
  const LayoutElement* element = member.Part<LayoutElement>();
  float wanted = !element ? -1 : axis == Axis::X ? element->preferredWidth : element->preferredHeight;
  return wanted >= 0 ? wanted : member.Size()[int(axis)];
}

}  // namespace

float LineGroup::PreferredSize(Axis axis) const {
  float sum = 0, most = 0;
  auto members = Members();
  for (const UiRect* member : members) {
    float size = WantedSize(*member, axis);
    sum += size, most = std::max(most, size);
  }
  if (axis != m_Along) return padding.Sum(axis) + most;
  return padding.Sum(axis) + sum + spacing * float(std::max(int(members.size()) - 1, 0));
}

void LineGroup::Arrange(Axis axis) {
  bool fills = axis == Axis::X ? fillsWidth : fillsHeight;
  auto members = Members();
  if (axis != m_Along) {
    for (UiRect* member : members) {
      float size = fills ? Room(axis) : WantedSize(*member, axis);
      Place(*member, axis, Start(axis, size), size);
    }
    return;
  }
  float taken = PreferredSize(axis) - padding.Sum(axis);
  // Shared equally, and negative where room is short. Three members of 20 with spacing 5 take 70,
  // so a room of 100 gives each 10 more.
  float more = fills && !members.empty() ? (Room(axis) - taken) / float(members.size()) : 0;
  float at = Start(axis, fills ? Room(axis) : taken);
  for (UiRect* member : members) {
    float size = std::max(WantedSize(*member, axis) + more, 0.0f);
    Place(*member, axis, at, size);
    at += size + spacing;
  }
}

// ---- Grids

int GridGroup::Count(Axis axis) const {
  int members = int(Members().size());
  // The last cell needs no gap after it, hence the added spacing: a room of 100 with cells of 30
  // and spacing 5 holds 105 / 35 = 3.
  int across =
      columns > 0 ? columns : std::max(1, int((Room(Axis::X) + spacing.x) / std::max(cellSize.x + spacing.x, 1.0f)));
  // Rows are rounded up: 7 members in 3 columns make 3.
  return axis == Axis::X ? std::min(across, members) : (members + across - 1) / across;
}

float GridGroup::PreferredSize(Axis axis) const {
  int count = Count(axis), part = int(axis);
  return padding.Sum(axis) + float(count) * cellSize[part] + float(std::max(count - 1, 0)) * spacing[part];
}

void GridGroup::Arrange(Axis axis) {
  // An empty group counts 0 columns, which must not become a divisor.
  int part = int(axis), across = std::max(Count(Axis::X), 1), i = 0;
  float taken = PreferredSize(axis) - padding.Sum(axis);
  float more = fillsWidth && axis == Axis::X ? Room(axis) - taken : 0;
  float start = Start(axis, taken + more), size = std::max(cellSize[part] + more / float(across), 0.0f);
  for (UiRect* member : Members()) {
    int place = axis == Axis::X ? i % across : i / across;
    Place(*member, axis, start + float(place) * (size + spacing[part]), size);
    ++i;
  }
}

}  // namespace engine
