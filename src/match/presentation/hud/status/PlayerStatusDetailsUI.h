#pragma once

#include "engine/motion/Tween.h"
#include "engine/world/Component.h"
#include "foundation/core/Engine.h"
#include "ui/localization/LocalizedKey.h"

namespace engine {
class Sprite;
}  // namespace engine

namespace game {

class PlayerData;
class PlayerStatusUI;

// What the mode has to say above a hero's bars: its stars in a brawl, its place in a race, that it keeps the goal.
class PlayerStatusDetailsUI : public Component {
  DESCRIBED(PlayerStatusDetailsUI, Component)

 public:
  void OnPlayerScoreChange(PlayerData* player, float score, float oldScore);
  void ShowRacePlace(int place);  // from 1; 0: none

  void OnCreate() override;
  void OnFirstFrame() override { Start(SetUp()); }

 private:
  Routine SetUp();
  void ShowStars(float score);
  void OnProgressUpdated();
  void OnGoalkeeperChanged(int teamId, Ref<PlayerData> previous, Ref<PlayerData> keeper);

  FIELD(goalkeeperIcon, Ref<Sprite>);
  FIELD(goalkeeperKey, LocalizedKey) = LocalizedKey("Goalkeeper");

  Ref<PlayerStatusUI> statusUI;
  Ref<PlayerData> playerData;
  bool showGKLabel = false;  // until the player has read it often enough
  Tween yoyoTextTween;       // the local hero's
};

}  // namespace game
