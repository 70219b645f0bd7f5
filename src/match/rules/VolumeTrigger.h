#pragma once

#include "engine/world/Clock.h"
#include "engine/world/Component.h"
#include "engine/world/Transform.h"
#include "foundation/core/Engine.h"
#include "net/NetworkServer.h"
#include "online/records/Volumes.h"

namespace game {

class Hero;

Ref<Transform> PresenceOf(const Hero& hero);  // where somebody counts as being; none: nowhere

// Tells who of a kind is in a place. On the host only.
template <class T>
class VolumeTrigger : public Component {
  DESCRIBED(VolumeTrigger, Component)

 public:
  FIELD(updateFrequency, int) = 30;  // looks in a second
  FIELD(volume, GenericVolume);
  FIELD(onStayVolumeThickness, float) = 0;  // it is larger for those inside, so that nobody flickers on its edge

  Event<T*> OnEnter, OnStay, OnExit;
  Registry<T> InsideVolume;

  virtual Vector3 Center() const { return GetTransform()->Position(); }
  virtual Vector3 GetCenter() const { return volume.GetWorldCenter(*GetTransform()); }
  virtual bool IsInside(Vector3 position) const { return volume.IsInside(*GetTransform(), position); }
  virtual bool IsInside(Vector3 position, float radius, float thickness) const {
    return volume.IsInside(*GetTransform(), position, radius, thickness);
  }
  template <class... Margins>
  bool IsInside(const T& who, Margins... margins) const {
    Ref<Transform> place = PresenceOf(who);
    return place && IsInside(place->Position(), margins...);
  }

  void OnEachFrame() override {
    if (!net::NetworkServer::IsActive() || m_NextCheckTime > Clock::Now()) return;
    m_NextCheckTime = Clock::Now() + 1.0 / updateFrequency;
    OnUpdate();
  }
  void OnDisabled() override { InsideVolume.Clear(); }

 protected:
  virtual void OnUpdate() {
    CheckOnStay();
    CheckOnEnter(*T::Spawned);
  }
  virtual void OnVolumeEnter(T* who) { OnEnter.RaiseGuarded(who); }
  virtual void OnVolumeStay(T* who) { OnStay.RaiseGuarded(who); }
  virtual void OnVolumeExit(T* who) { OnExit.RaiseGuarded(who); }

  void CheckOnStay() {
    if (InsideVolume.IsEmpty()) return;
    Registry<T> leaving;  // after all others have been told that they stay
    for (T& who : InsideVolume)
      if (IsInside(who, 0.0f, onStayVolumeThickness))
        OnVolumeStay(&who);
      else
        leaving.Add(&who);
    for (T& who : leaving) {
      InsideVolume.Remove(&who);
      OnVolumeExit(&who);
    }
  }
  void CheckOnEnter(const Registry<T>& candidates) {
    for (T& who : candidates) {
      if (!IsInside(who) || InsideVolume.Contains(&who)) continue;
      InsideVolume.Add(&who);
      OnVolumeEnter(&who);
    }
  }

 private:
  double m_NextCheckTime = 0;  // game time
};
REGISTER_TEMPLATE(VolumeTrigger)

}  // namespace game
