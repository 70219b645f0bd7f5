/*
 * Counts the amounts of a reward up in their text fields. Visualize turns counters on but never
 * off, so Clear has to come first when the same object shows another reward; it returns the object
 * so that both calls can be chained.
 */
#include "menu/economy/result/RewardVisualizerUI.h"

#include "match/rules/MatchResult.h"
#include "ui/numbers/UINumericalTextTweener.h"

namespace game {

REGISTER(RewardVisualizerUI);

void RewardVisualizerUI::Visualize(const PlayerReward& reward) {
  // Tells whether to start the count. A counter that content left out is skipped, and a zero shows
  // only where its flag asks for it.
  auto show = [](const Ref<UINumericalTextTweener>& counter, int amount, bool always) {
    if (!counter || (amount == 0 && !always)) return false;
    counter->GetObject()->SetActive(true);
    return true;
  };
  if (show(coinsText, reward.coins, alwaysActivateCoinsObject)) coinsText->Tween(float(reward.coins));
  if (show(gemsText, reward.gems, alwaysActivateGemsObject)) gemsText->Tween(float(reward.gems));
  if (show(keysText, reward.keys, alwaysActivateKeysObject)) CountKeys(float(reward.keys), float(reward.bonusKeys));
  if (show(trophiesText, reward.trophies, alwaysActivateTrophiesObject)) trophiesText->Tween(0, float(reward.trophies));
}

void RewardVisualizerUI::CountKeys(float keys, float bonusKeys) {
  // Without a text for the bonus, one count covers it: 10 keys and 5 bonus keys run from 10 to 15.
  if (!keysBoostedText) return keysText->Tween(keys, keys + bonusKeys);
  keysBoostedText->GetObject()->SetActive(false);
  auto countBonus = [=, this] {
    if (bonusKeys <= 0) return;
    keysBoostedText->GetObject()->SetActive(true);
    keysBoostedText->Tween(0, bonusKeys);
    keysText->Tween(keys, keys + bonusKeys);
  };
  // The bonus starts when the plain keys have been counted, so the player sees the two amounts one
  // after the other.
  keysText->Tween(keys, Callback<>(this, countBonus));
}

RewardVisualizerUI& RewardVisualizerUI::Clear() {
  for (const Ref<UINumericalTextTweener>& counter : {coinsText, gemsText, keysText, trophiesText}) {
    if (!counter) continue;
    counter->GetObject()->SetActive(false);
    // Set back to 0 as well as hidden, so no number of the last reward remains.
    counter->SetValue(0, true);
  }
  return *this;
}

}  // namespace game
