#pragma once

#include "match/net/NetworkObject.h"
#include "match/players/DamageInfo.h"
#include "match/players/HealthState.h"

namespace game {

class Hero;
class InputController;
class PlayerData;
struct HeroConfig;
struct IHero;

// A hero's vitals on all peers, and its link to its player's input. The host keeps exact numbers and sends compact
// ones; on every peer a change raises the same event of the match.
class NetworkCharacter : public NetworkObject<NetworkCharacter> {
  DESCRIBED(NetworkCharacter, NetworkObject<NetworkCharacter>)

 public:
  uint8_t ControllerID() const { return m_ControllerId; }  // the same as its player record's; 0 = none
  void SetControllerID(uint8_t id);
  float Energy() const;  // 0..100, as Stamina
  void SetEnergy(float value);
  float Stamina() const;
  void SetStamina(float value);
  float Health() const;
  void SetHealth(float value);
  game::HealthState HealthState() const { return m_HealthStateCache; }
  void SetHealthState(game::HealthState state);
  bool IsBeingRevived() const { return m_IsBeingRevived; }
  void SetIsBeingRevived(bool value);
  double HealthStateTimestamp = 0;  // game time of the last change on this peer

  bool ControllerEnabled() const { return m_ControllerEnabled; }  // input counts only then; each peer's own
  void SetControllerEnabled(bool value);
  bool IgnoreNetworkInput = false;  // bots play alone

  Ref<game::Hero> Hero() const;
  Ref<PlayerData> Data() const;  // the record with the same controller id
  bool HasData() const { return bool(Data()); }
  virtual bool IsControlledLocally() const;
  // Of its record. A hero can move before that is there, and for a moment after its player left.
  virtual uint16_t Hitpoints() const;
  virtual uint8_t TeamID() const;
  virtual uint8_t Level() const;
  virtual bool IsAI() const;
  virtual Shared<HeroConfig> Config() const;
  virtual void SetConfig(Shared<HeroConfig> config);

  void TellDamage(const PlayerData& attacker, const DamageInfo& damage);  // host: all peers

  Callback<uint16_t> OnChatSaid;

  void OnFirstFrame() override;
  void OnDestroying() override;

 private:
  void OnControllerIdSync(uint8_t value);
  void OnEnergySync(uint8_t value);
  void OnStaminaSync(uint8_t value);
  void OnHealthSync(uint16_t value);
  void OnHealthStateSync(game::HealthState value);
  void OnIsBeingRevivedSync(bool value);
  void OnInputReceived(InputController* input);
  void OnDamageNotification(uint32_t aggressorNetId, uint16_t damage, DamageType type, DamageFlags flags);
  void OnChatSay(uint16_t id);

  SyncVar<uint8_t> m_ControllerId{this, &NetworkCharacter::OnControllerIdSync};
  SyncVar<uint8_t> m_Energy{this, &NetworkCharacter::OnEnergySync};
  SyncVar<uint8_t> m_Stamina{this, &NetworkCharacter::OnStaminaSync};
  SyncVar<uint16_t> m_Health{this, &NetworkCharacter::OnHealthSync};
  SyncVar<game::HealthState> m_HealthState{this, &NetworkCharacter::OnHealthStateSync};
  SyncVar<bool> m_IsBeingRevived{this, &NetworkCharacter::OnIsBeingRevivedSync};

  float m_EnergyUncompressed = 0, m_StaminaUncompressed = 0, m_HealthUncompressed = 0;
  game::HealthState m_HealthStateCache = game::HealthState::Healthy;
  bool m_ControllerEnabled = false;
  IHero* Body() const;

  mutable Ref<IHero> m_Body;
  mutable Ref<PlayerData> m_Data;

 public:
  ClientRpc<uint32_t, uint16_t, DamageType, DamageFlags> RpcDamageReceivedNotification{
      this, "RpcDamageReceivedNotification", &NetworkCharacter::OnDamageNotification, net::Unreliable};
  ClientRpc<uint16_t> RpcChatSay{this, "RpcChatSay", &NetworkCharacter::OnChatSay};
};

}  // namespace game
