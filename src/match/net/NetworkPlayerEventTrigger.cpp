/*
 * Passes match-wide events on to the listeners of a single hero. OnCreate subscribes to the static
 * events of ModeEventsBase, which report on everybody, so each handler first compares the subject
 * with Target() and drops what concerns others. Listeners that are there when the hero becomes
 * ready get the present values once from TellAll; after that they hear changes only. Hero() and
 * Target() are looked up among the parents on first use and then kept.
 */
#include "match/net/NetworkPlayerEventTrigger.h"

#include "match/hero/Hero.h"
#include "match/net/NetworkCharacter.h"
#include "match/rules/ModeEventsBase.h"
#include "match/rules/PlayerData.h"

namespace game {

REGISTER(NetworkPlayerEventTrigger);

void NetworkPlayerEventTrigger::OnCreate() {
  ModeEventsBase::OnEnergyChanged->Add(this, &NetworkPlayerEventTrigger::OnEnergyChange);
  ModeEventsBase::OnHealthChanged->Add(this, &NetworkPlayerEventTrigger::OnHealthChange);
  ModeEventsBase::OnHealthStateChange->Add(this, &NetworkPlayerEventTrigger::OnHealthStateChange);
  ModeEventsBase::OnPlayerTeamChanged->Add(this, &NetworkPlayerEventTrigger::OnTeamChange);
  ModeEventsBase::OnLocalPlayerTookDamage->Add(this, &NetworkPlayerEventTrigger::OnDamage);
}

void NetworkPlayerEventTrigger::OnFirstFrame() { Start(TellAll()); }

Routine NetworkPlayerEventTrigger::TellAll() {
  co_await Until([this] { return Hero() && Hero()->IsReady(); });
  NetworkCharacter& character = *Target();
  // A delta of 0 marks a present value rather than a change. The casts cut off fractions, so an
  // energy of 87.9 is told as 87.
  for (auto& listener : EnergyChangeListeners) listener.OnEnergyChanged(uint8_t(character.Energy()), 0);
  for (auto& listener : HealthChangeListeners) listener.OnHealthChanded(uint16_t(character.Health()), 0);
  for (auto& listener : TeamChangeListeners) listener.OnTeamChanged(character.TeamID());
  for (auto& listener : HealthStateChangeListeners) listener.OnHealthStateChanded(character.HealthState());
}

Ref<Hero> NetworkPlayerEventTrigger::Hero() const {
  // Only a hero that was found is kept; while there is none, each call searches again, which the
  // wait in TellAll relies on.
  if (!m_hero) m_hero = GetInParents<game::Hero>();
  return m_hero;
}

Ref<NetworkCharacter> NetworkPlayerEventTrigger::Target() const {
  if (!m_target) m_target = GetInParents<NetworkCharacter>();
  return m_target;
}

void NetworkPlayerEventTrigger::OnEnergyChange(NetworkCharacter* character, uint8_t energy, int delta) {
  if (Target() == character)
    for (auto& listener : EnergyChangeListeners) listener.OnEnergyChanged(energy, delta);
}

void NetworkPlayerEventTrigger::OnHealthChange(NetworkCharacter* character, uint16_t health, int delta) {
  if (Target() == character)
    for (auto& listener : HealthChangeListeners) listener.OnHealthChanded(health, delta);
}

void NetworkPlayerEventTrigger::OnHealthStateChange(NetworkCharacter* character, HealthState state) {
  if (Target() == character)
    for (auto& listener : HealthStateChangeListeners) listener.OnHealthStateChanded(state);
}

void NetworkPlayerEventTrigger::OnTeamChange(PlayerData* player, uint8_t) {
  // A change of the local player's own team passes for every hero, since it may turn friend into
  // foe. The listeners then get the team of this hero, not the one in the event.
  if (Target() && (Target()->Data() == player || player->IsControlledLocally()))
    for (auto& listener : TeamChangeListeners) listener.OnTeamChanged(Target()->TeamID());
}

void NetworkPlayerEventTrigger::OnDamage(PlayerData*, PlayerData* victim, uint16_t damage, DamageType, DamageFlags) {
  // Data() can be null, so without the check of victim two nulls would count as a match.
  if (Target() && victim && Target()->Data() == victim)
    for (auto& listener : DamageListenersFromLocalPlayer) listener.OnReceivedDamageFromLocalPlayer(damage);
}

}  // namespace game
