#pragma once

#include "engine/base/Curve.h"
#include "engine/graphics/SkinnedMeshRenderer.h"
#include "engine/world/Random.h"
#include "engine/world/WiredEvent.h"
#include "match/hero/HumanoidBodyParts.h"
#include "match/hero/rig/PhysicsBone.h"
#include "match/hero/rig/RagdollMaker.h"
#include "match/hero/rig/SkinTarget.h"
#include "menu/heroes/showcase/ShowcasePose.h"

namespace game {

// A hero outside a match: his simulated body stands on this object, which must be active when he is created.
//   stand->Create("h_wolf");  stand->ApplySkins({"s_top_hat"});
class ShowcaseRagdollVisualizer : public Component {
  DESCRIBED(ShowcaseRagdollVisualizer, Component)

 public:
  static constexpr const char* DRAG_TO_ROTATE = "drag_to_rotate";

  FIELD(shadow, Ref<Renderer>);
  FIELD(isLocal, bool) = false;  // the player's own: the camera measures its planes by him
  FIELD(appliedForce, float) = 1;
  FIELD(forwardDirection, Vector3) = Vector3(0, 0, -1);
  FIELD(lookDirection, Vector3) = Vector3(0, 0, -1);
  FIELD(raisesFists, bool) = true;  // they hide some clothes
  FIELD(dragBodyParts, bool) = true;
  FIELD(punchForceOnTap, bool) = true;
  FIELD(lookAtCursor, bool) = false;
  FIELD(onTapAction, WiredEvent);

  // Where it stands in the world, from the narrowest screen to the widest.
  FIELD(disableScreenAdjustment, bool) = false;
  FIELD(minPosition, Vector3);
  FIELD(maxPosition, Vector3);
  FIELD(minScreenRatio, float) = 0;
  FIELD(maxScreenRatio, float) = 0;
  FIELD(magicCurve, Curve) = Curve::Linear(0, 0, 1, 1);

  Vector3 defaultLookDirection;

  // None while nobody stands here.
  const Ref<RagdollMaker>& Maker() const { return m_Maker; }  // named by the hero's id
  const Ref<SkinnedMeshRenderer>& SkinnedMesh() const { return m_SkinnedMesh; }
  const Ref<game::SkinTarget>& SkinTarget() const { return m_SkinTarget; }
  Vector3 HeadPosition() const { return body.Head.Position(); }
  bool IsVisible() const { return m_IsVisible; }

  void Create(const Text& heroId);  // who stands here already stays as he is; an unknown id leaves nobody
  void Create(RagdollMaker* model);
  void Destroy();
  void ApplySkins(const List<Text>& skinIds);
  CALLABLE(SetVisibility, bool) virtual void SetVisibility(bool visible);
  void Turn(float degrees);  // about his feet
  void Jump() { m_Pose.Jump(); }

  void OnCreate() override;  // overrides call it
  void OnFirstFrame() override { FitToScreen(); }
  void OnEachFrame() override { FitToScreen(); }
  void OnPhysicsStep() override;

 private:
  void FitToScreen();
  void BuildBody();
  Vector3 Look();
  Vector3 ChooseSight();

  Ref<RagdollMaker> m_Maker;
  Ref<SkinnedMeshRenderer> m_SkinnedMesh;
  Ref<game::SkinTarget> m_SkinTarget;
  Ref<SphereCollider> dragToRotate;  // the spot on the floor that holds his feet
  HumanoidBodyParts body;
  std::vector<PhysicsBone> m_Bones;  // the pelvis first, and each after the one that it hangs from
  ShowcasePose m_Pose;
  RandomStream m_Luck{0};     // his own: no glance decides what a chest holds
  Vector3 m_Sight, m_Glance;  // the point that he looks at, and where his eyes are on the way to it
  double m_NextGlance = 0;
  bool m_LooksAside = false;
  float m_Turned = 0;  // degrees
  float m_FeetHeight = 0;
  float m_FittedRatio = 0;
  bool m_IsVisible = true;
};

}  // namespace game
