/*
 * Writes the bans of a file into the records of the players they name, and tells them. Watch looks
 * for a changed file about once a second and applies it to those who are logged in; whoever is
 * away gets his bans when he arrives. KeepBans makes the one BanList that both hooks share.
 */
#include "backend/local/LocalBackend.h"
#include "backend/protocol/PushMessages.h"
#include "engine/base/Json.h"

namespace game::tessel {

// In backend/bans.json: a list of these.
struct Ban {
  DESCRIBED(Ban)
  FIELD(player, Text);    // his id
  FIELD(until, UtcTime);  // without it for ever
  FIELD(message, Text);   // to him
};
REGISTER(Ban);

namespace {

constexpr const char* kFile = "backend/bans.json";
constexpr int kLargestFile = 1'024 * 1'024;
constexpr double kPause = 1;                         // s
// Takes the place of a zero until in the records, where it is an end like any other.
constexpr int64_t kNeverEnds = 253'402'300'799'000;  // the year 9999

// Writes the file's bans into the records of those who are there, and tells them at once.
class BanList {
 public:
  explicit BanList(LocalBackend& backend) : m_Backend(backend) {}

  void Watch() {
    if (Time::time() < m_NextLook) return;
    m_NextLook = Time::time() + kPause;
    std::error_code missing;
    auto written = std::filesystem::last_write_time(Files::DataFolder() / kFile, missing);
    const auto age = std::filesystem::file_time_type::clock::now() - written;
    if (!missing && age >= age.zero() && age < std::chrono::seconds(1)) return;  // perhaps only half of it is there
    // Comes after the test of the age, so that a file passed over as too fresh still counts as
    // changed at the next look.
    if (std::exchange(m_Written, written) == written) return;
    List<Ban> former = m_Bans;
    try {
      m_Bans = missing ? List<Ban>() : FromJson<List<Ban>>(Files::ReadText(kFile, kLargestFile));
    } catch (const std::exception& fault) {
      return Logger::WarningFormat("{0} is passed over, and the former bans hold: {1}", kFile, fault.what());
    }
    // The former list is gone through too, so that somebody taken out of the file loses his
    // records. Who is in both is applied twice, and the second time finds nothing to change.
    for (const List<Ban>& bans : {former, m_Bans})
      for (const Ban& ban : bans)
        if (m_Backend.sessions.IsLoggedIn(ban.player)) Apply(ban.player);
  }

  void Apply(const Text& userId) {
    auto records = List<Shared<UserBanRecord>>::Empty();
    for (const Ban& ban : m_Bans)
      if (ban.player == userId)
        records.Add(
            Shared<UserBanRecord>::Make(UserBanRecord{0, ban.until.ms ? ban.until.ms : kNeverEnds, ban.message}));
    // Without a difference there is neither a transaction nor a message, so each arrival may call
    // this. The user must exist.
    if (ToJson(m_Backend.users.Look(userId)->data->banRecords) == ToJson(records)) return;
    m_Backend.Transact("a ban", [&] {
      LocalUser& user = *m_Backend.users.Find(userId);
      user.data->banRecords = records;
      m_Backend.sessions.Push(userId, CombinedDataMessage{.serverUtc = Time::UtcNow(), .userData = user.data});
      return true;
    });
  }

 private:
  LocalBackend& m_Backend;
  std::filesystem::file_time_type m_Written{};
  List<Ban> m_Bans;
  double m_NextLook = 0;
};

}  // namespace

void KeepBans(LocalBackend& backend) {
  // The hooks hold it together, so it lives as long as either of them.
  auto bans = std::make_shared<BanList>(backend);
  backend.OnUpdate.Add(&backend, [bans] { bans->Watch(); });
  backend.sessions.OnArrived.Add(&backend, [bans](const Text& userId) { bans->Apply(userId); });
}

}  // namespace game::tessel
