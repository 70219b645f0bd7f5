#pragma once

#include "models/Currency.h"
#include "ui/numbers/UINumericalTextTweener.h"
#include "ui/sound/SoundClipAction.h"

namespace game {

class TesselUserInventory;

// Counts along with the player's coins, gems or keys.
class CurrencyVisualizer : public UINumericalTextTweener {
  DESCRIBED(CurrencyVisualizer, UINumericalTextTweener)

 public:
  FIELD(currency, Currency) = Currency::CO;
  FIELD(onUpdated, SoundClipAction);

  static TesselUserInventory& Inventory();
  void OnUpdated(int amount);

  void OnFirstFrame() override;
  void OnEnabled() override { UpdateText(Value()); }  // the language may have changed

 private:
  int m_Amount = 0;
};

}  // namespace game
