/*
 * Sums padding, child sizes and gaps along each chosen axis and sets the rectangle to that length.
 * Rebuild reads childElements as it stands, so after children are added or removed the list has to
 * be renewed first, by FindChildElements or by hand.
 */
#include "menu/shared/widgets/LayoutContentSizeFitter.h"

#include "engine/canvas/LayoutElement.h"
#include "engine/canvas/LayoutGroup.h"
#include "engine/world/Object.h"

namespace game {

REGISTER(LayoutContentSizeFitter);

namespace {

Vector2 GapsOf(const Component& holder) {
  if (auto grid = holder.Get<GridGroup>()) return grid->spacing;
  if (auto row = holder.Get<HorizontalGroup>()) return {row->spacing, 0};
  if (auto column = holder.Get<VerticalGroup>()) return {0, column->spacing};
  return {};
}

}  // namespace

void LayoutContentSizeFitter::Rebuild() {
  if (horizontalFit) Fit(Axis::X);
  if (verticalFit) Fit(Axis::Y);
}

void LayoutContentSizeFitter::Fit(Axis axis) {
  float length = Get<LayoutGroup>()->padding.Sum(axis), gap = GapsOf(*this)[int(axis)];
  // Padding 10 in all, children of 50 and 30 and a gap of 5 give 10 + 50 + 35 = 95.
  for (int i = 0; i < childElements.Count(); ++i)
    if (const Ref<UiRect>& child = childElements[i]; child && child->GetObject()->IsActive())
      length += child->Size()[int(axis)] + (i > 0 ? gap : 0);
  Get<UiRect>()->SetSize(axis, length);
}

void LayoutContentSizeFitter::FindChildElements() {
  childElements.Clear();
  for (const auto& child : GetTransform()->Children()) {
    Ref<LayoutElement> element = child->Get<LayoutElement>();
    // A child without a LayoutElement counts too.
    if (!element || !element->ignoresLayout) childElements.Add(child->Get<UiRect>());
  }
}

}  // namespace game
