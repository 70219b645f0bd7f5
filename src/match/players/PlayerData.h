#pragma once

#include "foundation/core/StackedFloatDictionary.h"
#include "match/net/Hook.h"
#include "match/net/NetworkObject.h"

namespace game {

class NetworkCharacter;
class NetworkPlayer;
class PlayerBackendData;
struct HeroConfig;

// One participant of the match, human, bot or clone, on all peers. The host writes it; most changes are announced
// through ModeEventsBase.
class PlayerData : public NetworkObject<PlayerData> {
  DESCRIBED(PlayerData, NetworkObject<PlayerData>)

 public:
  static inline PerWorld<Registry<PlayerData>> Created;  // those that take part, in the order in which they joined

  // None for an empty id and for 0.
  static Ref<PlayerData> FindById(const Text& playerID, bool includeIgnored = false);
  static Ref<PlayerData> FindByController(uint8_t controllerId, bool includeIgnored = false);

  bool IsIgnored() const { return m_isIgnored; }  // not one of the players, but a clone
  void SetIsIgnored(bool value);
  bool IsReady() const { return m_isReady; }
  void SetIsReady(bool value) { Assign(m_isReady, value); }
  Text PlayerName() const { return IsNamed() ? m_playerName : m_playerID; }
  bool IsNamed() const { return !m_playerName->IsEmpty(); }  // a newcomer plays before he has a name
  void SetPlayerName(const Text& name) { Assign(m_playerName, name); }
  const Text& PlayerID() const { return m_playerID; }
  void SetPlayerID(const Text& id);
  const Text& HeroId() const { return m_heroId; }
  void SetHeroId(const Text& id);  // a locked one is replaced
  const Text& TicketID() const { return m_ticketID; }
  void SetTicketID(const Text& id);
  uint8_t ControllerID() const { return m_controllerID; }  // 0 = none
  void SetControllerID(uint8_t id) { Assign(m_controllerID, id); }
  uint8_t TeamID() const { return m_teamID; }  // 0 = no team
  void SetTeamID(uint8_t id);
  float Score() const { return m_score; }
  void SetScore(float score);
  uint16_t Hitpoints() const { return m_hitpoints; }
  void SetHitpoints(uint16_t value) { Assign(m_hitpoints, value); }
  uint16_t Attack() const { return m_attack; }
  void SetAttack(uint16_t value);
  uint8_t Level() const { return m_Level; }
  void SetLevel(uint8_t value) { Assign(m_Level, value); }
  int Trophies() const { return m_Trophies; }
  void SetTrophies(int value) { Assign(m_Trophies, value); }

  StackedFloatDictionary AttackMultipliers{1};
  float AttackValue = 0;  // attack x multipliers; each peer's own
  Shared<game::HeroConfig> HeroConfig;
  double characterDestroyTimestamp = -1;  // game time
  double leftAt = 0;                      // game time; of one who isn't connected
  bool hasLeft = false;                   // by himself: he hasn't lost his line

  bool Connected() const { return m_Connected; }
  void SetConnected(bool value);
  Ref<NetworkPlayer> NetPlayer() const;  // with the same player id
  bool HasNetPlayer() const { return bool(NetPlayer()); }
  Ref<NetworkCharacter> Character() const;  // with the same controller id
  bool HasCharacter() const { return bool(Character()); }
  Ref<PlayerBackendData> Backend() const;
  bool IsControlledLocally() const;

  void TakePlaceOf(PlayerData& former);  // host: who goes leaves him side and points

  void UpdateHeroProperties();  // host: from the player's hero in its present state
  void CheckIfPlayerIsReady();

  void Initialize() override;
  void OnInitialized() override;
  void NetworkDestroy() override;
  void OnFirstFrame() override;
  void OnDestroying() override;

 private:
  template <class T>
  static void Assign(SyncVar<T>& variable, const T& value) {
    if (!Hook::AssignError()) variable = value;
  }
  void OnIsIgnoredChange(bool value);
  void OnPlayerIdChange(const Text& value);
  void OnTeamIdChange(uint8_t value);
  void OnScoreChange(float value);
  void OnPlayerIdAssigned(NetworkPlayer* player);
  void UpdateAttackValue(float multiplier) { AttackValue = m_attack * multiplier; }

 public:
  SyncList<Text> skins{this};
  SyncList<Text> ragdollActions{this};

 private:
  SyncVar<bool> m_isIgnored{this, &PlayerData::OnIsIgnoredChange};
  SyncVar<bool> m_isReady{this};
  SyncVar<Text> m_playerName{this};
  SyncVar<Text> m_playerID{this, &PlayerData::OnPlayerIdChange};
  SyncVar<Text> m_heroId{this};
  SyncVar<Text> m_ticketID{this};
  SyncVar<uint8_t> m_controllerID{this};
  SyncVar<uint8_t> m_teamID{this, &PlayerData::OnTeamIdChange};
  SyncVar<float> m_score{this, &PlayerData::OnScoreChange};
  SyncVar<uint16_t> m_hitpoints{this};
  SyncVar<uint16_t> m_attack{this};
  SyncVar<uint8_t> m_Level{this};
  SyncVar<int> m_Trophies{this};

  bool m_Connected = false;
  bool m_HasBegun = false;
  mutable Ref<NetworkPlayer> m_NetPlayer;
  mutable Ref<NetworkCharacter> m_Character;
  mutable Ref<PlayerBackendData> m_Backend;
};

}  // namespace game
