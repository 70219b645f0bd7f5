/*
 * Turns the "horizontal" and "vertical" axes into a direction on the ground as the camera sees it,
 * shifts the followed offset that way and lays the projector's first renderer on the ground there,
 * pointing along it.
 */
#include "match/presentation/markers/LocalPlayerDirectionIndicator.h"

#include "engine/graphics/Camera.h"
#include "engine/graphics/SpriteRenderer.h"
#include "engine/input/VirtualInput.h"
#include "engine/world/Object.h"
#include "foundation/scene/SpriteShadowProjector.h"

namespace game {

REGISTER(LocalPlayerDirectionIndicator);

void LocalPlayerDirectionIndicator::OnFirstFrame() {
  FollowHeroBone::OnFirstFrame();
  if (Ref<Camera> camera = Camera::MainOrAny()) cameraTrans = camera->GetTransform();
  projector = Get<SpriteShadowProjector>();
}

Vector3 LocalPlayerDirectionIndicator::Steering() const {
  if (!cameraTrans) return {};
  Vector3 view = cameraTrans->Forward();
  // The first vector is the view turned a quarter to its right: (0, 0, 1) gives (1, 0, 0). Height
  // is dropped, so the result stays level.
  return Vector3(view.z, 0, -view.x) * VirtualInput::Axis("horizontal") +
         Vector3(view.x, 0, view.z) * VirtualInput::Axis("vertical");
}

void LocalPlayerDirectionIndicator::OnLateFrame() {
  Vector3 way = Steering();
  bool isSteered = std::abs(way.x) > 0.01f || std::abs(way.z) > 0.01f;
  Object& arrow = *projector->renderers[0]->GetObject();
  arrow.SetActive(isSteered && projector->IsProjecting());
  // With the stick at rest the last offset stays, and Normalized gets no vector near zero.
  if (isSteered) offset = Normalized(way) * pointerDistance;
  FollowHeroBone::OnLateFrame();
  if (!arrow.IsActive()) return;
  const RayHit& ground = projector->cray.hit;  // as of before this move
  Vector3 place = GetTransform()->Position();
  arrow.GetTransform()->SetPose(Vector3(place.x, ground.point.y, place.z) + projector->positionOffset,
                                Look(-ground.normal, way));
}

}  // namespace game
