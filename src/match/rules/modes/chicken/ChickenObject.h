#pragma once

#include "foundation/core/ObjectContainer.h"
#include "match/hero/LiftedByInfo.h"
#include "match/net/NetworkObject.h"

namespace game {

// A chicken that heroes carry to their pens.
class ChickenObject : public NetworkObject<ChickenObject> {
  DESCRIBED(ChickenObject, NetworkObject<ChickenObject>)

 public:
  static inline PerWorld<ObjectContainer<ChickenObject>> Container;

  LiftedByInfo LiftedBy;
};

}  // namespace game
