/*
 * Supplies the steps that fighting lessons are built of: bringing weakened bots, letting them
 * taunt, teaching buttons and waiting for victory. A derived task awaits them in turn from its
 * routine. BringEnemies switches the bots' brains off and Taunt switches them on again, so the
 * second has to follow the first. The list spawnedAIs links these steps with the event handlers: a
 * knocked-out bot loses its brain there, and one whose hero is destroyed leaves the list while a
 * step may still be waiting on it.
 */
#include "onboarding/tutorial/tasks/TutorialCombatTask.h"

#include "engine/canvas/Image.h"
#include "engine/input/Joystick.h"
#include "engine/world/Clock.h"
#include "match/bots/AI_Controller.h"
#include "match/hero/Hero.h"
#include "match/net/InputState.h"
#include "match/players/ModeEventsBase.h"
#include "match/players/NetworkCharacter.h"
#include "match/players/PlayerData.h"
#include "match/players/Players.h"
#include "match/players/Teams.h"
#include "match/presentation/camera/SuperCoolEffect.h"
#include "match/presentation/hud/controls/DigitalButton.h"
#include "match/rules/GameplayManager.h"
#include "models/GD.h"
#include "models/HeroConfig.h"
#include "onboarding/tutorial/monolog/TutorialEnemyMonolog.h"
#include "onboarding/tutorial/monolog/TutorialMonolog.h"
#include "onboarding/tutorial/tasks/TutorialTaskMonologText.h"
#include "ui/core/UIAutonomeElement.h"
#include "ui/core/UIButton.h"
#include "ui/windows/UIPopup.h"

