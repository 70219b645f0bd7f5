#pragma once

#include "match/net/NetworkObject.h"
#include "online/data/InventoryContainer.h"

namespace game {

class NetworkCharacter;
class PlayerData;
struct UserDataModel;

// What the host knows of a participant beyond the match: his heroes, and how many keys he can still win. Clients have
// it without content.
class PlayerBackendData : public NetworkObject<PlayerBackendData> {
  DESCRIBED(PlayerBackendData, NetworkObject<PlayerBackendData>)

 public:
  virtual bool IsAI() const { return false; }  // on all peers
  virtual void Fetch();                        // host, once its record has a player id

  Ref<PlayerData> Player() const;
  bool IsFetched = false;
  InventoryContainer<InventoryHero> Heroes{GD::IDs::HERO_IDS};
  int KeyTokens = 0, KeyBoosters = 0, TotalTrophies = 0;

  Shared<InventoryHero> PlayableHero() const;  // the record's, or the first one if that is locked; absent without any
  Ref<NetworkCharacter> CharacterPrefab() const;  // of that hero

  void SetDataManually(const Text& playerName, int keyTokens, int keyBoosters,
                       const List<Shared<InventoryHero>>& heroes);  // absent: they stay

 private:
  void TakeOwnData();
  void AskBackend();
  void TakeData(const UserDataModel& user, const InventoryContainer<InventoryHero>& heroes,
                const InventoryContainer<InventoryBooster>& boosters);
  void TakeDefaults();

  mutable Ref<PlayerData> m_Player;
};

}  // namespace game
