#pragma once

#include "match/net/NetworkObject.h"

namespace game {

// A crown that lies free or sits on a hero's head.
class CrownObject : public NetworkObject<CrownObject> {
  DESCRIBED(CrownObject, NetworkObject<CrownObject>)
};

}  // namespace game
