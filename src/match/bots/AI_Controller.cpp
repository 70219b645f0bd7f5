/*
 * Ties a bot's modules to its hero and to the match, on the server. OnInitialized picks the
 * behaviour, subscribes to events and sets the modules up; OnEachFrame runs them while there is a
 * hero and disableUntil has passed. Events of spawning, superpowers and match status supply the
 * hero, swap the superpower module and move disableUntil. ResetState clears the orders that the
 * modules hold when the character is lost, the match finishes or the bot is disabled.
 */
#include "match/bots/AI_Controller.h"

#include "engine/world/Clock.h"
#include "engine/world/Random.h"
#include "match/bots/AI_Actions.h"
#include "match/bots/AI_Attack.h"
#include "match/bots/AI_Emotes.h"
#include "match/bots/AI_Movement.h"
#include "match/bots/AI_Relocate.h"
#include "match/bots/AI_Superpower.h"
#include "match/bots/brawl/AI_BrawlBehaviour.h"
#include "match/bots/chicken/AI_ChickenBehaviour.h"
#include "match/bots/crown/AI_CrownBehaviour.h"
#include "match/bots/directors/DifficultyManager.h"
#include "match/bots/football/AI_FootballBehaviour.h"
#include "match/bots/race/AI_RaceBehaviour.h"
#include "match/hero/Hero.h"
#include "match/hero/StatusHandler.h"
#include "match/hero/power/EnergyConsumer.h"
#include "match/hero/power/Superpower.h"
#include "match/players/ModeEventsBase.h"
#include "match/players/NetworkCharacter.h"
#include "match/players/PlayerData.h"
#include "match/presentation/hud/chat/ChatPreset.h"
#include "match/rules/ModeManagerBase.h"
#include "online/records/GameModeSettings.h"

