/*
 * Keeps banned players out by a file that the host edits while the backend runs. Watch looks at it
 * about once a second: Read takes in a changed file, and Apply writes each player's bans into his
 * record and the table of the banned. IsBanned and Refuses judge by these records and not by the
 * file. Watch also hides the banned from the rankings and takes them out of queues and idle
 * groups. KeepBans hooks Watch into the updates and Apply into arrivals.
 */
#include "backend/local/accounts/BanList.h"

#include <fstream>

#include "backend/local/LocalBackend.h"
#include "backend/local/boards/Rankings.h"
#include "backend/local/matches/LocalTickets.h"
#include "backend/local/social/LocalGroups.h"
#include "backend/local/social/VoiceGuests.h"
#include "backend/protocol/Accounts.h"
#include "backend/protocol/CloudSaves.h"
#include "backend/protocol/DirectMessages.h"
#include "backend/protocol/Feeds.h"
#include "backend/protocol/Friends.h"
#include "backend/protocol/Leaderboards.h"
#include "backend/protocol/Rooms.h"
#include "engine/base/Json.h"

namespace game::tessel {

REGISTER(Ban);

namespace {

constexpr const char* kFile = "backend/bans.json";
constexpr int kLargestFile = 1'024 * 1'024;
constexpr double kPause = 1;                         // s
// Stands in the records for a ban without an end. IsBanned compares the time with endUtc, so a
// zero there would mean that the ban is long over.
constexpr int64_t kNeverEnds = 253'402'300'799'000;  // the year 9999

// With these a game gets as far as its notice, and its player leaves what he is in. What his missions have counted in
// the match that he still plays only his game knows, until he quits: it is kept, and paid once he is back.
bool IsForAll(const ClassInfo& request) {
  // Holds the addresses of the class descriptions, and a request is found by its address. A kind
  // of request that isn't listed is refused to the banned, so a new one stays closed to them until
  // it is added.
  static const std::set<const ClassInfo*> kForAll{&ClassOf<GetCombinedDataRequest>(),
                                                  &ClassOf<LogUserEventRequest>(),
                                                  &ClassOf<LoadCloudSaveRequest>(),
                                                  &ClassOf<CloudSaveRequest>(),
                                                  &ClassOf<RetrieveCloudSaveKeysRequest>(),
                                                  &ClassOf<FetchInboxRequest>(),
                                                  &ClassOf<GetFriendsRequest>(),
                                                  &ClassOf<GetUserSessionsRequest>(),
                                                  &ClassOf<GetLastUserSessionsRequest>(),
                                                  &ClassOf<SubsribeToUserFeedsRequest>(),
                                                  &ClassOf<FetchUserFeedRequest>(),
                                                  &ClassOf<GetLeaderboardRequest>(),
                                                  &ClassOf<GetLeaderboardAroundEntityRequest>(),
                                                  &ClassOf<FetchUserMembershipsRequest>(),
                                                  &ClassOf<LeaveGroupRequest>(),
                                                  &ClassOf<LeaveRoomRequest>(),
                                                  &ClassOf<FetchTicketRequest>(),
                                                  &ClassOf<CancelTicketRequest>(),
                                                  &ClassOf<UnassignTicketRequest>()};
  return kForAll.contains(&request);
}

// Asked anew at each look, so that a player whose ban runs out is back in the rankings without a
// change of the file. A zero until never runs out.
Set<Text> Banned(const List<Ban>& bans) {  // at present
  auto players = Set<Text>::Empty();
  for (const Ban& ban : bans)
    if (ban.until.ms == 0 || Time::UtcNow() < ban.until.ms) players.Add(ban.player);
  return players;
}

// Read needs them too, as somebody who was taken out of the file is found only by what is stored
// of him.
Set<Text> WithRecords(Database& store) {
  auto players = Set<Text>::Empty();
  for (auto rows = store.Query("SELECT user FROM banned"); rows.Next();) players.Add(rows.TextAt(0));
  return players;
}

// Serves the rankings while no file could be read since the start. A player with three records
// gives three bans, which Banned makes one again.
List<Ban> ByTheirRecords(LocalBackend& backend) {
  List<Ban> bans;
  // Earlier versions kept no list of them. But only those with scores are to be hidden from the boards.
  for (auto rows = backend.store.Query("SELECT user FROM banned UNION SELECT user FROM scores"); rows.Next();)
    if (const LocalUser* user = backend.users.Look(rows.TextAt(0)))
      for (const Shared<UserBanRecord>& ban : user->data->banRecords)
        bans.Add({.player = user->Id(), .until = {ban->endUtc}});
  return bans;
}

}  // namespace

// The start belongs to the ban, the end doesn't: with an end of 5000 he is banned at 4999 and free
// at 5000. An unknown id isn't banned.
bool BanList::IsBanned(const Text& userId) const {
  const LocalUser* user = m_Backend.users.Look(userId);
  const int64_t now = Time::UtcNow();
  return user && user->data->banRecords.Find(
                     [=](const Shared<UserBanRecord>& ban) { return ban->startUtc <= now && now < ban->endUtc; });
}

bool BanList::Refuses(const Text& userId, const ClassInfo& request) const {
  return !IsForAll(request) && IsBanned(userId);
}

// Read comes first, so that the steps after it go by the new bans. They run at each look, even if
// the file is unchanged, because bans also end by the clock and players come and go.
void BanList::Watch() {
  if (Time::time() < m_NextLook) return;
  m_NextLook = Time::time() + kPause;
  Read();
  m_Backend.rankings->Hide(Banned(m_Bans ? *m_Bans : m_Former));
  for (const Text& userId : m_Backend.sessions.Players()) {
    if (IsBanned(userId)) TakeOut(userId);
    m_Backend.voices->Review(userId);
  }
}

// A missing file is an empty list and lifts the bans. Any other fault leaves those that hold.
void BanList::Read() {
  std::error_code fault;
  auto written = std::filesystem::last_write_time(Files::DataFolder() / kFile, fault);
  const bool isMissing = fault == std::errc::no_such_file_or_directory;
  const auto age = std::filesystem::file_time_type::clock::now() - written;
  // Returns before m_Seen is touched, so the file still counts as new at the next look. Written
  // 0.4 s ago, it waits; a second later it is read. A time in the future doesn't hold it up.
  if (!fault && age >= age.zero() && age < std::chrono::seconds(1)) return;  // perhaps only half of it is there
  const std::pair seen(written, std::ifstream(Files::DataFolder() / kFile).is_open());  // once it is the backend's own
  // Notes the file before it is parsed, so that a broken one is warned of once for each change and
  // not every second.
  if (std::exchange(m_Seen, seen) == seen) return;
  Value file;
  // m_Bans gets its value only once the whole file has been understood, so a mistake in it leaves
  // the former list complete.
  try {
    if (!isMissing) file = ParseJson(Files::ReadText(kFile, kLargestFile));
    m_Bans = isMissing ? List<Ban>() : FromTree<List<Ban>>(file);
  } catch (const std::exception& mistake) {
    if (!m_Bans) m_Former = ByTheirRecords(m_Backend);
    return Logger::WarningFormat("{0} is passed over, and the former bans hold: {1}", kFile, mistake.what());
  }
  // Collects those who are there, those in the new list and those with stored records, each once.
  // The last are needed to clear the bans that the file no longer has.
  Set<Text> players;
  for (const Text& userId : m_Backend.sessions.Players()) players.Add(userId);
  for (const Ban& ban : *m_Bans) players.Add(ban.player);  // also who is away, should the file break
  for (const Text& userId : WithRecords(m_Backend.store)) players.Add(userId);
  // Stops at the first who can't be stored. Those before him are found unchanged at the next look
  // and cost no second transaction.
  for (const Text& userId : players)
    if (!Apply(userId)) return void(m_Seen = {});  // as on a full disk: the next look tries again
  TellOfMistakes(file);
}

// These bans hold as they are read: nobody comes in because of a word that isn't known.
void BanList::TellOfMistakes(const Value& file) const {
  // Unknown words are sought in the parsed tree, as the bans made from it no longer have them. The
  // sets name each word or id once, however often it occurs.
  Set<Text> words, ids;
  if (const Value::Array* bans = file.AsArray())
    for (const Value& ban : *bans)
      if (const Value::Object* members = ban.AsObject())
        for (const auto& [word, value] : *members)
          if (!ClassOf<Ban>().FindMember(word)) words.Add(word);
  for (const Ban& ban : *m_Bans)
    if (m_Backend.store.Number("SELECT count(*) FROM users WHERE id = ?", {ban.player}) == 0) ids.Add(ban.player.Str());
  if (!words.IsEmpty())
    Logger::WarningFormat(
        "In {0} these words mean nothing: {1}. A ban has \"player\", \"until\" and \"message\". Without \"until\" it "
        "is for ever.",
        kFile, ToJson(words));
  if (!ids.IsEmpty())
    Logger::WarningFormat(
        "In {0} these ids ban nobody, as no player has them: {1}. A player finds his under \"Settings\".", kFile,
        ToJson(ids));
}

// Makes the stored state equal to the file's, and returns false only if storing fails. While no
// list could be read it changes nothing, so the records go on holding.
bool BanList::Apply(const Text& userId) {
  const LocalUser* known = m_Bans ? m_Backend.users.Look(userId) : nullptr;
  if (!known) return true;
  auto records = List<Shared<UserBanRecord>>::Empty();
  for (const Ban& ban : *m_Bans)
    if (ban.player == userId)
      records.Add(Shared<UserBanRecord>::Make(UserBanRecord{0, ban.until.ms ? ban.until.ms : kNeverEnds, ban.message}));
  const bool isListed = m_Backend.store.Number("SELECT count(*) FROM banned WHERE user = ?", {userId}) > 0;
  // The first half is true if he is in the table exactly when he has bans. Listed without any ban
  // gives true != true, so he goes on to the transaction and is deleted there.
  if (isListed != records.IsEmpty() && ToJson(known->data->banRecords) == ToJson(records)) return true;
  // The table and the record change in one transaction, as WithRecords finds by the table whose
  // record may have to be cleared.
  return m_Backend.Transact("a ban", [&] {
    if (records.IsEmpty())
      m_Backend.store.Run("DELETE FROM banned WHERE user = ?", {userId});
    else
      m_Backend.store.Run("INSERT OR IGNORE INTO banned VALUES (?)", {userId});
    LocalUser& user = *m_Backend.users.Find(userId);
    user.data->banRecords = records;
    m_Backend.sessions.Push(userId, CombinedDataMessage{.serverUtc = Time::UtcNow(), .userData = user.data});
    return true;
  });
}

// Nobody waits for him or with him. A match that he plays goes on to its end.
void BanList::TakeOut(const Text& userId) {
  // A ticket that is taken already stays.
  if (LocalTicket* held = m_Backend.tickets->FindOf(userId); held && !held->isTaken) m_Backend.tickets->End(*held);
  for (LocalGroup* group : m_Backend.groups->Of(userId))
    if (!group->room || group->room->state == RoomState::Idle) m_Backend.groups->Leave(*group, userId);
}

// An arriving player is compared with the list again, which costs a transaction only if something
// differs.
void KeepBans(LocalBackend& backend) {
  backend.OnUpdate.Add(&backend, [&] { backend.bans.Watch(); });
  backend.sessions.OnArrived.Add(&backend, [&](const Text& userId) { backend.bans.Apply(userId); });
}

}  // namespace game::tessel
