/*
 * Listens to its own ray and turns the events into sprites: enter shows them, stay places them on
 * the hit, exit hides them.
 */
#include "foundation/scene/SpriteShadowProjector.h"

#include "engine/graphics/SpriteRenderer.h"
#include "engine/world/Object.h"

namespace game {

REGISTER(SpriteShadowProjector);

void SpriteShadowProjector::OnCreate() {
  // Taken in world space, as the rotation to return to in each frame.
  m_InitialRotation = GetTransform()->Rotation();
  SingleRayCollider::OnCreate();
  AddOnEnterListener(this);
  AddOnStayListener(this);
  AddOnExitListener(this);
}

void SpriteShadowProjector::OnEachFrame() {
  // Comes before the base class's frame, so that its work there finds the restored rotation.
  GetTransform()->SetRotation(m_InitialRotation);  // whatever carries it may turn
  SingleRayCollider::OnEachFrame();
}

void SpriteShadowProjector::OnHitEnter(const CRay&) { Show(true); }
void SpriteShadowProjector::OnHitExit(const CRay&) { Show(false); }

void SpriteShadowProjector::OnHitStay(const CRay& ray) {
  for (const Ref<SpriteRenderer>& renderer : renderers) {
    if (setPosition) renderer->GetTransform()->SetPosition(ray.hit.point + positionOffset);
    // Turns the sprite's forward axis along the surface normal, which lays it flat on slopes too.
    if (setRotation) renderer->GetTransform()->SetRotation(Look(ray.hit.normal));
  }
}

void SpriteShadowProjector::Show(bool visible) {
  m_IsProjecting = visible;
  for (const Ref<SpriteRenderer>& renderer : renderers) renderer->GetObject()->SetActive(visible);
}

}  // namespace game
