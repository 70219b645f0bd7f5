#pragma once

#include "engine/base/Event.h"
#include "engine/base/Shared.h"
#include "engine/base/Text.h"
#include "foundation/core/Engine.h"

namespace game {

struct StorefrontItem;

// Anything that shows one item, and can tell which.
class IItemVisualizer {
 public:
  virtual Text ItemId() const = 0;  // absent while it shows none
  Event<> OnVisualizationUpdated;   // after each redraw

 protected:
  ~IItemVisualizer() = default;
};

// A cell of the shop, for what decorates it.
class IStorefrontItemVisualizer {
 public:
  virtual Shared<StorefrontItem> OfferedItem() const = 0;

 protected:
  ~IStorefrontItemVisualizer() = default;
};

}  // namespace game
