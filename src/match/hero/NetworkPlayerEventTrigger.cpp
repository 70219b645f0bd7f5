/*
 * Passes the match-wide events on to the listeners of one hero, after sorting out those that
 * concern somebody else. Hero and Target find their components among the parents on first use and
 * keep them. Listeners are told twice over: once of the present values, when the hero is ready,
 * and then of each change as its event comes in.
 */
#include "match/hero/NetworkPlayerEventTrigger.h"

#include "match/hero/Hero.h"
#include "match/players/ModeEventsBase.h"
#include "match/players/NetworkCharacter.h"
#include "match/players/PlayerData.h"

namespace game {

REGISTER(NetworkPlayerEventTrigger);

game::Hero* NetworkPlayerEventTrigger::Hero() {
  if (!m_hero) m_hero = GetInParents<game::Hero>();
  return m_hero.Get();
}

NetworkCharacter* NetworkPlayerEventTrigger::Target() {
  if (!m_target) m_target = GetInParents<NetworkCharacter>();
  return m_target.Get();
}

void NetworkPlayerEventTrigger::OnCreate() {
  ModeEventsBase::OnEnergyChanged->Add(this, &NetworkPlayerEventTrigger::OnEnergyChanged);
  ModeEventsBase::OnHealthChanged->Add(this, &NetworkPlayerEventTrigger::OnHealthChanged);
  ModeEventsBase::OnHealthStateChange->Add(this, &NetworkPlayerEventTrigger::OnHealthStateChange);
  ModeEventsBase::OnPlayerTeamChanged->Add(this, &NetworkPlayerEventTrigger::OnPlayerTeamChanged);
  ModeEventsBase::OnLocalPlayerTookDamage->Add(this, &NetworkPlayerEventTrigger::OnLocalPlayerTookDamage);
}

Routine NetworkPlayerEventTrigger::TellPresentValues() {
  // The character's values are read only after this wait.
  co_await Until([this] { return Hero()->IsReady(); });
  NetworkCharacter& character = *Target();
  // A delta of 0 marks a present value, not a gain or loss.
  for (auto& listener : EnergyChangeListeners) listener.OnEnergyChanged(uint8_t(character.Energy()), 0);
  for (auto& listener : HealthChangeListeners) listener.OnHealthChanded(uint16_t(character.Health()), 0);
  for (auto& listener : TeamChangeListeners) listener.OnTeamChanged(character.TeamID());
  for (auto& listener : HealthStateChangeListeners) listener.OnHealthStateChanded(character.HealthState());
}

void NetworkPlayerEventTrigger::OnEnergyChanged(NetworkCharacter* character, uint8_t energy, int delta) {
  if (character != Target()) return;
  for (auto& listener : EnergyChangeListeners) listener.OnEnergyChanged(energy, delta);
}

void NetworkPlayerEventTrigger::OnHealthChanged(NetworkCharacter* character, uint16_t health, int delta) {
  if (character != Target()) return;
  for (auto& listener : HealthChangeListeners) listener.OnHealthChanded(health, delta);
}

void NetworkPlayerEventTrigger::OnHealthStateChange(NetworkCharacter* character, HealthState state) {
  if (character != Target()) return;
  for (auto& listener : HealthStateChangeListeners) listener.OnHealthStateChanded(state);
}

void NetworkPlayerEventTrigger::OnPlayerTeamChanged(PlayerData* player, uint8_t) {
  // A change of the local player's team passes too, whoever this hero is. Listeners therefore get
  // this hero's own team, not the one in the event.
  if (player != Target()->Data() && !player->IsControlledLocally()) return;
  for (auto& listener : TeamChangeListeners) listener.OnTeamChanged(Target()->TeamID());
}

void NetworkPlayerEventTrigger::OnLocalPlayerTookDamage(const Hit& hit) {
  // Without the first test, a hit with no victim would match a character that has no record.
  if (!hit.victim || hit.victim != Target()->Data()) return;
  for (auto& listener : DamageListenersFromLocalPlayer) listener.OnReceivedDamageFromLocalPlayer(hit.amount);
}

}  // namespace game
