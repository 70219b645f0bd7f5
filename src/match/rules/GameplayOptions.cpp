/*
 * Carries a hero's energy over from its destruction to the same player's next spawn. The Hero
 * events store and take back entries in CachedHeroEnergyValues, and a change of gameplay mode
 * empties it.
 */
#include "match/rules/GameplayOptions.h"

#include "match/hero/Hero.h"
#include "match/players/ModeEventsBase.h"
#include "match/players/NetworkCharacter.h"
#include "match/players/PlayerData.h"
#include "match/rules/ModeManagerBase.h"
#include "net/NetworkManager.h"
#include "online/records/GameModeSettings.h"

namespace game {

REGISTER(GameplayOptions);

void GameplayOptions::OnCreate() {
  Hero::OnSpawned->Add(this, &GameplayOptions::OnHeroSpawned);
  Hero::OnDestroyed->Add(this, &GameplayOptions::OnHeroDestroyed);
  ModeEventsBase::OnGameplayModeChanged->Add(this, &GameplayOptions::OnMatchCreated);
}

void GameplayOptions::OnHeroDestroyed(Hero* hero) {
  // Only the server keeps energy, and neither quitting nor an inactive hero counts as a loss.
  if (net::NetworkManager::ApplicationIsQuitting() || !hero->IsActive() || !net::NetworkServer::IsActive()) return;
  Ref<ModeManagerBase> match = ModeManagerBase::Inst();
  Ref<PlayerData> record = hero->Character()->Data();
  if (match && match->Settings()->persistantCharacterEnergy && record && !record->PlayerID().IsEmpty())
    CachedHeroEnergyValues.Set(record->PlayerID(), hero->Character()->Energy());
}

void GameplayOptions::OnHeroSpawned(Hero* hero) {
  Ref<PlayerData> record = hero->Character()->Data();
  const float* energy = record ? CachedHeroEnergyValues.Find(record->PlayerID()) : nullptr;
  if (!energy) return;
  // The larger value wins, so a cached 0.4 replaces a fresh 0, while a fresh 1 stays.
  hero->Character()->SetEnergy(std::max(*energy, hero->Character()->Energy()));
  // Each entry serves one spawn; left in place, it would raise later heroes too.
  CachedHeroEnergyValues.Remove(record->PlayerID());
}

}  // namespace game
