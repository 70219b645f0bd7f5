#pragma once

#include <filesystem>

#include "engine/base/Value.h"
#include "foundation/core/Engine.h"

namespace game::tessel {

class LocalBackend;

// In backend/bans.json: a list of these.
struct Ban {
  DESCRIBED(Ban)
  FIELD(player, Text);    // his id
  FIELD(until, UtcTime);  // without it for ever
  FIELD(message, Text);   // to him
};

// Who may not play. The file's bans are written into the records of those who are there, and told to them at once. What
// the records say holds, also while the file can't be read.
class BanList {
 public:
  explicit BanList(LocalBackend& backend) : m_Backend(backend) {}

  void Watch();
  bool Apply(const Text& userId);  // what the file says of him; whether it could be stored
  bool IsBanned(const Text& userId) const;
  bool Refuses(const Text& userId, const ClassInfo& request) const;

 private:
  void Read();
  void TellOfMistakes(const Value& file) const;
  void TakeOut(const Text& userId);

  LocalBackend& m_Backend;
  std::pair<std::filesystem::file_time_type, bool> m_Seen;  // when it was written, and whether it could be read
  std::optional<List<Ban>> m_Bans;  // none until the file could be read, or is known to be missing
  List<Ban> m_Former;               // before that, by the players' records
  double m_NextLook = 0;
};

}  // namespace game::tessel
