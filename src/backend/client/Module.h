#pragma once

#include "engine/base/Tracked.h"
#include "foundation/core/Engine.h"

namespace game::tessel {

// A part of a larger object, which makes it and outlives it.
template <class TManager>
class Module : public Tracked {
 public:
  explicit Module(TManager& manager) : Manager(manager) {}
  Module(const Module&) = delete;

  TManager& Manager;
};

}  // namespace game::tessel
