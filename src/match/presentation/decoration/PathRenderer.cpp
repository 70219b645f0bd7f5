/*
 * Samples the path at evenly spaced shares and hands the points to the line. Creation, the first
 * frame, a new range and a change of the path all end in Render, which stores the stretch before
 * it draws.
 */
#include "match/presentation/decoration/PathRenderer.h"

#include "engine/graphics/LineRenderer.h"
#include "engine/physics/Path.h"
#include "engine/world/Object.h"

namespace game {

REGISTER(PathRenderer);

void PathRenderer::FindParts() {
  if (!pathCreator) pathCreator = Get<Path>();
  if (!lineRenderer) lineRenderer = Get<LineRenderer>();
}

void PathRenderer::OnFirstFrame() {
  if (!liveUpdate) return;
  Listen();
  Refresh();
}

void PathRenderer::SetLiveUpdate(bool value) {
  if (std::exchange(liveUpdate, value) != value) Listen();
}

void PathRenderer::Listen() {
  FindParts();
  // Removed first, so that calling this again never leaves two registrations.
  pathCreator->OnChanged.Remove(this, &PathRenderer::Refresh);
  if (liveUpdate) pathCreator->OnChanged.Add(this, &PathRenderer::Refresh);
}

void PathRenderer::SetRange(MinMaxFloat value) {
  // Smaller steps aren't stored either, so slow changes add up against the old range until they
  // pass it.
  constexpr float kUnnoticed = 0.001f;
  const float start = Clamp01(value.min), end = Clamp01(value.max);
  if (std::abs(start - range.min) > kUnnoticed || std::abs(end - range.max) > kUnnoticed) Render(start, end);
}

void PathRenderer::Render(float start, float end) {
  range = {start, end};
  FindParts();
  if (totalPoints < 2 || !lineRenderer) return;
  lineRenderer->SetPointCount(totalPoints);
  for (int i = 0; i < totalPoints; ++i) {
    // With 5 points and a stretch from 0.3 to 0.6, the points lie at 0.3, 0.3, 0.5, 0.6 and 0.6.
    float share = float(i) / float(totalPoints - 1);
    lineRenderer->SetPoint(i,
                           pathCreator->Point(share <= start ? start : std::min(share, end), Path::Unit::Normalized));
  }
}

}  // namespace game
