#pragma once

#include "match/net/NetworkObject.h"

namespace game {

// A point that lies in the arena for whoever takes it.
class BrawlPointObject : public NetworkObject<BrawlPointObject> {
  DESCRIBED(BrawlPointObject, NetworkObject<BrawlPointObject>)

 public:
  static inline PerWorld<Registry<BrawlPointObject>> ActivePoints;

  bool IsActive() const { return m_isActive; }
  Vector3 WorldPosition() const { return worldPosition; }

 private:
  SyncVar<Vector3> worldPosition{this};
  SyncVar<bool> m_isActive{this};
};

}  // namespace game
