/*
 * Decides when a bot presses the button of its hero's power, and for how long. For picks a class
 * by the way the power is used. AI_DecidingSuperpower checks at intervals and calls Use once the
 * power isn't busy, the energy has reached a randomly drawn mark and, where that matters, an enemy
 * is near.
 */
#include "match/bots/AI_Superpower.h"

#include "engine/world/Clock.h"
#include "engine/world/Random.h"
#include "match/bots/AI_Controller.h"
#include "match/hero/BodyParts.h"
#include "match/hero/Hero.h"
#include "match/hero/StatusHandler.h"
#include "match/hero/power/EnergyConsumer.h"
#include "match/hero/power/Superpower.h"
#include "match/net/InputState.h"
#include "match/players/NetworkCharacter.h"
#include "match/rules/ModeManagerBase.h"

namespace game {

std::unique_ptr<AI_Superpower> AI_Superpower::For(PowerUse use) {
  switch (use) {
    case PowerUse::Tap:
      return std::make_unique<AI_SuperpowerPerUsage>();
    case PowerUse::Hold:
      return std::make_unique<AI_SuperpowerPerSecond>();
    case PowerUse::HoldToHit:
      return std::make_unique<AI_SuperpowerActivateAndHit>();
    case PowerUse::Ride:
      break;
  }
  return std::make_unique<AI_Superpower>();
}

void AI_Superpower::OnInitialize() {
  // Without a hero or a power config stays null, and Price is then 0.
  if (m_Manager->hero && Bot().Status->superpower) config = Bot().Status->superpower->Config;
}

void AI_DecidingSuperpower::OnInitialize() {
  AI_Superpower::OnInitialize();
  // Must follow the base call: LeastEnergy may need the price from config.
  minRequiredEnergy = Random::Float(LeastEnergy(), 100);
  Ref<ModeManagerBase> match = ModeManagerBase::Inst();
  // In a race, or without a match, nobody has to be near.
  checkForEnemiesInProximity = match && match->GameplayMode() != GameplayMode::Race;
}

void AI_DecidingSuperpower::OnUpdate() {
  if (Clock::Now() <= nextCheckTime) return;
  // Set before the tests, so that a failed check waits for the next interval too.
  nextCheckTime = Clock::Now() + checkInterval;
  if (IsBusy() || Bot().Status->Energy() < minRequiredEnergy || (checkForEnemiesInProximity && !IsEnemyNear())) return;
  // Drawn anew only when the power is used; a failed check keeps the old mark.
  minRequiredEnergy = Random::Float(LeastEnergy(), 100);
  Use();
}

bool AI_DecidingSuperpower::IsEnemyNear() const {
  constexpr float kNear = 12;
  Vector3 own = Bot().Body->Pelvis.Position();
  for (Hero& other : *Hero::Spawned)
    if (!IsInOwnTeam(other) && LengthSquared(other.Body->Pelvis.Position() - own) < kNear * kNear) return true;
  return false;
}

void AI_SuperpowerPerUsage::Use() { Bot().Input->Super.Press(0.02f); }

// A hold may outlast the interval of 1 second.
bool AI_SuperpowerPerSecond::IsBusy() const { return Bot().Input->Super.State; }
float AI_SuperpowerPerSecond::LeastEnergy() const { return Price() > 0 ? std::clamp(3 / Price(), 20.0f, 100.0f) : 20; }
void AI_SuperpowerPerSecond::Use() {
  constexpr float kFree = 5;  // seconds, where it costs nothing
  // 60 energy at a price of 20 lasts 3 seconds, so it holds for 1.5 to 3.
  float lasts = Price() > 0 ? Bot().Status->Energy() / Price() : kFree;
  Bot().Input->Super.Press(lasts * Random::Float(0.5f, 1));
}

void AI_SuperpowerActivateAndHit::OnInitialize() {
  AI_DecidingSuperpower::OnInitialize();
  minRequiredEnergy = Random::Float(30, 100);
}

void AI_SuperpowerActivateAndHit::Use() {
  Bot().Input->Super.Press(1);
  if (Clock::Now() <= nextHitPressTime) return;
  Bot().Input->Hit.Press(0.05f);
  nextHitPressTime = Clock::Now() + Random::Float(0.4f, 1.5f);
}

}  // namespace game