namespace game {

REGISTER(AI_Controller);

using net::NetworkServer;

namespace {

std::unique_ptr<AI_BehaviourBase> BehaviourFor(const Ref<ModeManagerBase>& match) {
  auto plays = [&](GameplayMode mode) { return match && match->GameplayMode() == mode; };
  if (plays(GameplayMode::Chicken)) return std::make_unique<AI_ChickenBehaviour>();
  if (plays(GameplayMode::Football)) return std::make_unique<AI_FootballBehaviour>();
  if (plays(GameplayMode::Race)) return std::make_unique<AI_RaceBehaviour>();
  if (plays(GameplayMode::Crown)) return std::make_unique<AI_CrownBehaviour>();
  return std::make_unique<AI_BrawlBehaviour>();  // in practice, too
}

}  // namespace

AI_Controller::AI_Controller()
    : Attack(std::make_unique<AI_Attack>(this)),
      Relocate(std::make_unique<AI_Relocate>(this)),
      Movement(std::make_unique<AI_Movement>()),
      Actions(std::make_unique<AI_Actions>(this)),
      Emotes(std::make_unique<AI_Emotes>()),
      Superpower(std::make_unique<AI_Superpower>()) {}
AI_Controller::~AI_Controller() = default;

void AI_Controller::OnInitialized() {
  if (!NetworkServer::IsActive()) return;
  // Settings and player come before SetUp, as modules read them there: AI_Emotes takes its first
  // delay from the settings.
  OnDifficultyChanged();
  player = Get<PlayerData>();
  if (!Behaviour) Behaviour = BehaviourFor(ModeManagerBase::Inst());
  NetworkCharacter::OnSpawned->Add(this, &AI_Controller::OnCharacterSpawned);
  NetworkCharacter::OnDestroyed->Add(this, &AI_Controller::OnCharacterDestroyed);
  ModeEventsBase::OnMatchStatusChange->Add(this, &AI_Controller::OnMatchStatusChange);
  Superpower::OnInitialized->Add(this, &AI_Controller::OnSuperpowerInitialized);
  for (AI_Module* module :
       std::initializer_list<AI_Module*>{Movement.get(), Attack.get(), Relocate.get(), Actions.get(), Emotes.get(),
                                         Behaviour.get(), Superpower.get()})
    module->SetUp(this);
  // The match may have changed its status before this bot subscribed, so the present one is passed
  // on by hand.
  if (Ref<ModeManagerBase> match = ModeManagerBase::Inst())
    OnMatchStatusChange(match->MatchStatus(), MatchStatus::None);
}

void AI_Controller::OnFirstFrame() {
  if (!NetworkServer::IsActive()) return;
  OnDifficultyChanged();
  Attack->UpdateAttackTypes();
}

void AI_Controller::OnEachFrame() {
  // The modules reach the hero through Bot(), which dereferences it unchecked, so they mustn't run
  // without one.
  if (IsEnding() || !NetworkServer::IsActive() || !hero || disableUntil > Clock::Now()) return;
  Attack->Update();
  Relocate->Update();
  Movement->Update();
  Actions->Update();
  Emotes->Update();
  Superpower->Update();
  Behaviour->Update();
}

void AI_Controller::OnDisabled() {
  if (NetworkServer::IsActive()) ResetState();
}

void AI_Controller::OnDestroying() {
  MonoSpawnable::OnDestroying();
  Behaviour = nullptr;  // it hears of the match no more
  Attack = nullptr;
  Emotes = nullptr;
}

bool AI_Controller::IsHealthy() const { return hero && hero->Character()->HealthState() == HealthState::Healthy; }

void AI_Controller::ResetState() {
  Movement->SetFollowTarget(nullptr);
  Movement->UnsetDestination();
  Attack->SetTarget(nullptr, false);
  Relocate->Relocate(nullptr, {});
  Actions->StopAction();
  // Comes last, since the idle state may start at once and give orders that the lines above would
  // wipe out.
  if (Behaviour) Behaviour->Reset();
}

// ---- How well it plays

void AI_Controller::SetDifficulty(game::Difficulty difficulty) {
  if (std::exchange(m_Difficulty, difficulty) != difficulty) OnDifficultyChanged();
}

void AI_Controller::SetFixedDifficulty(game::Difficulty difficulty) {
  // An empty optional equals no value, so the first call goes through even with Medium, the
  // default of m_Difficulty.
  if (m_FixedDifficulty == difficulty) return;
  m_FixedDifficulty = difficulty;
  OnDifficultyChanged();
}

void AI_Controller::OnDifficultyChanged() {
  Ref<DifficultyManager> director = DifficultyManager::Inst();
  if (director && director->AssignSettings(*this)) OnSettingsChanged.RaiseGuarded(settings);
}

// ---- What it hears

void AI_Controller::OnMatchStatusChange(MatchStatus status, MatchStatus) {
  if (status == MatchStatus::Finished) {
    // No game time reaches this, so the bot rests until a match becomes Active and sets a nearer
    // time.
    disableUntil = std::numeric_limits<double>::max();
    ResetState();
  } else if (status == MatchStatus::Active) {  // nobody starts on the dot
    const GameModeSettings& rules = *ModeManagerBase::Inst()->Settings();
    // With intros of 3 and 2 s, for example, the bot wakes 6.3 to 7 s from now.
    disableUntil = Clock::Now() + rules.modeIntroDuration + rules.teamIntroDuration + Random::Float(1.3f, 2);
  }
}

void AI_Controller::OnSuperpowerInitialized(game::Superpower* power) {
  if (!hero || power->Hero() != hero) return;
  // The new module replaces the one from the constructor or from an earlier power, and needs its
  // own SetUp before the next frame runs it.
  Superpower = AI_Superpower::For(power->EnergyConsumer->Use());
  Superpower->SetUp(this);
}

void AI_Controller::OnCharacterSpawned(NetworkCharacter* character) {
  // Each bot hears of every character; the check for data keeps one without a record from matching
  // a null player.
  if (!character->Data() || character->Data() != player) return;
  character->IgnoreNetworkInput = true;
  hero = character->Hero();
}

void AI_Controller::OnCharacterDestroyed(NetworkCharacter* character) {
  // Losing its own character resets the whole bot; losing the target's drops just the target.
  if (!player->HasCharacter() || player->Character() == character)
    ResetState();
  else if (Attack->Target == character->Hero())
    Attack->SetTarget(nullptr, false);
}

}  // namespace game
