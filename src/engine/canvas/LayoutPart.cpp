/*
 * Keeps a world's enabled parts and, in ArrangeAll, sorts them by depth to work out widths first,
 * then heights.
 */
#include "engine/canvas/LayoutPart.h"

namespace engine {

REGISTER(LayoutPart);

namespace {

struct Parts {
  Registry<LayoutPart> enabled;
  std::vector<std::pair<int, LayoutPart*>> sorted;  // by how far they are from the top
};
PerWorld<Parts> s_Parts;

int Depth(const Transform* place) {
  int depth = 0;
  while ((place = place->Parent())) ++depth;
  return depth;
}

}  // namespace

void LayoutPart::OnEnabled() {
  CanvasPart::OnEnabled();
  s_Parts->enabled.Add(this);
}
void LayoutPart::OnDisabled() {
  CanvasPart::OnDisabled();
  s_Parts->enabled.Remove(this);
}

void LayoutPart::ArrangeAll() {
  auto& sorted = s_Parts->sorted;
  sorted.clear();
  for (LayoutPart& part : s_Parts->enabled) sorted.emplace_back(Depth(part.GetTransform()), &part);
  // Ids break ties, so parts at the same depth keep one order from call to call.
  std::sort(sorted.begin(), sorted.end(),
            [](auto& a, auto& b) { return a.first != b.first ? a.first < b.first : a.second->Id() < b.second->Id(); });
  for (Axis axis : {Axis::X, Axis::Y}) {
    // Backwards, so the deepest fit first; Arrange then runs from the top down, into sizes already
    // set further up.
    for (size_t i = sorted.size(); i-- > 0;) sorted[i].second->Fit(axis);
    for (auto& [depth, part] : sorted) part->Arrange(axis);
  }
}

}  // namespace engine
