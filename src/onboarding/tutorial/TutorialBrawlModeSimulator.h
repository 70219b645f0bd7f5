#pragma once

#include "engine/world/Component.h"
#include "foundation/core/Engine.h"
#include "match/players/DamageInfo.h"

namespace game {

class BrawlModeManager;
class BrawlPointObject;
class PlayerData;
class ScoreVisualizerUI_V2;

// Counts a brawl's points in the tutorial, whose mode has none.
class TutorialBrawlModeSimulator : public Component {
  DESCRIBED(TutorialBrawlModeSimulator, Component)

 public:
  FIELD(blueTeamScoreUI, Ref<ScoreVisualizerUI_V2>);
  FIELD(pointsToCollect, int) = 10;
  FIELD(pointObject, Ref<BrawlPointObject>);
  FIELD(brawlManager, Ref<BrawlModeManager>);  // a template: one in the scene would run the match

  void OnCreate() override;
  void OnFirstFrame() override { Start(SetTarget()); }

 private:
  Routine SetTarget();
  void OnPlayerKnockedOut(const Hit& hit);
  void OnPlayerKilled(const Hit& hit);
  void OnPlayerScoreChange(PlayerData* player, float score, float oldScore);
  static void UpdatePlayerUI(PlayerData* player);
  void SpawnPoints(PlayerData* player);
};

}  // namespace game
