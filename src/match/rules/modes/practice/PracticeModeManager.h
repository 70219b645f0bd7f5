#pragma once

#include "match/rules/ModeManagerBase.h"
#include "models/OwnedItems.h"

namespace game {

// One player tries a hero, its clothes or an ability, whether he owns them or not. Nobody wins.
class PracticeModeManager : public ModeManagerBase {
  DESCRIBED(PracticeModeManager, ModeManagerBase)

 public:
  FIELD(spawnPlayerSuperpower, bool) = true;
  FIELD(spawnAISuperpower, bool) = false;

  Shared<InventoryHero> overrideHero;  // absent: the player's own choice, as for the clothes
  List<Text> overrideSkins;
  List<Text> extraRagdollActions = Fresh;

  game::GameplayMode GameplayMode() const override { return game::GameplayMode::Practice; }
  void SortPlayers() override {}  // the room has done it
  Ref<NetworkCharacter> SpawnCharacter(PlayerData* record) override;
  void FinishMatch() override;

 private:
  void Equip(PlayerData& player) const;
};

}  // namespace game
