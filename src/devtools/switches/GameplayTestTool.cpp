/*
 * Applies the switches set on this component to a match: what is hidden or silent, which rules are
 * changed, which bots stand still or show their lines. OnCreate changes what the loaded scene
 * holds and subscribes; the handlers then treat heroes, bots and player records as they spawn. The
 * mode's rules have to wait for ModeManagerBase, so both StartUp and each hero's spawn try Init,
 * and `inited` lets it through once. The rules are changed in place, so OnDestroying puts back the
 * values saved in m_Original.
 */
#include "devtools/switches/GameplayTestTool.h"

#include "devtools/connection/DeveloperConnectionUI.h"
#include "devtools/switches/DebugLines.h"
#include "devtools/switches/HeroDebugger.h"
#include "engine/audio/AudioSource.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/CanvasGroup.h"
#include "engine/graphics/Particles.h"
#include "engine/world/Scenes.h"
#include "foundation/core/Tools.h"
#include "match/bots/AI_Controller.h"
#include "match/bots/directors/DifficultyManager.h"
#include "match/bots/directors/MatchScenarioManager.h"
#include "match/hero/Hero.h"
#include "match/hero/StatusHandler.h"
#include "match/players/ModeEventsBase.h"
#include "match/players/NetworkCharacter.h"
#include "match/players/PlayerBackendData.h"
#include "match/players/PlayerData.h"
#include "match/players/Teams.h"
#include "match/presentation/camera/SuperCoolEffect.h"
#include "match/presentation/hud/GameUI.h"
#include "match/presentation/hud/status/PlayerDamagePopUI.h"
#include "match/presentation/visuals/GameplayParticles.h"
#include "match/presentation/visuals/HeroSkinTarget.h"
#include "match/rules/GameMode.h"
#include "match/rules/GameplayManager.h"
#include "match/rules/GameplayOptions.h"
#include "match/rules/ModeManagerBase.h"
#include "match/rules/SceneData.h"
#include "models/GD.h"
#include "net/NetworkServer.h"
#include "online/LocalPlayerInfo.h"
#include "online/records/SceneSettings.h"

