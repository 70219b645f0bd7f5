#pragma once

#include "engine/canvas/UiRect.h"
#include "engine/motion/TweenAnimation.h"
#include "match/presentation/hud/score/ScoreVisualizerUIBase.h"
#include "ui/localization/LocalizedText.h"

namespace game {

class PlayerData;

// The score of one side: a team's, or a player's where everybody is for himself.
class SideScoreVisualizerUI : public ScoreVisualizerUIBase {
  DESCRIBED(SideScoreVisualizerUI, ScoreVisualizerUIBase)

 public:
  FIELD(scoreText, Ref<LocalizedTextMesh>);
  FIELD(scorePunchAnimation, Ref<TweenAnimation>);
  FIELD(enableOnCountdown, List<Ref<UiRect>>) = List<Ref<UiRect>>::Empty();  // while this side is about to win
  FIELD(onCountdownAnimations, List<Ref<TweenAnimation>>) = List<Ref<TweenAnimation>>::Empty();
  FIELD(targetID, int) = 0;  // the team's, or the network id of the player's record
  float Score = 0;           // as shown

  void Initialize() override;

 protected:
  virtual void OnScoreChanged(float total, float delta, bool isLocalPlayer) = 0;
  bool IsOwn(const PlayerData& player) const;
  void Refresh();  // to the score as it is
  void ShowScore(const Text& text, float total);

 private:
  float Total() const;
  void OnPlayerScoreChange(PlayerData* player, float score, float oldScore);
  void OnTargetScoreCoundownChange(double timestamp);
};

}  // namespace game
