#pragma once

#include "engine/world/Component.h"
#include "foundation/core/Engine.h"
#include "online/records/MatchTypes.h"

namespace game {

// A score display, made for one style and one kind of match. Where it doesn't belong it ends itself.
class ScoreVisualizerUIBase : public Component {
  DESCRIBED(ScoreVisualizerUIBase, Component)

 public:
  FIELD(style, HUDScoreStyle) = HUDScoreStyle::None;
  FIELD(gameplayType, GameplayType) = GameplayType::Team;

  virtual void Initialize();

 protected:
  virtual void OnMatchStatusChange(MatchStatus status, MatchStatus old);
  float MaxScore() const;
  float ShareOfGoal(float score) const { return MaxScore() > 0 ? score / MaxScore() : 0; }
};

}  // namespace game
