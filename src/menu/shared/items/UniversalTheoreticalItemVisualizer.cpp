/*
 * Stores the item before it raises the event, so that listeners who ask for ItemId() get the new
 * one.
 */
#include "menu/shared/items/UniversalTheoreticalItemVisualizer.h"

namespace game {

REGISTER(UniversalTheoreticalItemVisualizer);

void UniversalTheoreticalItemVisualizer::SetTarget(const Shared<TheoreticalItem>& item) {
  m_Target = item;
  SetPicture(ItemId());
  SetCount(item ? float(item->amount) : 0);
  OnVisualizationUpdated.RaiseGuarded();
}

}  // namespace game