namespace game {

REGISTER(GameplayTestTool);

using net::NetworkServer;

namespace {

constexpr float kEnergy = 100, kHeroWeight = 100;

template <class T>
void DestroyAll() {
  for (const Ref<T>& component : Scenes::FindAll<T>()) Destroy(Ref<Component>(component));
}

template <class T>
void DisableAll() {
  for (const Ref<T>& component : Scenes::FindAll<T>()) component->SetEnabled(false);
}

// The hud only turns transparent through its group. Canvases in the world stay on; those on heroes
// have their own switch in Strip.
void HideInterface() {
  if (Ref<GameUI> hud = GameUI::Inst()) hud->Get<CanvasGroup>()->alpha = 0;
  for (const Ref<Canvas>& canvas : Scenes::FindAll<Canvas>())
    if (canvas->Kind() != CanvasKind::World) canvas->SetEnabled(false);
}

// Goes by the object's name: a source without "Music" in it plays on.
void SilenceMusic() {
  for (const Ref<AudioSource>& source : Scenes::FindAll<AudioSource>())
    if (source->Name().Contains("Music")) source->SetEnabled(false);
}

Ref<Hero> LocalHero() {
  for (Hero& hero : *Hero::Spawned)
    if (hero.Character()->IsControlledLocally()) return &hero;
  return {};
}

// The first of equal ones; Team::UNSET where there are no teams.
uint8_t SmallestTeam() {
  uint8_t smallest = Team::UNSET;
  // Starts at the largest int, so the first real team is taken whatever its size. Sizes of 3, 2
  // and 2 lead to the second team.
  int fewest = INT_MAX;
  if (ModeManagerBase::Inst()->Settings()->gameplayType != GameplayType::Team) return smallest;
  for (const auto& [id, team] : *Teams::Dict)
    if (id != Team::UNSET && team->Players.Count() < fewest) smallest = id, fewest = team->Players.Count();
  return smallest;
}

}  // namespace

Text GameplayTestTool::SelectedHero() { return LocalPlayerInfo::GetSelectedCharacter(""); }
List<Text> GameplayTestTool::SelectedSkins() { return LocalPlayerInfo::SelectedSkins(); }
void GameplayTestTool::SetSelectedSkins(const List<Text>& skinIds) { LocalPlayerInfo::SetSelectedSkins(skinIds); }

// ---- The start

void GameplayTestTool::OnCreate() {
  // Outside an arena the whole object goes, before anything is changed or subscribed to.
  if (!SceneData::HasInstanceCheck()) return Destroy(Ref(GetObject()));
  if (disableGameUi && IsHostPreset()) HideInterface();
  if (disableMusic && IsHostPreset()) SilenceMusic();
  Select();
  Subscribe();
  // The result doesn't matter yet: if there is no panel, StartUp makes one and hands the preset
  // over then.
  HandOverPreset();
  if (!disableSuperCoolEffect) return;
  DestroyAll<SuperCoolEffectOptions>();
  DestroyAll<SuperCoolEffect>();
}

void GameplayTestTool::Select() {
  // An absent value leaves the player's own choice as it is; the same goes for the skins.
  if (!selectedHero.IsAbsent()) SetSelectedHero(selectedHero);
  if (!selectedSkins.IsAbsent()) SetSelectedSkins(selectedSkins);
  Shared<SceneSettings> arena = SceneData::Inst()->Settings();
  // A mode that the arena doesn't support is passed over, and the scene keeps the one it has.
  if (selectedGameMode && arena && arena->supportedModes.Contains(selectedGameMode->Settings()->Id()))
    SceneData::Inst()->selectedGameMode = selectedGameMode->Settings()->Id();
}

void GameplayTestTool::Subscribe() {
  // The lambdas tell the two overloads of OnSpawned apart.
  Hero::OnSpawned->Add(this, [this](Hero* hero) { OnSpawned(hero); });
  PlayerData::OnSpawned->Add(this, [this](PlayerData* record) { OnSpawned(record); });
  ModeEventsBase::OnPlayerReady->Add(this, &GameplayTestTool::OnPlayerReady);
  AI_Controller::OnSpawned->Add(this, &GameplayTestTool::CheckAI);
  ModeEventsBase::OnGameplayModeChanged->Add(this, &GameplayTestTool::OnGameplayModeChanged);
  ModeEventsBase::OnMatchStatusChange->Add(this, &GameplayTestTool::OnMatchStatusChange);
}

bool GameplayTestTool::HandOverPreset() {
  Ref<DeveloperConnectionUI> panel = Scenes::Find<DeveloperConnectionUI>();
  if (panel) panel->autoConnectOnPlay = autoconnectionPreset;
  return bool(panel);
}

Routine GameplayTestTool::StartUp() {
  // False means that no panel was found. The second call then finds the clone and gives it the
  // preset.
  if (!HandOverPreset() && connectionUIPrefab) {
    Clone(connectionUIPrefab);
    HandOverPreset();
  }
  // Tried once before the first wait, so no frame is lost when the mode's manager is already
  // there.
  for (Init(); !inited; Init()) co_await NextFrame();
  // Switches the gameplay off also where Init has returned early, because the preset is disabled
  // or isn't a host's.
  if (!disableGameplay) co_return;
  while (!GameplayManager::HasInstance()) co_await NextFrame();
  GameplayManager::Inst()->GetObject()->SetActive(false);
}

void GameplayTestTool::OnEachFrame() {
  // The panel shows only where the server runs and a mode exists, as SpawnAI and FinishMatch work
  // on these.
  if (actionsPanel) actionsPanel->SetActive(NetworkServer::IsActive() && ModeManagerBase::HasInstanceNoCheck());
  // Repeated in each frame, so a bot that spawns later, or whose difficulty is changed elsewhere,
  // is brought back. The comparison spares those that already have it.
  if (overrideAiDifficulty)
    for (AI_Controller& bot : *AI_Controller::Spawned)
      if (bot.Difficulty() != aiDifficulty) bot.SetFixedDifficulty(aiDifficulty);
}

// ---- The mode's rules

void GameplayTestTool::Init() {
  if (inited || !ModeManagerBase::HasInstance()) return;
  // Set before the checks below, so that a preset which changes nothing ends StartUp's loop as
  // well.
  inited = true;
  if (!autoconnectionPreset.Enabled() || !IsHostPreset()) return;
  // With the gameplay switched off the rules stay untouched, and OnDestroying has nothing to put
  // back.
  if (!disableGameplay) return ChangeRules();
  ModeManagerBase::Inst()->GetObject()->SetActive(false);
  GameplayManager::Inst()->GetObject()->SetActive(false);
}

void GameplayTestTool::ChangeRules() {
  settings = ModeManagerBase::Inst()->Settings();
  // Must come before the first change, or OnDestroying would put back the shortened times.
  m_Original = {settings->maxWaitDuration, settings->maxPreperationDuration, settings->modeIntroDuration,
                settings->teamIntroDuration, settings->maxPossiblePlayersPerTeam};
  if (accelerateModeStart) {
    settings->maxWaitDuration /= 1000;
    settings->maxPreperationDuration /= 1000;
  }
  if (skipTeamIntro) {
    settings->modeIntroDuration /= 100;
    settings->teamIntroDuration /= 100;
  }
  // Zero or less keeps the mode's own limit.
  if (maxPossiblePlayersPerTeam > 0) settings->maxPossiblePlayersPerTeam = maxPossiblePlayersPerTeam;
  // Without ids the drop keeps its contents. Whatever is added below this line is skipped in that
  // case, too.
  if (AIHeroIds.IsEmpty()) return;
  RandomStringDrop& drop = GameplayOptions::Inst()->AIHeroIdDrop;
  drop.Clear();
  // All ids get the same weight, so none is preferred.
  for (const Text& id : AIHeroIds) drop.Add(id, kHeroWeight);
}

void GameplayTestTool::OnDestroying() {
  // Null unless ChangeRules has run, so there is nothing to restore and m_Original holds no saved
  // values.
  if (!settings) return;
  settings->maxWaitDuration = m_Original.maxWaitDuration;
  settings->maxPreperationDuration = m_Original.maxPreperationDuration;
  settings->modeIntroDuration = m_Original.modeIntroDuration;
  settings->teamIntroDuration = m_Original.teamIntroDuration;
  settings->maxPossiblePlayersPerTeam = m_Original.maxPossiblePlayersPerTeam;
}

// ---- Bots

bool GameplayTestTool::IsInFilter(AIFilter filter, const AI_Controller* bot) {
  // These two need no team, so they hold even before the local player's record has spawned.
  if (filter == All || filter == None) return filter == All;
  // For the rest the filter is read as bits: a bot in the local player's team is tested against
  // Teammates, another one against Opponents. Without a local record the answer is false, until
  // OnMatchStatusChange asks again.
  for (PlayerData& record : *PlayerData::Spawned)
    if (record.IsControlledLocally())
      return filter & (bot->Get<PlayerData>()->TeamID() == record.TeamID() ? Teammates : Opponents);
  return false;
}

void GameplayTestTool::CheckAI(AI_Controller* bot) {
  ShowLines(*bot, IsInFilter(debugAI, bot));
  // Sets the state both ways, so a later check can wake a bot that an earlier one had stopped.
  bot->SetEnabled(!IsInFilter(disableAIControllers, bot));
}

void GameplayTestTool::ShowLines(Component& subject, bool isShown) {
  // Lines that are found are switched on or off. A clone is made only when there are none and they
  // are to be shown, so a bot outside the filter costs nothing.
  if (Ref<DebugLines> lines = subject.GetInChildren<DebugLines>())
    lines->GetObject()->SetActive(isShown);
  else if (isShown)
    Clone(linesPrefab, subject.GetTransform());
}

void GameplayTestTool::OnMatchStatusChange(MatchStatus status, MatchStatus) {
  if (status == MatchStatus::None || status == MatchStatus::Finished) return;
  // Only a fixed difficulty turns these two off; otherwise they go on working during the match.
  if (status == MatchStatus::Active && overrideAiDifficulty) {
    DisableAll<MatchScenarioManager>();
    DisableAll<DifficultyManager>();
  }
  // A bot's team may have been set after it spawned, so the filters are applied anew.
  for (AI_Controller& bot : *AI_Controller::Spawned) CheckAI(&bot);
}

// ---- Heroes and their players

void GameplayTestTool::OnSpawned(Hero* hero) {
  // The hero may be there before StartUp's next try. Once `inited` is set, this call does nothing.
  Init();
  // The check keeps a hero from getting a second debugger.
  if (debugHero && !hero->Get<HeroDebugger>()) hero->GetObject()->AddComponent<HeroDebugger>();
  Strip(*hero);
  if (debugLocalPlayerAimDriver && hero->Character()->IsControlledLocally()) ShowLines(*hero, true);
  Ref<PlayerData> record = hero->Character()->Data();
  Ref<AI_Controller> bot = record ? record->Get<AI_Controller>() : nullptr;
  // A player's hero has no AI_Controller beside its record and leaves here.
  if (!bot || !IsInFilter(disableAISkins, bot.Get())) return;
  // The record is changed on the server alone, while the skin's target on the hero is emptied
  // wherever this runs.
  if (NetworkServer::IsActive()) record->skins.Clear();
  if (Ref<HeroSkinTarget> target = hero->Get<HeroSkinTarget>()) target->DestroyAll();
}

void GameplayTestTool::Strip(Hero& hero) {
  for (const Ref<Renderer>& renderer : hero.GetAllInChildren<Renderer>()) {
    // Null for other kinds of renderer. Particle systems stop emitting under one switch, and the
    // rest is hidden under another, so each can be used without the other.
    auto* particles = As<ParticleSystem>(*renderer);
    if (particles && disableParticleFX) particles->Settings().isEmitting = false;
    if (!particles && disableHeroRenderers) renderer->SetEnabled(false);
  }
  // Searches the whole scene, not just this hero, and does so again at each hero's spawn.
  if (disableParticleFX) DestroyAll<GameplayParticles>();
  if (disableHealthPopFX) Destroy(Ref<Component>(hero.GetInChildren<PlayerDamagePopUI>()));
  if (disableWorldSpaceUi)
    for (const Ref<Canvas>& canvas : hero.GetAllInChildren<Canvas>()) canvas->SetEnabled(false);
}

void GameplayTestTool::OnSpawned(PlayerData* record) {
  // Extra actions are given out by the server, and to people only.
  if (!NetworkServer::IsActive() || record->Backend()->IsAI()) return;
  // The check avoids doubles, whether the record has the action already or the list names it
  // twice.
  for (const Text& action : extraRagdollActions)
    if (!record->ragdollActions.Contains(action)) record->ragdollActions.Add(action);
}

// For this match he has the hero, even if his account doesn't.
void GameplayTestTool::OnPlayerReady(PlayerData* record) {
  if (!NetworkServer::IsActive() || !record->IsControlledLocally()) return;
  Shared<InventoryHero> hero = record->Backend()->Heroes.Find(selectedHero);
  // A hero that is already unlocked keeps its level, and an id that isn't in the inventory changes
  // nothing.
  if (!hero || hero->IsUnlocked()) return;
  hero->lvl = 0;
  record->SetHeroId(selectedHero);
}

// ---- Actions

void GameplayTestTool::SpawnAI() {
  uint8_t team = SmallestTeam();  // first: in a running match it joins one by itself
  Ref<PlayerData> record = GameplayManager::Inst()->SpawnAIData(GameplayManager::FreePlayerId(), {},
                                                                Tools::RandomElement(GD::IDs::HERO_IDS), 1, 10);
  if (!record) return;
  // UNSET stands for a mode without teams; the record then keeps what it was given.
  if (team != Team::UNSET) record->SetTeamID(team);
  Ref<AI_Controller> bot = record->Get<AI_Controller>();
  bot->disableUntil = 0;
  // Checked again now that the team is settled, as the filter may have judged the bot by another
  // one when it spawned.
  CheckAI(bot.Get());
}

void GameplayTestTool::FinishMatch() { ModeManagerBase::Inst()->FinishMatch(); }

// Adds kEnergy whatever value is handed over; without a local hero nothing happens.
void GameplayTestTool::ModifyEnergy(float) {
  if (Ref<Hero> hero = LocalHero()) hero->Status->ModifyEnergy(kEnergy);
}

void GameplayTestTool::DamageLocalHero(float value) {
  if (Ref<Hero> hero = LocalHero()) AddDamage(hero.Get(), value);
}

// Goes through the hero's Status as projectile damage without flags. The hero must not be null,
// which DamageLocalHero makes sure of.
void GameplayTestTool::AddDamage(Hero* hero, float value) {
  hero->Status->AddDamage(DamageInfo::Create({}, DamageType::Projectile, DamageFlags::None, value));
}

}  // namespace game
