/*
 * Sets up the practice match of the tutorial and takes it down again. OnCreate subscribes to the
 * match's events, and only then does OnFirstFrame host it, so that none of them is missed. The
 * mode handler adjusts the match and starts it. Finish marks the tutorial as done, stops the
 * lessons and leaves the room; a lost connection only stops the lessons.
 */
#include "onboarding/tutorial/TutorialManager.h"

#include "engine/world/Clock.h"
#include "match/hero/Hero.h"
#include "match/hero/controls/NetworkInput.h"
#include "match/players/ModeEventsBase.h"
#include "match/players/NetworkCharacter.h"
#include "match/players/NetworkPlayer.h"
#include "match/players/PlayerData.h"
#include "match/presentation/hud/GameUI.h"
#include "match/presentation/hud/GameplayUI.h"
#include "match/rules/modes/practice/PracticeModeManager.h"
#include "match/session/MatchHost.h"
#include "net/NetworkManager.h"
#include "onboarding/tutorial/monolog/TutorialMonologManager.h"
#include "onboarding/tutorial/tasks/TutorialTask.h"
#include "online/Errands.h"
#include "online/GameEvents.h"
#include "online/TesselManager.h"
#include "online/records/GameModeSettings.h"

namespace game {

REGISTER(TutorialManager);

void TutorialManager::OnCreate() {
  *FirstSteps::TutorialMatch = this;
  if (GameUI::HasInstanceCheck()) GameUI::Inst()->gameplayUI->showGONotification = false;
  ModeEventsBase::OnGameplayModeChanged->Add(this, &TutorialManager::OnGameplayModeChanged);
  Hero::OnSpawned->Add(this, &TutorialManager::OnSpawned);
  net::NetworkManager::OnClientDisconnected->Add(this, [this](net::Connection*) { StopLessons(); });
  // A match that is already there has announced its mode before anybody listened here, so the
  // handler is called by hand.
  if (Ref<ModeManagerBase> match = ModeManagerBase::Inst()) OnGameplayModeChanged(match->GameplayMode());
}

void TutorialManager::OnFirstFrame() {
  // Without a TesselManager nothing is hosted here, and AnnounceStart does not wait for a sign-in
  // either.
  if (TesselManager::HasInstanceCheck()) MatchHost::Inst()->Host(GameModeSettings::ModeId(GameplayMode::Practice));
  Start(AnnounceStart());
}

// The backend is told, too. Opened from the command line, the scene stands before anybody has signed in.
Routine TutorialManager::AnnounceStart() {
  while (TesselManager::HasInstanceCheck() && !Errands::IsSignedIn()) co_await NextFrame();
  GameEvents::OnTutorialStarted->RaiseGuarded();
}

void TutorialManager::OnDestroying() {
  MonoSingleton::OnDestroying();
  // The time scale is global and would outlast the scene, whose tasks may have slowed it.
  Clock::SetScale(1);
}

void TutorialManager::OnGameplayModeChanged(GameplayMode) {
  // Null for any other mode, and also when there is no manager; both are left alone.
  auto* match = dynamic_cast<PracticeModeManager*>(ModeManagerBase::Inst().Get());
  if (!match) return;
  match->spawnPlayerSuperpower = false;
  match->spawnAISuperpower = spawnAiSuper;
  if (overrideHero) match->overrideHero = Shared<InventoryHero>::Make(selectedHero);
  if (overrideSkins) match->overrideSkins = selectedSkins;
  // Last, so that the superpowers, hero and skins are settled before the match becomes active.
  match->SetStatus(MatchStatus::Active);
}

void TutorialManager::OnSpawned(Hero* hero) {
  // Bots keep their settings; only the hero controlled on this device loses the assist.
  if (disableSteeringAssist && hero->Character()->IsControlledLocally())
    hero->Character()->Data()->NetPlayer()->Get<NetworkInput>()->SteeringAssist = false;
}

void TutorialManager::Finish(bool isSkipped) {
  // Skipping and finishing can both ask for the end. The first call wins and decides which event
  // is raised.
  if (std::exchange(m_IsFinished, true)) return;
  // Set before the events, so that their listeners already see the tutorial as finished.
  IsTutorialFinished.SetValue(true);
  (isSkipped ? GameEvents::OnTutorialSkipped : GameEvents::OnTutorialFinished)->RaiseGuarded();
  StopLessons();
  Ref<GameUI> ui = GameUI::Inst();
  Destroy(ui->GetObject());
  ui->ExitRoom();
}

// The scene stays until the loading window covers it, and that must not come in slow motion.
void TutorialManager::StopLessons() {
  // A task left running could go on teaching, or change the time scale again, while the room is
  // being left. A second call does no harm: the monolog manager is looked up anew.
  for (const Ref<TutorialTask>& task : Scenes::FindAll<TutorialTask>()) task->StopRoutines();
  if (TutorialMonologManager::HasInstanceCheck()) TutorialMonologManager::Inst()->Despawn();
  Clock::SetScale(1);
}

}  // namespace game
