#include "menu/shared/CurrencyVisualizer.h"

#include "online/TesselManager.h"
#include "online/TesselUserInventory.h"

namespace game {

REGISTER(CurrencyVisualizer);

TesselUserInventory& CurrencyVisualizer::Inventory() { return *TesselManager::Inst()->Inventory; }

void CurrencyVisualizer::OnFirstFrame() {
  if (currency != Currency::CO && currency != Currency::GE && currency != Currency::KE) return;
  DataContainer<int>& balance = *Inventory().GetCurrency(currency);
  balance.AddListener({this, &CurrencyVisualizer::OnUpdated}, false);
  if (Inventory().IsFetched()) OnUpdated(balance.Value);  // none, too: the first gain counts up from there
}

// Each screen has its own: only the one in sight counts and sounds.
void CurrencyVisualizer::OnUpdated(int amount) {
  bool isNew = std::exchange(m_Amount, amount) != amount;
  if (!IsInitialized() || !IsActiveAndEnabled()) return SetValue(float(amount), true);
  if (isNew) onUpdated.Invoke();
  Tween(float(amount));
}

}  // namespace game
