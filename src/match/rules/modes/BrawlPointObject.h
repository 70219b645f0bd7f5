#pragma once

#include "match/net/NetworkObject.h"

namespace game {

// A point that lies in the arena for whoever takes it.
class BrawlPointObject : public NetworkObject<BrawlPointObject> {
  DESCRIBED(BrawlPointObject, NetworkObject<BrawlPointObject>)

 public:
  bool IsActive() const { return m_isActive; }

 private:
  SyncVar<bool> m_isActive{this};
};

}  // namespace game
