#pragma once

#include "engine/canvas/UiRect.h"
#include "engine/motion/TweenAnimation.h"
#include "match/presentation/hud/score/ScoreVisualizerUIBase.h"
#include "ui/localization/LocalizedText.h"

namespace engine {
class Image;
}

namespace game {

class PlayerData;
class UINotification;
class UINumericalTextTweener;

// The score of one side: a team's, or a player's where everybody is for himself.
class SideScoreVisualizerUI : public ScoreVisualizerUIBase {
  DESCRIBED(SideScoreVisualizerUI, ScoreVisualizerUIBase)

 public:
  FIELD(scoreText, Ref<LocalizedTextMesh>);
  FIELD(scorePunchAnimation, Ref<TweenAnimation>);
  FIELD(enableOnCountdown, List<Ref<UiRect>>) = List<Ref<UiRect>>::Empty();  // while this side is about to win
  FIELD(onCountdownAnimations, List<Ref<TweenAnimation>>) = List<Ref<TweenAnimation>>::Empty();
  FIELD(targetID, int) = 0;         // the team's, or the network id of the player's record
  FIELD(crownIco, Ref<Image>);      // while this side wears one
  FIELD(pop, Ref<UINotification>);  // what the local player has just gained
  FIELD(popTxt, Ref<UINumericalTextTweener>);
  FIELD(whenToUseScorePop, List<GameplayMode>) = List<GameplayMode>::Empty();
  float Score = 0;  // as shown

  void Initialize() override;

 protected:
  virtual void OnScoreChanged(float total) = 0;
  bool IsOwn(const PlayerData& player) const;
  void Refresh();  // to the score as it is
  void ShowScore(const Text& text, float total);

 private:
  float Total() const;
  void ShowGain(float delta);
  void ShowCrown();
  void OnPlayerScoreChange(PlayerData* player, float score, float oldScore);
  void OnTargetScoreCoundownChange(double timestamp);
};

}  // namespace game
