#pragma once

#include "foundation/core/ObjectContainer.h"
#include "match/hero/ILiftable.h"
#include "match/net/NetworkObject.h"

namespace game {

// A chicken that heroes carry to their pens.
class ChickenObject : public NetworkObject<ChickenObject>, public ILiftable {
  DESCRIBED(ChickenObject, NetworkObject<ChickenObject>)

 public:
  static inline PerWorld<ObjectContainer<ChickenObject>> Container;

  FIELD(scorePointMultiplier, float) = 1;
  FIELD(radius, float) = 1;  // as pens see it

  uint32_t PrevOwnerId = 0;  // host

  uint32_t OwnerId() const { return m_ownerId; }  // of the pen that it is in; 0 = in none
  void SetOwnerId(uint32_t id);

  void OnCreate() override;
  void OnDestroying() override;

 private:
  SyncVar<uint32_t> m_ownerId{this};
};

}  // namespace game
