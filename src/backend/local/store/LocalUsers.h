#pragma once

#include "backend/local/Allowance.h"
#include "models/InventoryItem.h"
#include "models/UserDataModel.h"

namespace game::tessel {

class Database;

struct LeftPass {
  DESCRIBED(LeftPass)
  KEY(0, progress, BattlePassPlayerProgress);
  KEY(1, keys, int) = 0;
};

// What the backend knows of a player. It is stored by these keys: a new member takes a new one.
struct LocalUser {
  using Items = List<Shared<TheoreticalItem>>;

  DESCRIBED(LocalUser)
  KEY(0, account, Shared<UserAccountInfo>) = Fresh;
  KEY(1, data, Shared<UserDataModel>) = Fresh;
  KEY(2, inventory, Shared<UserInventoryModel>) = Fresh;
  KEY(3, lastActiveUtc, int64_t) = 0;
  KEY(4, nextRefillUtc, int64_t) = 0;  // of key tokens, for an advertisement
  KEY(5, lastInstanceId, int) = 0;
  KEY(6, lastPost, Bytes);  // on his feed

  // What may be claimed once more.
  KEY(7, matchReward, Items) = Fresh;
  KEY(8, chestBonuses, List<Items>) = Fresh;

  KEY(9, packs, decltype(ShopStorefront::specialPacks)) = Fresh;
  KEY(10, nextPacksUtc, int64_t) = 0;

  KEY(11, leftPass, LeftPass);  // of the season before

  // For what only his game can know.
  KEY(12, matches, Allowance);
  KEY(13, missions, Allowance);
  KEY(14, dayScores, Allowance);
  KEY(15, titles, Allowance);

  // The public halves of those with which his devices must sign, one behind the other, by kind of identity.
  KEY(16, keys, Map<int, Bytes>);
  KEY(17, referrals, Allowance);

  KEY(18, seasonRewards, Items) = Fresh;  // that the last season's end has given, until his game is told

  const Text& Id() const { return account->id; }
  bool HasPlayed() const { return matches.utc > 0; }
  Shared<PlayerProfileModel> Profile() const;
  // Every game that shows a picture asks its address for it, whose owner learns where that player lives. So nobody
  // tells others an address that isn't his account's.
  bool MayShow(std::string_view avatar) const;
};

// The players. What these functions give lasts until the end of the request.
class LocalUsers {
 public:
  using Identity = Text UserAccountInfo::*;
  static constexpr Identity kIdentities[] = {&UserAccountInfo::androidId,   &UserAccountInfo::iosId,
                                             &UserAccountInfo::facebookId,  &UserAccountInfo::customId,
                                             &UserAccountInfo::playGamesId, &UserAccountInfo::gameCenterId};

  explicit LocalUsers(Database& store) : m_Store(store) {}

  LocalUser* Find(const Text& id);        // he is saved or taken back with the request
  const LocalUser* Look(const Text& id);  // for reading only, which is cheaper
  Text NameOf(const Text& id);            // with his id, for the console
  LocalUser* FindBy(Identity identity, const Text& value);
  LocalUser& Create();
  void SetIdentity(LocalUser& user, Identity identity, const Text& value);  // an empty one unlinks
  Bytes& KeysOf(LocalUser& user, Identity identity) const;  // they go with it; empty until a device has signed

  // The end of a transaction.
  void SaveChanged();
  void Settle(bool isCommitted);

 private:
  struct Entry {
    LocalUser user;
    std::vector<uint8_t> saved;
  };
  Entry* Load(const Text& id);

  Database& m_Store;
  std::unordered_map<Text, Entry> m_Loaded;
  Map<Text, std::vector<uint8_t>> m_Touched;  // with what was written of them, if anything
};

}  // namespace game::tessel
