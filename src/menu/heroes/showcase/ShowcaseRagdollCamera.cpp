/*
 * Turns the first touch into a tap or a drag on the heroes in ragdolls. Each physics step polls
 * the touch: the first one casts a ray and keeps what it hit, and later ones drag once
 * DRAG_INTERVAL has passed. The release ends the drag or, if there was none, counts as a tap on
 * the hero who was hit. A drag that began beside the heroes draws their looks, while one that
 * began on a hero turns or pulls him.
 */
#include "menu/heroes/showcase/ShowcaseRagdollCamera.h"

#include "engine/canvas/CanvasWalk.h"
#include "engine/input/Input.h"
#include "engine/world/Clock.h"
#include "match/hero/Constants.h"
#include "menu/heroes/showcase/ShowcaseRagdollVisualizer.h"

namespace game {

REGISTER(ShowcaseRagdollCamera);

void ShowcaseRagdollCamera::OnCreate() {
  AutoRefMonoSpawnable::OnCreate();
  cam = Get<Camera>();
  Input::OnPointer->Add(this, [this](const PointerEvent& event) {  // by the next step a quick tap may have closed it
    if (event.kind == PointerEvent::Down && event.isPrimary)
      m_IsOnInterface = bool(CanvasWalk::Current->Find(event.position).graphic);
  });
  Ref<ShowcaseRagdollVisualizer> own = LocalRagdoll();
  // Another camera's hero serves if this one shows no local hero. Without any, both planes keep
  // the values of their fields.
  for (ShowcaseRagdollCamera& other : *Spawned)
    if (!own) own = other.LocalRagdoll();
  if (!own) return;
  dragClipPlane = Length(own->GetTransform()->Position() - GetTransform()->Position());
  // Half a metre nearer than he stands, so that a look is drawn to a point on the camera's side of
  // him: 2.5 m for a hero 3 m away.
  lookAtClipPlane = dragClipPlane - 0.5f;
}

Ref<ShowcaseRagdollVisualizer> ShowcaseRagdollCamera::LocalRagdoll() const {
  const auto* found = ragdolls.Find([](const auto& ragdoll) { return ragdoll && ragdoll->isLocal; });
  return found ? *found : nullptr;
}

bool ShowcaseRagdollCamera::IsTouching() { return !Input::Touches().empty(); }
Vector2 ShowcaseRagdollCamera::TouchPosition() { return IsTouching() ? Input::Touches().front().position : Vector2(); }

Vector3 ShowcaseRagdollCamera::TouchWorldPosition(float planeDistance) const {
  return cam->ScreenToWorld(Vector3(TouchPosition().x, TouchPosition().y, planeDistance));
}

void ShowcaseRagdollCamera::OnPhysicsStep() {
  // Comes here in each step without a touch; OnRelease acts in the first of them alone.
  if (!IsTouching()) return OnRelease();
  if (!isTouching)
    OnTouchBegin();
  else if (isDragging)
    OnDrag();
  else
    isDragging = Clock::Now() - touchStartTimestamp > DRAG_INTERVAL;
  // Noted in each step of the touch, so the first step of a drag measures the latest move and not
  // the whole way since the touch began.
  prevTouchPos = TouchPosition();
}

void ShowcaseRagdollCamera::OnTouchBegin() {
  touchStartTimestamp = Clock::Now();
  isTouching = true;
  Ray ray = cam->ScreenRay(TouchPosition());
  if (!Physics::Ray(ray.origin, ray.direction, MAX_DISTANCE, Constants::Layers->HERO_SHIFTED, &hit, Triggers::Hit))
    return;
  Ref<ShowcaseRagdollVisualizer> owner = hit.transform->GetInParents<ShowcaseRagdollVisualizer>();
  // The ray may meet a hero whom this camera doesn't list, or one who is hidden; he counts as a
  // miss.
  if (owner && owner->Maker() && owner->IsVisible() && cam->IsActiveAndEnabled() && ragdolls.Contains(owner))
    hitRagdoll = owner;
}

void ShowcaseRagdollCamera::OnDrag() {
  if (!hitRagdoll) {
    for (const Ref<ShowcaseRagdollVisualizer>& ragdoll : ragdolls)
      if (ragdoll && ragdoll->lookAtCursor && ragdoll->Maker())
        ragdoll->lookDirection = Normalized(TouchWorldPosition(lookAtClipPlane) - ragdoll->HeadPosition());
  } else if (hit.transform && hit.transform->Name() == ShowcaseRagdollVisualizer::DRAG_TO_ROTATE) {
    // A finger going right turns him by a negative angle. The move is capped, so 40 pixels in one
    // step count as 10.
    float angle = -std::clamp(TouchPosition().x - prevTouchPos.x, -10.0f, 10.0f);
    if (std::abs(angle) > 0.05f) hitRagdoll->Turn(angle * rotateSensitivity);
  } else if (hitRagdoll->dragBodyParts && hit.body) {
    Vector3 way = TouchWorldPosition(dragClipPlane) - hit.transform->Position();
    // Only the direction counts: the push is as strong near the finger as far from it.
    hit.body->Add(Normalized(way) * dragForce, ForceMode::VelocityChange);
  }
}

void ShowcaseRagdollCamera::OnRelease() {
  if (!std::exchange(isTouching, false)) return;
  if (std::exchange(isDragging, false)) {
    for (const Ref<ShowcaseRagdollVisualizer>& ragdoll : ragdolls)
      if (ragdoll && ragdoll->lookAtCursor && ragdoll->Maker())  // who has never stood has no direction yet
        ragdoll->lookDirection = ragdoll->defaultLookDirection;
  } else if (hitRagdoll) {
    OnTap();
  }
  hitRagdoll = nullptr;
}

void ShowcaseRagdollCamera::OnTap() {
  // Pushes the part away from the camera, along the line to the point that was hit.
  if (hitRagdoll->punchForceOnTap && hit.body)
    hit.body->Add(Normalized(hit.point - GetTransform()->Position()) * tapForce, ForceMode::VelocityChange);
  // A touch that began on the interface may still poke him, but it doesn't set off his action.
  if (!m_IsOnInterface) hitRagdoll->onTapAction.RaiseGuarded();
}

}  // namespace game
