/*
 * Runs the fight in which the player learns his superpower: it gives him the power, sets enemies
 * around him, explains the super button in slow motion, then waits for victory and for the dropped
 * points. Coroutine is the script, and the other methods are its steps. m_IsSuperOffered ties them
 * together, since the handler that GiveSuperpower registers reads it for each new power and so
 * keeps the button hidden until the lesson reaches it.
 */
#include "onboarding/tutorial/tasks/TutorialTaskUseSuperAndKOEnemies.h"

#include "match/hero/Hero.h"
#include "match/hero/power/Superpower.h"
#include "match/hero/power/SuperpowerMaker.h"
#include "match/net/NetworkSpawnPoint.h"
#include "match/players/NetworkCharacter.h"
#include "match/players/Players.h"
#include "match/presentation/hud/controls/DigitalButton.h"
#include "match/rules/modes/brawl/BrawlPointObject.h"
#include "match/rules/modes/practice/PracticeModeManager.h"
#include "onboarding/tutorial/TutorialPlayerPath.h"
#include "onboarding/tutorial/monolog/TutorialEnemyMonolog.h"
#include "onboarding/tutorial/tasks/TutorialTaskMonologText.h"
#include "ui/core/UIAutonomeElement.h"

namespace game {

REGISTER(TutorialTaskUseSuperAndKOEnemies);

Routine TutorialTaskUseSuperAndKOEnemies::Coroutine() {
  ShowControls(false, {});
  co_await AwaitLocalHero();
  GiveSuperpower();
  cinematicLines->Show();
  co_await Seconds(0.5);
  // He may be gone after the pause, and SpawnEnemies reads his pelvis without a check.
  co_await AwaitLocalHero();
  co_await BringEnemies();
  co_await Taunt(playerMonolog);
  co_await TeachSuperpower();

  ShowControls(true, {hitButton, jumpButton, diveButton, superButton});
  co_await AwaitVictory();
  co_await CollectPoints();
  co_await Seconds(1.5);

  afterKOMonolog->Begin();
  // Cleared before the controls are hidden, so that a power that starts during the closing lines
  // doesn't bring its button back.
  m_IsSuperOffered = false;
  ShowControls(false, {});
  co_await RealSeconds(0.5);
  while (afterKOMonolog->IsStarted()) co_await NextFrame();
  Finish();
}

void TutorialTaskUseSuperAndKOEnemies::OnFinish() {
  TutorialCombatTask::OnFinish();
  Destroy(GetObject());
}

// His next heroes have it, too. Each new power shows its button, whether that is due or not.
void TutorialTaskUseSuperAndKOEnemies::GiveSuperpower() {
  // The cast to a reference throws if another mode is running, so this task works only in practice
  // mode.
  dynamic_cast<PracticeModeManager&>(*ModeManagerBase::Inst()).spawnPlayerSuperpower = true;
  // Registered before TrySpawn, so that the first power passes through it too. The flag is read at
  // each call, not captured now.
  Superpower::OnInitialized->Add(this, [this](Superpower*) { superButton->GetObject()->SetActive(m_IsSuperOffered); });
  // The exchange sets the flag and returns its old value: a hero who was already due to have the
  // power gets no second one here.
  if (!std::exchange(LocalHero()->SpawnSuperpower, true)) SuperpowerMaker::TrySpawn(LocalHero());
}

void TutorialTaskUseSuperAndKOEnemies::SpawnEnemies() {
  constexpr float kRadius = 4.5f;
  const Vector3 player = ShownPelvis(LocalHero())->Position();
  for (int i = 0; i < spawnArroundPlayer.Count(); ++i) {
    Transform& marker = *spawnArroundPlayer[i]->GetTransform();
    // The divisor is the count, so the end of the range is never reached. With four markers and
    // the range 0 to 1 they stand at 0, 0.25, 0.5 and 0.75 turns, and the last doesn't land on the
    // first.
    const float turn = spawnArroundPlayerRadiusRange.Lerp(float(i) / float(spawnArroundPlayer.Count()));
    const float angle = turn * 2 * std::numbers::pi_v<float>;
    const Vector3 centre(player.x, marker.Position().y, player.z);
    // A place outside the boundaries is pulled to their nearest point, so near a wall a marker can
    // stand closer than kRadius.
    const Vector3 place =
        spawnArroundPlayerBoundaries.ClosestPoint(centre + Vector3(std::cos(angle), 0, std::sin(angle)) * kRadius);
    marker.SetPosition(place);
    // The player's point is taken at the marker's height, which keeps the enemy's look level.
    marker.SetRotation(Look(Vector3(player.x, place.y, player.z) - place));
  }
  TutorialCombatTask::SpawnEnemies();
}

// A missing hero is awaited first: in slow motion he would take a minute.
Routine TutorialTaskUseSuperAndKOEnemies::TeachSuperpower() {
  co_await AwaitLocalHero();
  co_await FadeTimeTo(kSlowMotion);
  beforeAttackMonolog->Begin();
  // Looked up again, because he can be lost while time fades.
  if (Hero* hero = LocalHero()) hero->Character()->SetEnergy(100);
  co_await RealSeconds(1.5);
  cinematicLines->Hide();
  // Set before the lesson, so that a hero who comes back during it gets his button as well.
  m_IsSuperOffered = true;
  co_await Teach(beforeAttackMonolog, {superButton});
  co_await FadeTimeTo(1);
}

// There are some only if somebody has fallen with points. The line leads to the nearest.
Routine TutorialTaskUseSuperAndKOEnemies::CollectPoints() {
  TutorialPlayerPath& path = *TutorialPlayerPath::Inst();
  auto placeOf = [](BrawlPointObject& point) { return std::optional(point.WorldPosition()); };
  while (!BrawlPointObject::ActivePoints->IsEmpty()) {
    collectHint->Begin();
    // Without a hero the line keeps its last target until the next look, half a second later.
    if (Hero* hero = LocalHero())
      path.target = Nearest(*BrawlPointObject::ActivePoints, hero->BreastPosition(), placeOf)->GetTransform();
    co_await Seconds(0.5);
  }
  collectHint->Finish();
  path.target = nullptr;
}

}  // namespace game
