/*
 * Keeps players' records in memory across requests and writes back those that changed. Load reads
 * a record from the store once and keeps its bytes beside it; Find also marks the player as
 * touched, which Look doesn't. Before a commit, SaveChanged packs the touched players and stores
 * those whose bytes differ. Settle comes after it and either takes over the new bytes or forgets
 * these players.
 */
#include "backend/local/store/LocalUsers.h"

#include "backend/local/Codes.h"
#include "backend/local/store/Database.h"
#include "backend/local/store/Packed.h"
#include "engine/base/DeviceFault.h"

namespace game::tessel {
namespace {

constexpr int kIdLength = 12;
constexpr size_t kMostLoaded = 2'000;

// The place in kIdentities is what gets stored, both in the identities table and in
// LocalUser::keys: androidId is 0, facebookId 2. Reordering that list would give stored links
// another meaning.
int KindOf(LocalUsers::Identity identity) {
  return int(std::ranges::find(LocalUsers::kIdentities, identity) - LocalUsers::kIdentities);
}

LocalUser ReadRecord(std::span<const uint8_t> record) {
  try {
    return Unpack<LocalUser>(record);
  } catch (const Fault& fault) {
    throw DeviceFault(DeviceTrouble::DamagedSave, std::string("A player's record is damaged: ") + fault.what());
  }
}

}  // namespace

REGISTER(Allowance);
REGISTER(LeftPass);
REGISTER(LocalUser);

Shared<PlayerProfileModel> LocalUser::Profile() const {
  return Shared<PlayerProfileModel>::Make(PlayerProfileModel{
      .id = Id(), .displayName = data->displayName, .avatarUrl = data->avatarUrl, .stats = data->stats});
}

bool LocalUser::MayShow(std::string_view avatar) const {
  return avatar.find(':') == avatar.npos || avatar == data->avatarUrl.View();
}

LocalUsers::Entry* LocalUsers::Load(const Text& id) {
  if (auto found = m_Loaded.find(id); found != m_Loaded.end()) return &found->second;
  auto rows = m_Store.Query("SELECT record FROM users WHERE id = ?", {id});
  if (!rows.Next()) return nullptr;
  std::span<const uint8_t> record = rows.BlobAt(0);
  // The bytes are copied, since the span ends with the row. Pointers to other entries stay valid,
  // as an unordered_map doesn't move its elements.
  return &m_Loaded.emplace(id, Entry{ReadRecord(record), {record.begin(), record.end()}}).first->second;
}

const LocalUser* LocalUsers::Look(const Text& id) {
  Entry* entry = Load(id);
  return entry ? &entry->user : nullptr;
}

// The id comes first, since a name may look like anything, another's id included. Its further lines would be indented
// like the commands that a notice of the backend's own names.
Text LocalUsers::NameOf(const Text& id) {
  const LocalUser* user = Look(id);
  if (!user || user->data->displayName.IsEmpty()) return id + " (new)";
  return Format("{0} ({1})", id, user->data->displayName.Replace("\n", "?"));
}

LocalUser* LocalUsers::Find(const Text& id) {
  Entry* entry = Load(id);
  if (!entry) return nullptr;
  m_Touched.GetOrAdd(id);
  return &entry->user;
}

LocalUser* LocalUsers::FindBy(Identity identity, const Text& value) {
  auto rows = m_Store.Query("SELECT user FROM identities WHERE kind = ? AND value = ?", {KindOf(identity), value});
  return rows.Next() ? Find(rows.TextAt(0)) : nullptr;
}

LocalUser& LocalUsers::Create() {
  Text id = FreeCode(kIdLength, [&](const Text& code) { return Load(code) != nullptr; });
  // The saved bytes of a new entry are empty, so SaveChanged finds a difference and inserts the
  // record.
  LocalUser& user = m_Loaded[id].user;
  user.account->id = user.data->id = user.inventory->id = id;
  return *Find(id);
}

// The user must come from Find, or the record would not be saved with its link. If another user
// still has the value, the INSERT fails, since kind and value are the primary key.
void LocalUsers::SetIdentity(LocalUser& user, Identity identity, const Text& value) {
  Text& linked = *user.account.*identity;
  if (linked == value) return;
  user.keys.Remove(KindOf(identity));
  m_Store.Run("DELETE FROM identities WHERE kind = ? AND value = ?", {KindOf(identity), linked});
  if (!value.IsEmpty()) m_Store.Run("INSERT INTO identities VALUES (?, ?, ?)", {KindOf(identity), value, user.Id()});
  linked = value;
}

Bytes& LocalUsers::KeysOf(LocalUser& user, Identity identity) const { return user.keys.GetOrAdd(KindOf(identity)); }

void LocalUsers::SaveChanged() {
  for (auto& [id, written] : m_Touched) {
    const Entry& entry = m_Loaded.at(id);
    written.reserve(entry.saved.size());
    Pack(written, entry.user);
    if (written == entry.saved) continue;
    m_Store.Run("INSERT INTO users VALUES (?1, ?2) ON CONFLICT (id) DO UPDATE SET record = ?2", {id, written});
  }
}

// After a rollback the records in memory may hold changes that the store lacks, so the next Load
// has to read them anew.
void LocalUsers::Settle(bool isCommitted) {
  for (auto& [id, written] : m_Touched)
    if (isCommitted)
      m_Loaded.at(id).saved = std::move(written);
    else
      m_Loaded.erase(id);
  m_Touched.Clear();
  // Pointers from Find and Look end here at the latest.
  if (m_Loaded.size() > kMostLoaded) m_Loaded.clear();
}

}  // namespace game::tessel
