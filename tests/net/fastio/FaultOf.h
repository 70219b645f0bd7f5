#pragma once

#include "engine/base/Fault.h"

namespace game {

// What the call complains about.
template <class Call>
std::string FaultOf(Call call) {
  try {
    call();
    return "none";
  } catch (const engine::Fault& fault) { return fault.what(); }
}

}  // namespace game
