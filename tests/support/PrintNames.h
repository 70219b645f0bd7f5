#pragma once

#include <ostream>

#include "engine/base/Names.h"

// Failed expectations show an enumeration's names instead of its bytes.
namespace engine {

template <NamedEnum E>
void PrintTo(const E& value, std::ostream* out) {
  *out << EnumText(value);
}

}  // namespace engine

namespace net {
using engine::PrintTo;
}
namespace services {
using engine::PrintTo;
}
namespace game {
using engine::PrintTo;
namespace tessel {
using engine::PrintTo;
}
}  // namespace game
