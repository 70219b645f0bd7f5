#pragma once

#include "engine/base/Color.h"
#include "match/presentation/hud/score/ScoreVisualizerUIBase.h"

namespace engine {
class Image;
}

namespace game {

class LocalizedTextMesh;

// The score that ends the match, in the colour of whoever has it while the last seconds run.
class ScoreVisualizerTargetScoreUI : public ScoreVisualizerUIBase {
  DESCRIBED(ScoreVisualizerTargetScoreUI, ScoreVisualizerUIBase)

 public:
  FIELD(targetScoreText, Ref<LocalizedTextMesh>);
  FIELD(targetScoreBackground, Ref<Image>);
  FIELD(blueWinningColor, Color) = Color::White();
  FIELD(redWinningColor, Color) = Color::White();

  void Initialize() override;

 private:
  void OnMaxScoreChanged();
  void OnTargetScoreCoundownChange(double timestamp);

  Color defaultColor;
};

}  // namespace game
