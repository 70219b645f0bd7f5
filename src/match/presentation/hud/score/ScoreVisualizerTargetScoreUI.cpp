/*
 * Shows the score that ends the match and tints its background while a countdown runs and a team
 * is ahead. Initialize first lets the base subscribe, then adds two events of its own: one
 * rewrites the number, the other picks the colour. The plain colour is kept from the background
 * itself, so it can be given back once the countdown is called off.
 */
#include "match/presentation/hud/score/ScoreVisualizerTargetScoreUI.h"

#include "engine/canvas/Image.h"
#include "foundation/core/Tools.h"
#include "match/players/ModeEventsBase.h"
#include "match/players/Teams.h"
#include "match/presentation/visuals/LocalTeamColorManager.h"
#include "match/rules/MatchResult.h"
#include "match/rules/ModeManagerBase.h"
#include "ui/localization/LocalizationOrder.h"
#include "ui/localization/LocalizedText.h"

namespace game {

REGISTER(ScoreVisualizerTargetScoreUI);

void ScoreVisualizerTargetScoreUI::Initialize() {
  ScoreVisualizerUIBase::Initialize();
  ModeEventsBase::OnMaxScoreChanged->Add(this, &ScoreVisualizerTargetScoreUI::OnMaxScoreChanged);
  ModeEventsBase::OnTargetScoreCoundownChange->Add(this, &ScoreVisualizerTargetScoreUI::OnTargetScoreCoundownChange);
  defaultColor = targetScoreBackground->color;
  // Called by hand once, so that the text is right without waiting for the next change.
  OnMaxScoreChanged();
}

void ScoreVisualizerTargetScoreUI::OnMaxScoreChanged() {
  // MaxScore goes straight through the manager, so there has to be one.
  if (!ModeManagerBase::HasInstance()) return;
  targetScoreText->SetTextValue(LocalizationOrder::FixOrder(Tools::Round(MaxScore())));
}

void ScoreVisualizerTargetScoreUI::OnTargetScoreCoundownChange(double timestamp) {
  Ref<ModeManagerBase> manager = ModeManagerBase::Inst();
  // A timestamp of kNoDeadline or more means no countdown: the winner becomes 0, which leads to
  // the default colour.
  int winner = manager && timestamp < ModeManagerBase::kNoDeadline ? GameplayUtility::GetWinnerID(*manager) : 0;
  bool isTeam = winner == Team::BLUE || winner == Team::RED;
  // The colour follows what LocalTeamColorManager says of the team, not the team's id.
  targetScoreBackground->color = !isTeam                                          ? defaultColor
                                 : LocalTeamColorManager::IsBlue(uint8_t(winner)) ? blueWinningColor
                                                                                  : redWinningColor;
}

}  // namespace game
