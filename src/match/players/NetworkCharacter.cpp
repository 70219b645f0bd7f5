/*
 * Keeps a character's replicated state and links it to its hero and its player's record. The host
 * holds exact values and shares them rounded; on clients the sync callbacks call the same setters
 * within Hook::Apply, so the same events are raised there. The controller id is the key to the
 * rest: it selects the input that steers the hero and the record that supplies team, level and
 * hitpoints. Damage is told to all peers by net id and becomes a Hit again on each.
 */
#include "match/players/NetworkCharacter.h"

#include "engine/world/Clock.h"
#include "engine/world/Object.h"
#include "foundation/core/Tools.h"
#include "foundation/math/MathX.h"
#include "match/net/Hook.h"
#include "match/net/InputState.h"
#include "match/players/IHero.h"
#include "match/players/ModeEventsBase.h"
#include "match/players/NetworkPlayer.h"
#include "match/players/PlayerBackendData.h"
#include "match/players/PlayerData.h"
#include "match/players/ServerInputManager.h"

namespace game {

REGISTER(NetworkCharacter);

namespace {

// Sends what is left of the exact value; returns by how much that changed.
template <class Compact>
int Share(SyncVar<Compact>& shared, float value) {
  // Compares rounded values, so a move from 50.4 to 50.3 returns 0 and raises no event. The
  // subtraction is done in int, which is why 50 to 49 gives -1 in spite of the unsigned types.
  // Callers clamp first, so that the value fits the compact type.
  Compact former = shared;
  shared = Compact(MathX::RoundToInt(value));
  return shared - former;
}

}  // namespace

void NetworkCharacter::OnFirstFrame() {
  ServerInputManager::OnInputReceived->Add(this, &NetworkCharacter::OnInputReceived);
  // Nothing has changed yet; this tells listeners the state that the character starts with.
  ModeEventsBase::RaiseOnHealthStateChange(this, m_HealthStateCache);
}

void NetworkCharacter::OnDestroying() {
  NetworkObject::OnDestroying();
  // The record can outlast its character and keeps the moment of its end. It may also be gone
  // before, hence the check.
  if (Ref<PlayerData> record = Data()) record->characterDestroyTimestamp = Clock::Now();
}

// ---- Replicated values

float NetworkCharacter::Energy() const { return net::NetworkServer::IsActive() ? m_EnergyUncompressed : m_Energy; }
// The host works with the exact value, a client with the rounded one: 49.6 here is 50 there.
float NetworkCharacter::Stamina() const { return net::NetworkServer::IsActive() ? m_StaminaUncompressed : m_Stamina; }
float NetworkCharacter::Health() const { return net::NetworkServer::IsActive() ? m_HealthUncompressed : m_Health; }

void NetworkCharacter::SetEnergy(float value) {
  if (Hook::AssignError()) return;
  // The exact value is kept so that small steps add up: from 10, two gains of 0.3 make 10.6, which
  // is shared as 11. Starting from the rounded value each time, it would stay at 10 for ever.
  m_EnergyUncompressed = MathX::Clamp(value, 0, 100);
  if (int delta = Share(m_Energy, m_EnergyUncompressed)) ModeEventsBase::RaiseOnEnergyChange(this, m_Energy, delta);
}

void NetworkCharacter::SetStamina(float value) {
  if (Hook::AssignError()) return;
  m_StaminaUncompressed = MathX::Clamp(value, 0, 100);
  if (int delta = Share(m_Stamina, m_StaminaUncompressed)) ModeEventsBase::RaiseOnStaminaChange(this, m_Stamina, delta);
}

void NetworkCharacter::SetHealth(float value) {
  if (Hook::AssignError()) return;
  // Kept as given, unlike energy and stamina, and clamped only for sharing: -12.5 stays on the
  // host while clients get 0.
  m_HealthUncompressed = value;
  if (int delta = Share(m_Health, MathX::Clamp(value, 0, UINT16_MAX)))
    ModeEventsBase::RaiseOnHealthChange(this, m_Health, delta);
}

void NetworkCharacter::SetHealthState(game::HealthState state) {
  // Setting the same state again does nothing, so the timestamp stays that of the real change.
  if (Hook::AssignError() || state == m_HealthStateCache) return;
  m_HealthStateCache = state;
  m_HealthState = state;
  HealthStateTimestamp = Clock::Now();
  // Only the unconscious can be revived. The revival ends before the new state is announced, so
  // listeners don't meet a healthy or dead character that is still being revived.
  if (state != game::HealthState::Unconscious) SetIsBeingRevived(false);
  ModeEventsBase::RaiseOnHealthStateChange(this, state);
}

void NetworkCharacter::SetIsBeingRevived(bool value) {
  if (Hook::AssignError() || value == m_IsBeingRevived) return;
  m_IsBeingRevived = value;
  ModeEventsBase::RaiseOnIsBeingRevivedChange(this, value);
}

void NetworkCharacter::SetControllerID(uint8_t id) {
  // The stored record needs no reset here, as Data() drops one whose controller id no longer fits.
  if (Hook::AssignError() || id == m_ControllerId) return;
  m_ControllerId = id;
  ModeEventsBase::RaiseOnControllerAssigned(this);
}

void NetworkCharacter::OnControllerIdSync(uint8_t value) {
  // Takes the ordinary setter, as the callbacks below do, so that a client raises its events in
  // the same way as the host.
  Hook::Apply([&] { SetControllerID(value); });
}
void NetworkCharacter::OnEnergySync(uint8_t value) {
  Hook::Apply([&] { SetEnergy(value); });
}
void NetworkCharacter::OnStaminaSync(uint8_t value) {
  Hook::Apply([&] { SetStamina(value); });
}
void NetworkCharacter::OnHealthSync(uint16_t value) {
  Hook::Apply([&] { SetHealth(value); });
}
void NetworkCharacter::OnHealthStateSync(game::HealthState value) {
  Hook::Apply([&] { SetHealthState(value); });
}
void NetworkCharacter::OnIsBeingRevivedSync(bool value) {
  Hook::Apply([&] { SetIsBeingRevived(value); });
}

// ---- Its hero and its player

void NetworkCharacter::SetControllerEnabled(bool value) {
  if (value == m_ControllerEnabled) return;
  m_ControllerEnabled = value;
  // From now on OnInputReceived ignores what comes in, so a direction or button held at this
  // moment would otherwise stay in force.
  if (IHero* hero = Body(); hero && !value) hero->Controls().ResetInput();
}

void NetworkCharacter::OnInputReceived(InputController* input) {
  // Every character hears the input of all controllers and picks out its own by the id.
  if (input->ControllerId != m_ControllerId || !m_ControllerEnabled || IgnoreNetworkInput || !Body()) return;
  const InputMessage& message = input->Message;
  InputState& state = Body()->Controls();
  state.Dive.Receive(message.HasFlag(PackedInput::Dive));
  state.Jump.Receive(message.HasFlag(PackedInput::Jump));
  state.Lift.Receive(message.HasFlag(PackedInput::Lift));
  state.Hit.Receive(message.HasFlag(PackedInput::Hit));
  state.Super.Receive(message.HasFlag(PackedInput::Super));
  state.Aim.Receive(message.HasFlag(PackedInput::Aim));
  state.Horizontal = message.HoriMove;
  state.Vertical = message.VertMove;
  // The message that lets go of the aim leaves the old direction standing: after aiming at (0.8,
  // 0.6), a release with (0, 0) keeps (0.8, 0.6) for the step that acts on it.
  if (state.Aim.State && !message.HasFlag(PackedInput::Aim)) return;  // no step has seen yet where he aimed
  state.AimHorizontal = message.HoriAim;
  state.AimVertical = message.VertAim;
}

IHero* NetworkCharacter::Body() const {
  // Searched for on first use and then kept; while the object has no hero, each call looks again
  // and returns null.
  if (!m_Body) m_Body = GetObject()->Get<IHero>();
  return m_Body.Get();
}

Ref<Hero> NetworkCharacter::Hero() const {
  IHero* body = Body();
  return body ? body->AsHero() : nullptr;
}

Ref<PlayerData> NetworkCharacter::Data() const {
  // The stored record is replaced when it is missing, on its way out, or now belongs to another
  // controller.
  if (!m_Data || m_Data->IsBeingDestroyed() || m_Data->ControllerID() != m_ControllerId)
    m_Data = PlayerData::FindByController(m_ControllerId, true);
  return m_Data;
}

bool NetworkCharacter::IsControlledLocally() const {
  Ref<PlayerData> local = NetworkPlayer::HasLocal() ? (*NetworkPlayer::Local)->Data() : nullptr;
  // False as long as the local player has no record.
  return local && local->ControllerID() == m_ControllerId;
}

// Without a record the numbers below are 0, which can't be told from a real 0.
uint16_t NetworkCharacter::Hitpoints() const { return HasData() ? m_Data->Hitpoints() : 0; }
uint8_t NetworkCharacter::TeamID() const { return HasData() ? m_Data->TeamID() : 0; }
uint8_t NetworkCharacter::Level() const { return HasData() ? m_Data->Level() : 0; }
bool NetworkCharacter::IsAI() const { return HasData() && m_Data->Backend()->IsAI(); }
Shared<HeroConfig> NetworkCharacter::Config() const { return HasData() ? m_Data->HeroConfig : nullptr; }
// Needs a record to write to, whereas Config() copes without one.
void NetworkCharacter::SetConfig(Shared<HeroConfig> config) { Data()->HeroConfig = config; }

// ---- Reports to all

void NetworkCharacter::TellDamage(const PlayerData& attacker, const DamageInfo& damage) {
  // Clamped before the cast, which cuts off the fraction: 12.9 is told as 12, a negative value as
  // 0.
  uint16_t value = uint16_t(MathX::Clamp(damage.value, 0, UINT16_MAX));
  RpcDamageReceivedNotification.Everywhere(attacker.NetId(), value, damage.damageType, damage.damageFlags);
}

void NetworkCharacter::OnDamageNotification(uint32_t aggressorNetId, uint16_t damage, DamageType type,
                                            DamageFlags flags) {
  // The victim is this character's own record, so only the attacker's id has to travel.
  Hit hit{PlayerData::Find(aggressorNetId), Data(), type, flags, damage};
  // A hit whose attacker can't be found on this peer is dropped, not passed on with a gap as
  // knock-outs are.
  if (!hit.attacker) return;
  if (Ref<NetworkCharacter> character = hit.attacker->Character(); character && character->IsControlledLocally())
    ModeEventsBase::RaiseOnLocalPlayerTookDamage(hit);
  ModeEventsBase::RaiseOnPlayerTookDamage(hit);
}

void NetworkCharacter::OnChatSay(uint16_t id) { Tools::SafeInvoke(OnChatSaid, id); }

}  // namespace game
