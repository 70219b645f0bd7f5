#pragma once

#include "menu/shared/items/BasicUniversalVisualizer.h"
#include "models/TheoreticalItem.h"

namespace game {

// Follows how many of an item the player owns.
class AutonomeInventoryItemVisualizer : public BasicUniversalVisualizer {
  DESCRIBED(AutonomeInventoryItemVisualizer, BasicUniversalVisualizer)

 public:
  Text ItemId() const override { return target ? target->id : Text(); }
  void SetTarget(const Shared<TheoreticalItem>& item);
  void Subscribe();
  void Unsubscribe();
  void Refresh();

  void OnFirstFrame() override;

 private:
  Event<>* Changes() const;  // of the part of the inventory that holds it, if there is one

  FIELD(target, Shared<TheoreticalItem>);  // its id and its class
};

}  // namespace game
