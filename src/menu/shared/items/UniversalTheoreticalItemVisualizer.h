#pragma once

#include "foundation/core/TemplatePool.h"
#include "menu/shared/items/BasicUniversalVisualizer.h"
#include "models/TheoreticalItem.h"

namespace game {

// So many of an item that the player need not own: a reward, a prize, what a pack holds.
class UniversalTheoreticalItemVisualizer : public BasicUniversalVisualizer {
  DESCRIBED(UniversalTheoreticalItemVisualizer, BasicUniversalVisualizer)

 public:
  const Shared<TheoreticalItem>& Target() const { return m_Target; }
  virtual void SetTarget(const Shared<TheoreticalItem>& item);  // absent: nothing
  Text ItemId() const override { return m_Target ? m_Target->id : Text(); }

 private:
  Shared<TheoreticalItem> m_Target;
};

//   pool.ReturnAll();  for (auto& item : rewards) pool.Pop()->SetTarget(item);
class UniversalTheoreticalItemVisualizerPool : public TemplatePoolExtended<UniversalTheoreticalItemVisualizer> {
 public:
  using TemplatePoolExtended::TemplatePoolExtended;
};

}  // namespace game
