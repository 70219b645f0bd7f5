#pragma once

#include "backend/protocol/Message.h"

namespace game::tessel {

// Each request that pays out or takes a price has a `receipt`. The backend does what bears the same one once, and
// repeats its answer, so that a game may ask until it is answered. Without one it is a deed of its own.
inline Text* FindReceipt(const ClassInfo& type, Request& request) {
  const Member* member = type.FindMember("receipt");
  return member ? static_cast<Text*>(member->In(&request)) : nullptr;
}

}  // namespace game::tessel
