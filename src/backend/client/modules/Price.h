#pragma once

#include <memory>

namespace game::tessel {

// What pays for a request. It is out of the player's sight while this lives, and is back as soon as nobody holds it.
struct Price {
  virtual ~Price() = default;
  virtual void Take() {}  // what it pays for is done
};

// Whoever sells something hands this to the request that asks for it, be it later.
using HeldPrice = std::shared_ptr<Price>;

}  // namespace game::tessel
