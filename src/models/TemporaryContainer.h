#pragma once

#include "engine/base/Described.h"
#include "foundation/core/Engine.h"

namespace game {

// An offer with the time until which it stands.
template <class T>
struct TemporaryContainer {
  DESCRIBED(TemporaryContainer)
  KEY(0, item, T) = T();
  KEY(1, validUntil, int64_t) = 0;  // UTC milliseconds

  TemporaryContainer() = default;
  explicit TemporaryContainer(T itemValue, int64_t validUntilUtc = 0)
      : item(std::move(itemValue)), validUntil(validUntilUtc) {}
};
REGISTER_TEMPLATE(TemporaryContainer)

}  // namespace game
