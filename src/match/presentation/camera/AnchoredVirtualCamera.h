#pragma once

#include "engine/graphics/rig/Framing.h"
#include "engine/graphics/rig/VirtualCamera.h"
#include "match/presentation/camera/CameraAnchor.h"

namespace game {

// Turns and moves the match's camera as the zones want it in which its target is.
class AnchoredVirtualCamera : public Component {
  DESCRIBED(AnchoredVirtualCamera, Component)

 public:
  enum class UpdateMethod { EachFrame, PhysicsStep, LateFrame };

  Ref<VirtualCamera> CVCamera;
  Ref<Framing> CVTransposer;
  // Where no zone says otherwise.
  float defaultMinDistance = 3, defaultMaxDistance = 20;
  Vector3 defaultDamping = Vector3(1);

  FIELD(updateMethod, UpdateMethod) = UpdateMethod::EachFrame;
  FIELD(defaultAnchor, Ref<CameraAnchor>);
  FIELD(findAnchorsOnAwake, bool) = true;
  FIELD(anchors, List<Ref<CameraAnchor>>) = List<Ref<CameraAnchor>>::Empty();  // earlier ones go first

  const Ref<CameraAnchor>& OverrideToAnchor() const { return m_overrideToAnchor; }
  void SetOverrideToAnchor(const Ref<CameraAnchor>& anchor);  // forces a zone until it is set to none
  void ProcessAnchors();

  void OnCreate() override;
  void OnEachFrame() override { ProcessIn(UpdateMethod::EachFrame); }
  void OnPhysicsStep() override { ProcessIn(UpdateMethod::PhysicsStep); }
  void OnLateFrame() override { ProcessIn(UpdateMethod::LateFrame); }

 private:
  void ProcessIn(UpdateMethod method) {
    if (method == updateMethod) ProcessAnchors();
  }
  void FindAnchors();

  Ref<CameraAnchor> m_overrideToAnchor;
};
ENUM_NAMES(AnchoredVirtualCamera::UpdateMethod, EachFrame, PhysicsStep, LateFrame)

}  // namespace game
