/*
 * Fits rectangles to the screen's safe area by setting their anchors to its edges as shares of the
 * screen. It applies this at the chosen moment and again when a check finds another area.
 */
#include "ui/widgets/UISafeArea.h"

#include "engine/graphics/Screen.h"
#include "engine/world/Clock.h"

namespace game {

REGISTER(UISafeArea);

void UISafeArea::OnCreate() {
  if (when == When::OnCreate) Apply();
}

void UISafeArea::OnFirstFrame() {
  if (when == When::OnFirstFrame) Apply();
}

void UISafeArea::OnEachFrame() {
  // Looks only at every 30th frame.
  if (Clock::Frames() % 30 != 0) return;
  Rect now = Screen::SafeArea();
  if (!Approximately(now.x, current.x) || !Approximately(now.y, current.y) ||
      !Approximately(now.width, current.width) || !Approximately(now.height, current.height))
    Apply();
}

void UISafeArea::Apply() {
  if (!width && !height) return Log::Error("Both width and height are disabled");
  current = Screen::SafeArea();
  std::vector<Vector3> kept;
  // Read before the anchors move and put back at the end. An empty entry gets a placeholder, so
  // that the indices still match.
  for (const Ref<UiRect>& rect : keepPositions) kept.push_back(rect ? rect->Position() : Vector3());

  // On a height of 2000, a safe area from 100 to 1900 gives the anchors 0.05 and 0.95.
  Vector2 part(1 / float(std::max(Screen::Width(), 1)), 1 / float(std::max(Screen::Height(), 1)));
  Vector2 low = current.Min() * part, high = current.Max() * part;
  auto choose = [this](Vector2 wanted, Vector2 present) {
    return Vector2(width ? wanted.x : present.x, height ? wanted.y : present.y);
  };
  for (const Ref<UiRect>& rect : rectTransforms) {
    if (!rect) {
      Log::Error("Rect is null");
      continue;
    }
    rect->SetAnchorMin(choose(low, rect->AnchorMin()));
    rect->SetAnchorMax(choose(high, rect->AnchorMax()));
  }
  for (int i = 0; i < keepPositions.Count(); ++i)
    if (keepPositions[i]) keepPositions[i]->SetPosition(kept[size_t(i)]);
}

}  // namespace game
