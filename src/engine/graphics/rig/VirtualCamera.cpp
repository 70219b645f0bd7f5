/*
 * On Frame::OnRig, carries the view of the live virtual camera over to the real one. Framing first
 * moves the virtual camera, then its pose is copied and the shake added.
 */
#include "engine/graphics/rig/VirtualCamera.h"

#include "engine/base/Registry.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/rig/Framing.h"
#include "engine/graphics/rig/ImpulseSource.h"
#include "engine/world/Frame.h"
#include "engine/world/Transform.h"

namespace engine {

REGISTER(VirtualCamera);

namespace {

PerWorld<Registry<VirtualCamera>> s_Enabled;

void Drive() {
  // Asked for even when no camera is found, since this call also clears away impulses that are
  // over.
  const Vector3 shake = ImpulseSource::Offset();
  Ref<VirtualCamera> live = VirtualCamera::Live();
  Ref<Camera> camera = live ? Camera::MainOrAny() : nullptr;
  if (!camera) return;
  camera->fieldOfView = live->fieldOfView;
  if (Ref<Framing> framing = live->Get<Framing>(); framing && framing->IsEnabled())
    framing->Follow(live->Follow.Get(), live->fieldOfView, camera->Aspect() * camera->Tallness());
  const Transform& place = *live->GetTransform();
  // The shake goes to the real camera alone, so Framing doesn't take it for a gap to close.
  camera->GetTransform()->SetPose(place.Position() + shake, place.Rotation());
}

const EngineLayer s_Rig([] { Frame::OnRig->Add(&Drive); });

}  // namespace

Ref<VirtualCamera> VirtualCamera::Live() { return s_Enabled->First(); }

void VirtualCamera::OnEnabled() { s_Enabled->Add(this); }
void VirtualCamera::OnDisabled() { s_Enabled->Remove(this); }

}  // namespace engine
