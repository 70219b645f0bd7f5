#pragma once

#include "engine/graphics/Camera.h"
#include "engine/physics/Physics.h"
#include "foundation/core/MonoSpawnable.h"

namespace game {

class ShowcaseRagdollVisualizer;

// Lets a finger play with the heroes that this camera shows: poke them, pull them, turn them by their feet, and draw
// their looks.
class ShowcaseRagdollCamera : public AutoRefMonoSpawnable<ShowcaseRagdollCamera> {
  DESCRIBED(ShowcaseRagdollCamera, Component)

 public:
  static constexpr double DRAG_INTERVAL = 0.1;  // s; what is shorter is a tap
  static constexpr float MAX_DISTANCE = 50;

  FIELD(tapForce, float) = 35;
  FIELD(dragForce, float) = 3;          // in each step
  FIELD(rotateSensitivity, float) = 1;  // degrees for a pixel
  FIELD(ragdolls, List<Ref<ShowcaseRagdollVisualizer>>);
  FIELD(lookAtClipPlane, float) = 2;  // both are measured by the player's own hero, if there is one
  FIELD(dragClipPlane, float) = 2;

  static bool IsTouching();
  static Vector2 TouchPosition();
  Vector3 TouchWorldPosition(float planeDistance) const;

  void OnCreate() override;
  void OnPhysicsStep() override;

 private:
  Ref<ShowcaseRagdollVisualizer> LocalRagdoll() const;
  void OnTouchBegin();
  void OnDrag();
  void OnRelease();
  void OnTap();

  Ref<Camera> cam;
  Vector2 prevTouchPos;
  bool isTouching = false, isDragging = false;
  bool m_IsOnInterface = false;  // the touch began on a button or a pop-up
  double touchStartTimestamp = 0;
  RayHit hit;
  Ref<ShowcaseRagdollVisualizer> hitRagdoll;
};

}  // namespace game
