/*
 * Chooses which camera zones apply to the camera's target and lets the chosen one adjust the
 * framing. Zones are gathered on creation if wanted, and one of them serves as the default. In the
 * update phase that was set, ProcessAnchors picks a zone to go to and one to come from, and hands
 * both to CameraAnchor::Process.
 */
#include "match/presentation/camera/AnchoredVirtualCamera.h"

#include "engine/world/Scenes.h"

namespace game {

REGISTER(AnchoredVirtualCamera);

void AnchoredVirtualCamera::OnCreate() {
  CVCamera = Get<VirtualCamera>();
  CVTransposer = Get<Framing>();
  defaultMaxDistance = CVTransposer->maxDistance;
  defaultDamping = CVTransposer->damping;
  if (findAnchorsOnAwake) FindAnchors();
}

void AnchoredVirtualCamera::FindAnchors() {
  auto found = List<Ref<CameraAnchor>>::Empty();
  // Zones below the same parent take precedence; the whole scene is searched only if there are
  // none.
  if (Transform* parent = GetTransform()->Parent()) found = parent->GetAllInChildren<CameraAnchor>(ActiveOnly);
  if (found.IsEmpty()) found = Scenes::FindAll<CameraAnchor>();
  for (const Ref<CameraAnchor>& anchor : found) {
    // Unless one is already set, the first zone with "default" in its name, in any case, becomes
    // the default; it isn't added to the list.
    if (!defaultAnchor && anchor->Name().ToLower().Contains("default")) defaultAnchor = anchor;
    if (anchor != defaultAnchor && !anchors.Contains(anchor)) anchors.Add(anchor);
  }
}

void AnchoredVirtualCamera::SetOverrideToAnchor(const Ref<CameraAnchor>& anchor) {
  m_overrideToAnchor = anchor;
  // Lifting the override puts the default's values in place at once, provided the target is inside
  // the default zone.
  if (!anchor && defaultAnchor && CVCamera->Follow) defaultAnchor->ApplyPropertiesTo(*this);
}

void AnchoredVirtualCamera::ProcessAnchors() {
  if (!CVCamera->Follow) return;
  CameraAnchor *to = m_overrideToAnchor.Get(), *from = nullptr;
  if (!to) {
    Vector3 point = CVCamera->Follow->Position();
    // The first zone that holds the target is the goal and the second the origin: for a target in
    // B and C of the list A, B, C, to is B and from is C. The loop runs on after both are found,
    // which keeps IsLive current in each zone.
    for (const Ref<CameraAnchor>& anchor : anchors) {
      if (!anchor || !anchor->Contains(point)) continue;
      if (!to)
        to = anchor.Get();
      else if (!from)
        from = anchor.Get();
    }
  }
  if (!from) from = defaultAnchor.Get();
  if (!to) to = defaultAnchor.Get();
  // With neither a second zone nor a default, the zone blends from itself, so its own values are
  // the goal at any depth.
  if (to) to->Process(*this, from ? *from : *to);
}

}  // namespace game
