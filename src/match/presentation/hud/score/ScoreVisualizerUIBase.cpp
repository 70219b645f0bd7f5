/*
 * Decides whether a score display belongs in this match and when it is seen, and gives subclasses
 * the goal they measure against. Everything hangs on the match status event, so subclasses that
 * override Initialize call this one first.
 */
#include "match/presentation/hud/score/ScoreVisualizerUIBase.h"

#include "engine/world/Object.h"
#include "match/players/ModeEventsBase.h"
#include "match/rules/ModeManagerBase.h"
#include "online/records/GameModeSettings.h"

namespace game {

REGISTER(ScoreVisualizerUIBase);

void ScoreVisualizerUIBase::Initialize() {
  ModeEventsBase::OnMatchStatusChange->Add(this, &ScoreVisualizerUIBase::OnMatchStatusChange);
}

void ScoreVisualizerUIBase::OnMatchStatusChange(MatchStatus status, MatchStatus) {
  if (status == MatchStatus::None || !ModeManagerBase::HasInstance()) return;
  const GameModeSettings& settings = *ModeManagerBase::Inst()->Settings();
  if (settings.mode == GameplayMode::Practice) return;
  // A mismatch of style or match type removes the whole object. A match that finishes leaves it as
  // it was.
  if (settings.hudScoreStyle != style || settings.gameplayType != gameplayType)
    Destroy(GetObject());
  else if (status != MatchStatus::Finished)
    GetObject()->SetActive(status == MatchStatus::Active);
}

float ScoreVisualizerUIBase::MaxScore() const {
  // Not checked for null: callers make sure that a manager exists.
  Ref<ModeManagerBase> manager = ModeManagerBase::Inst();
  return gameplayType == GameplayType::Team ? manager->MaxTeamScore() : manager->MaxPlayerScore();
}

}  // namespace game
