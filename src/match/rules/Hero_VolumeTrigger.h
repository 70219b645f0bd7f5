#pragma once

#include "engine/world/Transform.h"
#include "engine/world/WiredEvent.h"
#include "foundation/core/AutorefMono.h"
#include "match/rules/Volumes.h"

namespace game {

class Hero;

// Tells which heroes are in a place, by their pelvis. On the host only.
class Hero_VolumeTrigger : public AutorefMono {
  DESCRIBED(Hero_VolumeTrigger, AutorefMono)

 public:
  FIELD(updateFrequency, int) = 30;  // looks in a second
  FIELD(volume, GenericVolume);
  FIELD(onStayVolumeThickness, float) = 0;  // it is larger for those inside, so that nobody flickers on its edge

  Event<Hero*> OnEnter, OnStay, OnExit;
  Registry<Hero> InsideVolume;

  virtual Vector3 Center() const { return GetTransform()->Position(); }
  virtual Vector3 GetCenter() const { return volume.GetWorldCenter(*GetTransform()); }
  virtual bool IsInside(const Hero& hero) const;
  virtual bool IsInside(const Hero& hero, float radius, float thickness) const;
  template <class... Margins>
  bool IsInside(Vector3 position, Margins... margins) const {
    return volume.IsInside(*GetTransform(), position, margins...);
  }

  void OnCreate() override;
  void OnEachFrame() override;
  void OnDisabled() override { InsideVolume.Clear(); }

 protected:
  virtual void OnUpdate();
  virtual void OnVolumeEnter(Hero* hero) { OnEnter.RaiseGuarded(hero); }
  virtual void OnVolumeStay(Hero* hero) { OnStay.RaiseGuarded(hero); }
  virtual void OnVolumeExit(Hero* hero) { OnExit.RaiseGuarded(hero); }

 private:
  void CheckOnStay();
  void CheckOnEnter();
  void Forget(Hero* hero) { InsideVolume.Remove(hero); }

  double m_NextCheckTime = 0;  // game time
};

// Passes its object's trigger on to what a scene has wired.
class Hero_VolumeTriggerKadraAction : public AutorefMono {
  DESCRIBED(Hero_VolumeTriggerKadraAction, AutorefMono)

 public:
  FIELD(onEnter, bool) = false;  // which of them
  FIELD(onStay, bool) = false;
  FIELD(onExit, bool) = false;
  FIELD(onEnterEvent, WiredEvent);
  FIELD(onStayEvent, WiredEvent);
  FIELD(onExitEvent, WiredEvent);

  void OnCreate() override;
};

}  // namespace game
