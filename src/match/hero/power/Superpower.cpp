/*
 * Binds a power to its hero on whichever peer it lives. The replicated character id leads to the
 * hero, and the replicated JSON is parsed into Config. StartUp waits for the hero before a kind
 * goes on to read its settings and call OnReady, and the hero's destruction ends the readiness.
 */
#include "match/hero/power/Superpower.h"

#include "match/hero/Hero.h"
#include "match/hero/StatusHandler.h"
#include "match/hero/power/EnergyConsumer.h"
#include "match/net/Hook.h"
#include "match/players/NetworkCharacter.h"

namespace game {

REGISTER(Superpower);

Superpower::Superpower() = default;
Superpower::~Superpower() = default;

void Superpower::OnCreate() {
  *IsHeadless = net::NetworkServer::IsHeadless();
  game::Hero::OnDestroyed->Add(this, &Superpower::OnDestroyed);
}

void Superpower::OnDestroying() { game::Hero::OnDestroyed->Remove(this, &Superpower::OnDestroyed); }

void Superpower::OnDestroyed(game::Hero* hero) {
  // The event tells of any hero's end, so those of others are passed over.
  if (m_hero == hero) IsReady = false;
}

Routine Superpower::StartUp() {
  co_await Until([this] { return Hero() && Hero()->IsReady(); });
  Hero()->Status->superpower = this;
  if (Config) Hero()->Status->energyConfig = Config->energy;
}

void Superpower::OnReady() {
  IsReady = true;
  OnInitialized->RaiseGuarded(this);
}

bool Superpower::UIReadyToUse() { return canBeUsed && EnergyConsumer && EnergyConsumer->CanConsume(); }

Ref<Hero> Superpower::Hero() const {
  // Looked up again on each call until it is found, since the id may be here before the character
  // is; after that m_hero serves as the answer.
  if (!m_hero)
    if (Ref<NetworkCharacter> character = NetworkCharacter::Find(m_characterNetId)) m_hero = character->Hero();
  return m_hero;
}

// ---- Replicated values

void Superpower::SetCharacterNetId(uint32_t id) {
  if (!Hook::AssignError()) m_characterNetId = id;
}

void Superpower::SetConfigJson(Text json) {
  if (Hook::AssignError()) return;
  m_configJson = json;
  Config = json.IsEmpty() ? nullptr : Shared<SuperpowerConfig>::Make(FromJson<SuperpowerConfig>(json));
}

void Superpower::OnCharacterNetIdSync(uint32_t id) {
  Hook::Apply([&] { SetCharacterNetId(id); });
}
void Superpower::OnConfigSync(const Text& json) {
  Hook::Apply([&] { SetConfigJson(json); });
}

}  // namespace game
