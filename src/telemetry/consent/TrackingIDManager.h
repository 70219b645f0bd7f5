#pragma once

#include "foundation/core/MonoSingleton.h"
#include "foundation/prefs/PersistentValue.h"

namespace game {

// For platforms that want players asked before their advertising id is read. This one doesn't, so it removes itself.
class TrackingIDManager : public MonoSingleton<TrackingIDManager> {
  DESCRIBED(TrackingIDManager, MonoSingleton<TrackingIDManager>)

 public:
  static inline const PersistentLong LastTrackingRequest{"trck_req_utc"};

  void OnCreate() override;
};

}  // namespace game
