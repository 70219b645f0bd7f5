/*
 * Decides whether a superpower may draw on its hero's energy, and takes the price at once for each
 * usage or spread over time. Consume doesn't check anything itself, so CanConsume has to be asked
 * first.
 */
#include "match/hero/power/EnergyConsumer.h"

#include "engine/world/Clock.h"
#include "match/hero/Hero.h"
#include "match/hero/StatusHandler.h"
#include "match/hero/movement/Movement.h"
#include "match/hero/power/Superpower.h"
#include "match/players/NetworkCharacter.h"

namespace game {

float EnergyConsumer::Energy() const { return Superpower.Hero()->Character()->Energy(); }
float EnergyConsumer::Price() const { return Superpower.Hero()->Status->energyConfig.energyConsumption; }
void EnergyConsumer::Pay(float energy) { Superpower.Hero()->Status->ModifyEnergy(-energy); }
bool EnergyConsumer::IsHealthy() const { return Superpower.Hero()->Character()->HealthState() == HealthState::Healthy; }
bool EnergyConsumer::CanConsume() const {
  return IsHealthy() && Superpower.Hero()->Movement->disableUntil < Clock::Now();
}

bool EnergyPerUsageConsumer::CanConsume() const {
  // Energy equal to the price isn't enough; it must exceed it.
  return EnergyConsumer::CanConsume() && Clock::Now() - lastConsumptionTimestamp > minDelay && Energy() > Price();
}
void EnergyPerUsageConsumer::Consume() {
  lastConsumptionTimestamp = Clock::Now();
  Pay(Price());
}

// At a price of 12 a second it takes more than 4: 3.6, rounded up.
bool EnergyPerSecondConsumer::HasReserve() const { return Energy() > std::ceil(Price() * 0.3f); }
bool EnergyPerSecondConsumer::CanConsume() const { return EnergyConsumer::CanConsume() && HasReserve(); }
void EnergyPerSecondConsumer::Consume() { Pay(Price() * Clock::Delta()); }

// Leaves out disableUntil, so it can go on while movement is disabled.
bool OverrideBodyEnergyConsumer::CanConsume() const { return IsHealthy() && HasReserve(); }

}  // namespace game
