#pragma once

#include "engine/graphics/DecalBatch.h"
#include "engine/physics/Physics.h"
#include "foundation/scene/IShadowProjector.h"
#include "match/presentation/visuals/DecalShadowSettings.h"

namespace game {

// A blob shadow on whatever lies below. Others ask it how far the ground is.
class FastShadowProjector : public Component, public IShadowProjector {
  DESCRIBED(FastShadowProjector, Component)

 public:
  bool isDrawn = true;  // else it only tells how far the ground is
  bool hasHit = false;
  RayHit hit;                                                                       // the last one; see hasHit
  bool IsAbove(float distance) const { return hasHit && hit.distance < distance; }  // the ground is nearer than that

  virtual void ProjectionUpdate();
  void Draw(DecalBatch& renderer);

  void OnCreate() override;
  void OnEnabled() override;
  void OnDisabled() override;

 private:
  struct Shape {
    DecalShadowSettings pictures;
    Vector2 size;      // on the ground
    float halfHeight;  // above it
  };
  Shape ShapeFor(Quaternion rotation) const;

  FIELD(layerMask, LayerMask);
  // By the axis of the object that points up or down.
  FIELD(upSideShadow, ShadowType) = ShadowType::Box;
  FIELD(frontSideShadow, ShadowType) = ShadowType::Box;
  FIELD(rightSideShadow, ShadowType) = ShadowType::Box;
  FIELD(lerpSpeed, float) = 1;  // part of the way in a frame; 1: it doesn't lag
  FIELD(offset, Vector3);
  FIELD(fadeOutDistance, float) = 5;
  FIELD(scaleMultiplier, float) = 1;
  FIELD(scale, Vector3) = Vector3(1);  // what the object measures along its axes
  FIELD(color, Color) = Color(0, 0, 0, 1 / 255.0f);

  DecalShadowSettings upSettings, frontSettings, rightSettings;
  bool skipSideChecking = false;
  Shape shape;
  float dist01 = 0;  // 0 on the ground, 1 where the shadow is gone
  Quaternion decalRotation;
  std::optional<Vector3> lastProjectionPos;
  std::optional<Quaternion> lastDrawRot;
  // As drawn last.
  Vector3 drawPoint;
  Quaternion drawRotation;
  Vector2 mShadowSize;
  Color mColor;
};

}  // namespace game
