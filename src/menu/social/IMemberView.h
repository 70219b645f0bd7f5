#pragma once

#include "engine/base/Text.h"
#include "foundation/core/Engine.h"

namespace game {

// A podium or a seat. The widgets on or below it ask whom it shows.
class IMemberView {
 public:
  virtual Text MemberId() const = 0;  // absent while it is empty

 protected:
  ~IMemberView() = default;
};

}  // namespace game
