#pragma once

#include "engine/storage/Files.h"
#include "models/InventoryItem.h"
#include "models/UserDataModel.h"

namespace game::tessel {

// All that the backend knows of a player.
struct LocalUser {
  DESCRIBED(LocalUser)
  FIELD(account, Shared<UserAccountInfo>) = Fresh;
  FIELD(data, Shared<UserDataModel>) = Fresh;
  FIELD(inventory, Shared<UserInventoryModel>) = Fresh;
  FIELD(lastActiveUtc, int64_t) = 0;
  FIELD(nextRefillUtc, int64_t) = 0;       // of key tokens, for an advertisement
  FIELD(saves, Map<Text, Bytes>) = Fresh;  // what the game keeps here, by its own keys

  // What may be claimed once more.
  FIELD(matchReward, List<Shared<TheoreticalItem>>) = Fresh;
  FIELD(chestBonus, List<Shared<TheoreticalItem>>) = Fresh;

  // On each board, by its name and version; and what it says about the player.
  FIELD(scores, Map<Text, float>) = Fresh;
  FIELD(description, Map<Text, Bytes>) = Fresh;

  const Text& Id() const { return account->id; }
};

// The players, each in a file of his own.
class LocalUsers {
 public:
  explicit LocalUsers(Files::Path folder);

  LocalUser* Find(const Text& id);
  LocalUser* FindBy(Text UserAccountInfo::*identity, const Text& value);
  LocalUser& Create();
  std::vector<LocalUser*> All();

  // Only what is in the file lasts: a change is saved before anybody hears of it, or taken back.
  void Save(LocalUser& user);
  void TakeBack(LocalUser& user);

 private:
  struct Entry {
    LocalUser user;
    std::string saved;
  };
  std::map<std::string, Entry, std::less<>> m_Users;  // by id
  Files::Path m_Folder;
};

}  // namespace game::tessel
