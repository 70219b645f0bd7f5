#pragma once

#include "match/rules/ModeManagerBase.h"

namespace game {

class ChickenArenaBase;
class ChickenObject;

// Points follow the chickens: one that is brought into a pen pays its owner, one that leaves takes that back.
class ChickenModeManager : public ModeManagerBase {
  DESCRIBED(ChickenModeManager, ModeManagerBase)

 public:
  FIELD(scorePointsPerChicken, float) = 1;

  game::GameplayMode GameplayMode() const override { return game::GameplayMode::Chicken; }
  Ref<NetworkCharacter> SpawnCharacter(PlayerData* record) override;
  void SetStatus(game::MatchStatus status) override;
  // Host.
  virtual void OnChickenEnteredBase(Ref<PlayerData> player, Ref<ChickenObject> chicken, Ref<ChickenArenaBase> base);
  virtual void OnChickenLeftBase(Ref<PlayerData> player, Ref<ChickenObject> chicken, Ref<ChickenArenaBase> base);

  void OnCreate() override;
  void OnDestroying() override;

 private:
  static void RunSpawners(bool run);
  static void VerifyTeamScore(Team* team);
  void Pay(const ChickenArenaBase& base, const Ref<PlayerData>& carrier, float points);
};

}  // namespace game
