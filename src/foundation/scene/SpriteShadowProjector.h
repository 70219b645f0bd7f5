/*
 * Declares a ray sensor that is its own listener for enter, stay and exit, and that holds the
 * sprites it places. The hit events drive both the sprites' visibility and the state that
 * IsProjecting reports.
 */
#pragma once

#include "foundation/physics/SingleRayCollider.h"
#include "foundation/scene/IShadowProjector.h"

namespace engine {
class SpriteRenderer;
}

namespace game {

// Lays sprites where its ray hits something, as a shadow on the ground. Hides them where it doesn't.
class SpriteShadowProjector : public SingleRayCollider,
                              public IShadowProjector,
                              public IOnHitEnter<CRay>,
                              public IOnHitStay<CRay>,
                              public IOnHitExit<CRay> {
  DESCRIBED(SpriteShadowProjector, SingleRayCollider)

 public:
  FIELD(renderers, List<Ref<SpriteRenderer>>);
  // When off, the sprites stay where their own hierarchy puts them.
  FIELD(setPosition, bool) = true;
  FIELD(setRotation, bool) = true;
  // Added in world axes whatever the normal: a hit at height 2 puts the sprites at 2.01.
  FIELD(positionOffset, Vector3) = Vector3(0, 0.01f, 0);

  bool IsProjecting() const { return m_IsProjecting; }

  void OnCreate() override;
  void OnEachFrame() override;
  void OnHitEnter(const CRay& ray) override;
  void OnHitStay(const CRay& ray) override;
  void OnHitExit(const CRay& ray) override;

 private:
  void Show(bool visible);

  Quaternion m_InitialRotation;
  bool m_IsProjecting = false;
};

}  // namespace game
