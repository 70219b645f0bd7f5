/*
 * Leads the player through a first fight and then through throwing one beaten enemy off the arena.
 * Coroutine runs the whole lesson: Fight, a lesson on lifting, the choice of one body, Carry, and
 * the closing words. Carry checks the body's situation every frame and lets Show switch signs,
 * hints and the path line to match. It ends when the body's hero is gone, which is what earns the
 * reward.
 */
#include "onboarding/tutorial/tasks/TutorialTaskKnockOutAndKillEnemies.h"

#include "engine/base/Format.h"
#include "engine/graphics/SpriteRenderer.h"
#include "engine/physics/Physics.h"
#include "engine/world/Clock.h"
#include "match/bots/AI_Controller.h"
#include "match/hero/BodyParts.h"
#include "match/hero/Constants.h"
#include "match/hero/Hero.h"
#include "match/hero/StatusHandler.h"
#include "match/hero/rig/HeroTransformSyncher.h"
#include "match/players/PlayerData.h"
#include "match/players/Players.h"
#include "match/presentation/hud/controls/DigitalButton.h"
#include "onboarding/tutorial/TutorialPlayerPath.h"
#include "onboarding/tutorial/monolog/TutorialEnemyMonolog.h"
#include "onboarding/tutorial/tasks/TutorialTaskMonologText.h"
#include "ui/core/UIAutonomeElement.h"
#include "ui/localization/LocalizationOrder.h"

