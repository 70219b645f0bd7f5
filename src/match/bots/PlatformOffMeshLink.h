#pragma once

#include "engine/world/Component.h"
#include "foundation/core/Engine.h"

namespace engine {
class NavLink;
}

namespace game {

class AI_Controller;
class AI_VolumeTrigger;

// Opens its object's link onto a moving platform only while that is in reach. Meanwhile, and while it is crowded, the
// bots in its object's volume wait.
class PlatformOffMeshLink : public Component {
  DESCRIBED(PlatformOffMeshLink, Component)

 public:
  FIELD(jumpVolume, Ref<AI_VolumeTrigger>);  // where bots take off; enabled while the link is open
  FIELD(waitSpot, Ref<Transform>);
  FIELD(nextPlatform, Ref<PlatformOffMeshLink>);
  FIELD(setEndLinkParent, Ref<Transform>);  // with which the link's end rides
  FIELD(activated, bool) = true;
  FIELD(updateFrequency, int) = 20;  // looks in a second
  FIELD(resetWaitPointWhenStrayed, bool) = true;
  FIELD(limitEndPositionY, bool) = true;
  FIELD(limitYRelative, bool) = true;  // to the link's start
  FIELD(endMaxPositionY, float) = 1;
  FIELD(endMinPositionY, float) = 0;
  FIELD(limitHeroesInNextPlatform, bool) = true;
  FIELD(maxHeroesInNextPlatform, int) = 1;  // bots wait when there are more
  FIELD(limitLinkByDistance, bool) = false;
  FIELD(maxLinkDistance, float) = 2;

  Ref<AI_VolumeTrigger> Volume;
  Ref<NavLink> Link;

  float EndMinY() const { return BaseY() + endMinPositionY; }
  float EndMaxY() const { return BaseY() + endMaxPositionY; }

  void OnCreate() override;
  void OnFirstFrame() override;
  void OnEachFrame() override;

 protected:
  virtual void OnUpdate();

 private:
  float BaseY() const;
  bool IsUsable() const;
  bool IsNextCrowded() const;
  void Redirect(AI_Controller* bot);
  void RedirectAll();

  double nextUpdateTimestamp = 0;
};

}  // namespace game