namespace game {

REGISTER(TutorialCombatTask);

namespace {

// A missing record or character counts as not healthy. So AwaitVictory doesn't wait for a bot
// without a character, and time runs normally while the player has none.
bool IsHealthy(const Ref<PlayerData>& record) {
  return record && record->HasCharacter() && record->Character()->HealthState() == HealthState::Healthy;
}

// Getting up, a new hero, a kill cam and a pop-up's buttons would take minutes in slow motion.
bool NeedsNormalSpeed() {
  return !IsHealthy(LocalRecord()) || SuperCoolEffect::IsPlayingNow() || (UIPopup::Main() && UIPopup::Main()->IsOpen());
}

}  // namespace

void TutorialCombatTask::OnCreate() {
  CoroutineTutorialTask::OnCreate();
  ModeEventsBase::OnPlayerKnockedOut->Add(this, &TutorialCombatTask::OnPlayerKnockedOut);
  Hero::OnDestroyed->Add(this, &TutorialCombatTask::OnHeroDestroyed);
}

Hero* TutorialCombatTask::LocalHero() {
  Hero* hero = HeroOf(LocalRecord());
  return hero && hero->IsReady() ? hero : nullptr;
}

Routine TutorialCombatTask::AwaitLocalHero() {
  while (!LocalHero()) co_await NextFrame();
}

Routine TutorialCombatTask::FadeTimeTo(float scale) {
  // This is 3 per second, so going from 0.03 to 1 takes about 0.32 s. The step is measured in real
  // time, because game time slows down with the very scale that is being changed.
  constexpr float kPerSecond = 0.05f * 60;
  while (Clock::Scale() != scale) {
    Clock::SetScale(MoveTowards(Clock::Scale(), scale, kPerSecond * float(Clock::RealDelta())));
    co_await NextFrame();
  }
}

// ---- The controls

void TutorialCombatTask::ShowControls(bool withJoystick, const Buttons& buttons) {
  joystick->GetObject()->SetActive(withJoystick);
  for (const Ref<DigitalButton>& button : {hitButton, diveButton, liftButton, jumpButton, superButton})
    button->GetObject()->SetActive(std::ranges::count(buttons, button) > 0);
  chatButton->GetObject()->SetActive(false);
  buttonsHighlight->GetObject()->SetActive(false);
}

// They all hang on the lower right corner.
void TutorialCombatTask::Highlight(const Buttons& buttons) {
  constexpr float kRoom = 26;
  // The bounds start inside out, so that the first button sets both. With buttons from -300 to
  // -200 and from -180 to -80, the frame reaches from -326 to -54. An empty list would leave the
  // bounds infinite, so callers pass at least one button.
  Vector2 least(INFINITY), most(-INFINITY);
  for (const Ref<DigitalButton>& button : buttons) {
    least = Min(least, button->Get<UiRect>()->OffsetMin() - Vector2(kRoom));
    most = Max(most, button->Get<UiRect>()->OffsetMax() + Vector2(kRoom));
  }
  buttonsHighlight->GetRect()->SetOffsetMin(least);
  buttonsHighlight->GetRect()->SetOffsetMax(most);
  buttonsHighlight->GetTransform()->SetSiblingIndex(0);  // behind them
  buttonsHighlight->GetObject()->SetActive(true);
}

Routine TutorialCombatTask::Teach(Ref<TutorialTaskMonologText> lesson, Buttons buttons) {
  ShowControls(false, buttons);
  Highlight(buttons);
  auto isPressed = [](const Ref<DigitalButton>& button) {
    return VirtualInput::IsPressed(button->button);
  };  // or its key
  // The caller must have begun the lesson, or this ends at once. Its monolog stays null until its
  // delay and the mode's intro are over, hence the check below.
  while (lesson->IsStarted()) {
    if (lesson->monolog && std::ranges::any_of(buttons, isPressed)) lesson->monolog->OnNextClicked();
    // Nothing in this loop slows time again, so after a knockout or a pop-up the rest of the
    // lesson runs at normal speed.
    if (NeedsNormalSpeed()) Clock::SetScale(1);
    co_await NextFrame();
  }
  buttonsHighlight->GetObject()->SetActive(false);
}

// ---- The enemies

void TutorialCombatTask::SpawnEnemies() {
  // Only the gap is filled: with a count of 2 and one bot left, one more is spawned. The gap is
  // worked out once, before SpawnEnemy makes the list grow.
  for (int missing = spawnAiCount - spawnedAIs.Count(); missing > 0; --missing) SpawnEnemy();
  UpdateAISettings();
}

// The mode's template for bots has no brain. A record forgets its team as it is initialised, so that comes after.
void TutorialCombatTask::SpawnEnemy() {
  auto addBrain = [](PlayerData* record) { record->GetObject()->AddComponent<AI_Controller>(); };
  Ref<PlayerData> record = GameplayManager::Inst()->SpawnAIData(GameplayManager::FreePlayerId(), {}, aiHeroIds.Drop(),
                                                                0, 10, {this, addBrain});
  record->SetTeamID(Team::RED);
  record->ragdollActions.Remove(Text(GD::RagdollActions::ACTION_REVIVE_TEAMMATES));
  Weaken(*record);
  // The controller is there because addBrain has put it on the record during SpawnAIData.
  spawnedAIs.Add(record->Get<AI_Controller>());
  // New settings would bring back the chances that were set to 0, so a change applies them again.
  spawnedAIs.Last()->OnSettingsChanged.Add(this, &TutorialCombatTask::UpdateAISettings);
}

void TutorialCombatTask::Weaken(PlayerData& record) const {
  // The changes go into a copy that replaces the record's config, so whoever else holds the old
  // one keeps its values. A delay of 999 means that lost hitpoints don't come back during a
  // lesson, and a walk speed of 4 would become 2.6.
  HeroConfig config = Copy(*record.HeroConfig);
  config.punchInterval = 1;
  config.regenerationDelay = config.fullRegenerationInSeconds = config.regenerationFrequency = 999;
  config.walkSpeed *= 0.65f;
  record.HeroConfig = Shared<HeroConfig>::Make(std::move(config));
  record.SetHitpoints(aiHitpoints);
  record.SetAttack(aiAttack);
}

void TutorialCombatTask::UpdateAISettings(Shared<AI_Settings>) {
  for (const Ref<AI_Controller>& bot : spawnedAIs) {
    if (!bot) continue;
    bot->settings = Shared<AI_Settings>::Make(Copy(*bot->settings));
    bot->settings->randomActionChance = bot->settings->reviveTeammateChance = 0;
    bot->settings->slefReviveSpeed = 0;
    bot->settings->runWhenLowOnHealthChance = 0;  // it never recovers, so it would run for ever
  }
}

Routine TutorialCombatTask::BringEnemies() {
  SpawnEnemies();
  // The brains go off before the wait, so that no bot starts to fight as soon as its character
  // appears.
  for (const Ref<AI_Controller>& bot : spawnedAIs) bot->SetEnabled(false);
  co_await Until([this] {
    return std::ranges::all_of(spawnedAIs, [](const Ref<AI_Controller>& bot) { return bot->player->HasCharacter(); });
  });
  co_await Seconds(0.5);
}

Routine TutorialCombatTask::Taunt(Ref<TutorialEnemyMonolog> answer) {
  // Bot and monologue are paired by index, and the shorter list sets the limit: three monologues
  // and two bots leave the third unplayed.
  for (int i = 0; i < std::min(enemyMonologs.Count(), spawnedAIs.Count()); ++i)
    if (Hero* hero = HeroOf(spawnedAIs[i]->player)) enemyMonologs[i]->Play(hero);
  if (answer && LocalHero()) answer->Play(LocalHero());
  auto isTalking = [](const Ref<TutorialEnemyMonolog>& talk) { return talk && talk->IsTalking(); };
  while (std::ranges::any_of(enemyMonologs, isTalking) || isTalking(answer)) co_await NextFrame();
  // A later Taunt then has no enemy lines to repeat and goes on to waking the bots, after the
  // hero's answer if there is one.
  enemyMonologs.Clear();
  for (const Ref<AI_Controller>& bot : spawnedAIs) bot->SetEnabled(IsHealthy(bot->player));  // keys can hit meanwhile
  co_await Seconds(0.35);
}

Routine TutorialCombatTask::AwaitVictory() {
  // An empty list counts as victory too, for instance when the bots have fallen to their death and
  // OnHeroDestroyed has removed them.
  while (std::ranges::any_of(spawnedAIs, [](const Ref<AI_Controller>& bot) { return IsHealthy(bot->player); }))
    co_await Seconds(0.5);
}

void TutorialCombatTask::OnPlayerKnockedOut(const Hit& hit) {
  Ref<AI_Controller> bot = hit.victim->Get<AI_Controller>();
  if (!IsStarted() || !bot || !spawnedAIs.Contains(bot)) return;
  bot->SetEnabled(false);
  // With its brain off nothing would replace the bot's last input, so it is reset here.
  bot->hero->Input->ResetInput();
}

// Without its record it doesn't come again.
void TutorialCombatTask::OnHeroDestroyed(Hero* hero) {
  for (const Ref<AI_Controller>& bot : spawnedAIs)
    if (bot && bot->hero == hero) Destroy(bot->GetObject());
  // Removal is a pass of its own, so that the loop above doesn't change the list it walks.
  // IsEnding catches the bots just destroyed, whose references may still be valid.
  spawnedAIs.RemoveIf([](const Ref<AI_Controller>& bot) { return !bot || bot->IsEnding(); });
}

}  // namespace game
