/*
 * Shows a goal's blue or red parts as this device sees the teams, and celebrates a shown goal if
 * it is the one nearest the ball. Goals register on their first frame, so FindNearest knows only
 * those that have had it.
 */
#include "match/presentation/football/LocalTeamGoalpost.h"

#include "engine/graphics/Particles.h"
#include "engine/motion/TweenAnimation.h"
#include "match/players/ModeEventsBase.h"
#include "match/players/Players.h"
#include "match/presentation/camera/SuperCoolEffect.h"
#include "match/rules/modes/football/FootballModeManager.h"

namespace game {

REGISTER(LocalTeamGoalpost);

Ref<LocalTeamGoalpost> LocalTeamGoalpost::FindNearest(Vector3 position) {
  return Nearest(*Spawned, position, [](LocalTeamGoalpost& goal) { return goal.GetTransform()->Position(); });
}

void LocalTeamGoalpost::OnFirstFrame() {
  crossbarHitShake = GetInChildren<TweenAnimation>();
  Spawned->Add(this);
  SuperCoolEffect::OnGoalShown->Add(this, &LocalTeamGoalpost::OnGoalShown);
  ModeEventsBase::OnGameplayModeChanged->Add(this, [this](GameplayMode) { Refresh(); });
  // The mode may have been set before this goal subscribed, so it doesn't wait for the next
  // change.
  Refresh();
}

void LocalTeamGoalpost::Refresh(bool reversed) {
  if (!FootballModeManager::Instance()) return;
  // With trueBlue set the blue parts show, or the red ones when reversed; the two sets are never
  // on together.
  for (const Ref<Object>& part : blue) part->SetActive(trueBlue != reversed);
  for (const Ref<Object>& part : red) part->SetActive(trueBlue == reversed);
}

void LocalTeamGoalpost::OnGoalShown(Vector3 ball, List<Ref<Transform>>* shown) {
  if (FindNearest(ball) != this) return;
  shown->Add(GetTransform());
  if (celebration) celebration->Play();
}

}  // namespace game