namespace game {

REGISTER(TutorialTaskKnockOutAndKillEnemies);

namespace {

// The line must not lure the player after one who falls.
bool IsFalling(Hero& body) {
  // Both conditions must hold: no walkable ground within 10 below the breast, and a speed above 1.
  // A body tossed across the arena at speed 5 still has ground below and doesn't count.
  const bool isOverGround =
      Physics::Ray(body.LiveBreastPosition(), -Vector3::Up(), 10, Constants::Layers->WALKABLE_SHIFTED);
  return !isOverGround && Length(body.Body->Breast.rigid->Velocity()) > 1;  // not one who hangs on the edge
}

}  // namespace

void TutorialTaskKnockOutAndKillEnemies::OnCreate() {
  TutorialCombatTask::OnCreate();
  // This line needs the reward filled in, so it moves to TextValues, which are said after the
  // texts. Left here as well, it would be said twice, once without the reward.
  afterKOMonolog->texts.RemoveIf([this](const LocalizedKey& key) { return key == gitRidOfBodyAndGetX; });
  Text reward = "<color=#038CB5><size=75>" + LocalizationOrder::FixOrder("2x") + "<sprite name=star></size></color>";
  afterKOMonolog->TextValues.Add(Format(gitRidOfBodyAndGetX.Value(), reward));
}

Routine TutorialTaskKnockOutAndKillEnemies::Coroutine() {
  co_await Fight();
  afterKOMonolog->Begin();
  ShowControls(false, {});
  // Presses left over from the fight don't skip the text during this time, as the buttons are
  // watched only from Teach on.
  co_await RealSeconds(1.5);
  co_await Teach(afterKOMonolog, {liftButton});
  ShowControls(true, {jumpButton, liftButton});

  // Without a body there is nothing to carry, so the reward and the closing words are left out and
  // the task just finishes.
  if (Ref<Hero> body = KeepOneBody()) {
    co_await Carry(body);
    co_await Seconds(0.5);
    LocalRecord()->SetScore(LocalRecord()->Score() + 2);
    co_await Seconds(0.5);
    finalMonolog->Begin();
    while (finalMonolog->IsStarted()) co_await NextFrame();
  }
  Finish();
}

Routine TutorialTaskKnockOutAndKillEnemies::Fight() {
  ShowControls(false, {});
  co_await AwaitLocalHero();
  co_await BringEnemies();
  cinematicLines->Show();
  co_await Taunt(nullptr);

  // The minimum keeps a clock that is already slower from being sped up.
  Clock::SetScale(std::min(Clock::Scale(), kSlowMotion));
  beforeAttackMonolog->Begin();
  // In game time, 1.5 s at a scale of 0.03 would last 50 real seconds.
  co_await RealSeconds(1.5);
  cinematicLines->Hide();
  co_await Teach(beforeAttackMonolog, {hitButton, diveButton});
  co_await FadeTimeTo(1);

  ShowControls(true, {hitButton, jumpButton, diveButton});
  co_await AwaitVictory();
  co_await Seconds(1.2);
}

// ---- Getting rid of one

// The nearest of those who have some way to go.
Ref<AI_Controller> TutorialTaskKnockOutAndKillEnemies::ChooseBody() const {
  // The first bot is the fallback if no body passes the checks below, so the lesson can go on as
  // long as a bot is left.
  Ref<AI_Controller> chosen = spawnedAIs.IsEmpty() ? nullptr : spawnedAIs.First();
  const Vector3 cover = dropToKillCover->Position(),
                player = LocalHero() ? ShownPelvis(LocalHero())->Position() : cover;
  float least = INFINITY;
  for (const Ref<AI_Controller>& bot : spawnedAIs) {
    if (!bot->hero || bot->hero->Status->HealthState() != HealthState::Unconscious) continue;
    const Vector3 place = ShownPelvis(bot->hero.Get())->Position();
    // A body within 3 of the drop spot would leave nothing to carry. One 2 from the spot and 5
    // from the player loses to one 6 from the spot and 9 from the player.
    if (Distance(place, cover) <= 3 || Distance(place, player) >= least) continue;
    least = Distance(place, player);
    chosen = bot;
  }
  return chosen;
}

Ref<Hero> TutorialTaskKnockOutAndKillEnemies::KeepOneBody() {
  Ref<AI_Controller> chosen = ChooseBody();
  // The loop walks a copy, because a destroyed hero makes OnHeroDestroyed remove its bot from
  // spawnedAIs.
  for (const Ref<AI_Controller>& bot : List(spawnedAIs))
    if (bot != chosen) bot->player->NetworkDestroy();
  return chosen ? chosen->hero : nullptr;
}

Routine TutorialTaskKnockOutAndKillEnemies::Carry(Ref<Hero> body) {
  TutorialPlayerPath& path = *TutorialPlayerPath::Inst();
  // The path object is shared with others, so its radius is remembered here and put back at the
  // end.
  const float usualRadius = path.targetRadius;
  if (destroyOnKill) Destroy(destroyOnKill->GetObject());
  dropToKillCover->GetObject()->SetActive(false);
  for (; body; co_await NextFrame()) {
    if (body->Status->LiftedBy.CurrentlyPickedUpBy) {
      Show(Errand::Throw);
      path.target = enableOnDropToKill;
      path.targetRadius = 2.5f;
    } else if (IsFalling(*body)) {
      Show(Errand::None);
    } else {
      // This has to come before Show, which activates the sign. While the sign is still hidden,
      // PointAt puts it straight over the head; from the next frame on it glides after the body
      // instead of flying in from its old place.
      PointAt(*body);
      Show(Errand::Lift);
      path.target = ShownPelvis(body.Get());
      path.targetRadius = 1.1f;
    }
  }
  Show(Errand::None);
  path.targetRadius = usualRadius;
  dropToKillCover->GetObject()->SetActive(true);
}

void TutorialTaskKnockOutAndKillEnemies::Show(Errand errand) {
  if (errand == Errand::None) TutorialPlayerPath::Inst()->target = nullptr;
  pickUpSprite->GetObject()->SetActive(errand == Errand::Lift);
  enableOnDropToKill->GetObject()->SetActive(errand == Errand::Throw);
  // Show runs every frame. That is fine for the hints, since Begin does nothing in a running task
  // and Finish nothing in one that doesn't run.
  errand == Errand::Lift ? liftHint->Begin() : liftHint->Finish();
  errand == Errand::Throw ? throwHint->Begin() : throwHint->Finish();
}

void TutorialTaskKnockOutAndKillEnemies::PointAt(Hero& body) {
  Transform& sign = *pickUpSprite->GetTransform();
  const Vector3 above = body.Syncher()->RenderRig->head->Position() + Vector3(0, 1.7f, 0);
  sign.SetPosition(pickUpSprite->GetObject()->IsActive() ? Lerp(sign.Position(), above, Clock::Share(0.35f)) : above);
}

}  // namespace game
