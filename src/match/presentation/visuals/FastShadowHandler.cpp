/*
 * Runs the shadows in two rhythms: ground rays at a limited rate, drawing on every frame with a
 * camera. Projectors register themselves, and each keeps its last hit between rays.
 */
#include "match/presentation/visuals/FastShadowHandler.h"

#include "engine/graphics/Camera.h"
#include "match/net/Headless.h"
#include "match/presentation/visuals/FastShadowProjector.h"

namespace game {

REGISTER(DecalShadowSettings);
REGISTER(FastShadowHandler);

void FastShadowHandler::OnCreate() { EndsOnHeadless(this); }

void FastShadowHandler::Add(FastShadowProjector* projector) {
  if (!projectors.Contains(projector)) projectors.Add(projector);
}

DecalBatch& FastShadowHandler::Renderer() {
  if (!shadowRenderer) shadowRenderer = Get<DecalBatch>();
  return *shadowRenderer;
}

DecalShadowSettings FastShadowHandler::GetSettings(ShadowType type) const {
  for (const DecalShadowSettings& entry : settings)
    if (entry.type == type) return entry;
  return {};
}

void FastShadowHandler::OnLateFrame() {
  // With 30 updates per second the rays wait at least 1/30 s. The initial -1 makes the first pass
  // due at once.
  if (lastUpdateTime < Clock::Real() - 1.0 / updatesPerSecond) {
    lastUpdateTime = Clock::Real();
    for (FastShadowProjector& projector : projectors) projector.ProjectionUpdate();
  }
  Ref<Camera> camera = Camera::MainOrAny();
  if (!camera) return;
  Vector3 eye = camera->GetTransform()->Position(), forward = camera->GetTransform()->Forward();
  // A dot product of 0.5 is the cosine of 60 degrees, so shadows farther than that from the view
  // direction are skipped.
  for (FastShadowProjector& projector : projectors)
    if (Dot(Normalized(projector.GetTransform()->Position() - eye), forward) > 0.5f) projector.Draw(Renderer());
}

}  // namespace game
