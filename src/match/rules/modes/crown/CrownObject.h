#pragma once

#include "match/net/NetworkObject.h"

namespace game {

// A crown that heroes take from each other.
class CrownObject : public NetworkObject<CrownObject> {
  DESCRIBED(CrownObject, NetworkObject<CrownObject>)

 public:
  uint32_t OwnerId() const { return m_ownerId; }  // network id of the record of who wears it; 0 = nobody

 private:
  SyncVar<uint32_t> m_ownerId{this};
};

}  // namespace game
