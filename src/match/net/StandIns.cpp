// Just enough of the match's records for heroes without a match.
#include "match/hero/Hero.h"
#include "match/net/NetworkCharacter.h"
#include "match/net/NetworkPlayer.h"
#include "match/rules/PlayerData.h"
#include "models/HeroConfig.h"

namespace game {

REGISTER(NetworkCharacter);

// The setters here store the value as it is given, without limits, and raise none of the
// ModeEventsBase events themselves.
void NetworkCharacter::SetControllerID(uint8_t id) { m_ControllerId = id; }
float NetworkCharacter::Energy() const { return m_EnergyUncompressed; }
void NetworkCharacter::SetEnergy(float value) { m_EnergyUncompressed = value; }
float NetworkCharacter::Stamina() const { return m_StaminaUncompressed; }
void NetworkCharacter::SetStamina(float value) { m_StaminaUncompressed = value; }
float NetworkCharacter::Health() const { return m_HealthUncompressed; }
void NetworkCharacter::SetHealth(float value) { m_HealthUncompressed = value; }
void NetworkCharacter::SetHealthState(game::HealthState state) { m_HealthStateCache = state; }
void NetworkCharacter::SetIsBeingRevived(bool value) { m_IsBeingRevived = value; }
void NetworkCharacter::SetControllerEnabled(bool value) { m_ControllerEnabled = value; }
// Looks on the same object. The class needs its namespace here, because the method of the same
// name hides it.
Ref<Hero> NetworkCharacter::Hero() const { return Get<game::Hero>(); }
// With no record, a NetworkPlayerEventTrigger on such a hero passes on no damage, as a victim
// never equals null.
Ref<PlayerData> NetworkCharacter::Data() const { return {}; }
bool NetworkCharacter::IsControlledLocally() const { return false; }
uint16_t NetworkCharacter::Hitpoints() const { return 100; }
// Everybody is in team 0, so that is what team listeners are told.
uint8_t NetworkCharacter::TeamID() const { return 0; }
uint8_t NetworkCharacter::Level() const { return 0; }
bool NetworkCharacter::IsAI() const { return false; }
// Stays empty even after SetConfig, which drops what it gets. Callers have to check for null.
Shared<HeroConfig> NetworkCharacter::Config() const { return {}; }
void NetworkCharacter::SetConfig(Shared<HeroConfig>) {}
// Follows no controller, whatever id SetControllerID has stored.
bool NetworkCharacter::IsListeningToController(uint8_t) const { return false; }
void NetworkCharacter::OnInputReceived(const InputMessage&) {}
void NetworkCharacter::OnCreate() {}
void NetworkCharacter::OnDestroying() {}
// Synced values arrive without any effect beyond the values themselves. The bodies must exist all
// the same, because the class declares these methods and whatever refers to them has to link.
void NetworkCharacter::OnControllerIdSync(uint8_t) {}
void NetworkCharacter::OnEnergySync(uint8_t) {}
void NetworkCharacter::OnStaminaSync(uint8_t) {}
void NetworkCharacter::OnHealthSync(uint16_t) {}
void NetworkCharacter::OnHealthStateSync(game::HealthState) {}
void NetworkCharacter::OnIsBeingRevivedSync(bool) {}
void NetworkCharacter::OnDamageNotification(uint32_t, uint16_t, DamageType, DamageFlags) {}
void NetworkCharacter::OnChatSay(uint16_t) {}

// Null as for the character, so neither leads to a PlayerData.
Ref<PlayerData> NetworkPlayer::Data() const { return {}; }
void NetworkPlayer::OnCreate() {}
void NetworkPlayer::OnFirstFrame() {}
void NetworkPlayer::OnDestroying() {}
void NetworkPlayer::OnStartLocalPlayer() {}

// These empty overrides don't call their base class, so nothing the base would do in them happens.
void PlayerData::Initialize() {}
void PlayerData::OnInitialized() {}
void PlayerData::NetworkDestroy() {}
void PlayerData::OnFirstFrame() {}
void PlayerData::OnDestroying() {}
// The way back from the record to a player is null too.
Ref<NetworkPlayer> PlayerData::NetPlayer() const { return {}; }

}  // namespace game
