#include "backend/local/store/SharedStore.h"

#include "backend/local/LocalBackend.h"
#include "backend/local/accounts/RemoteFiles.h"
#include "engine/base/DeviceFault.h"

namespace game::tessel {
namespace {

using Path = Files::Path;

const Path kStore = LocalBackend::kStore, kCopy = "backend/copy.sqlite";
constexpr const char* kWrittenByHand[] = {"backend/bans.json", kNewDevices, "backend/remote_settings.json",
                                          "backend/remote_actions.json"};

bool Has(const Path& folder, const Path& file) {
  std::error_code none;
  return exists(folder / file, none);
}

bool IsInUse(const Path& lock) {
  try {
    const FileLock probe(lock);
    return false;
  } catch (const DeviceFault& fault) { return fault.trouble == DeviceTrouble::InUse; }
}

// A game may play on meanwhile. A shared backend of an earlier version would go on to serve accounts that stay behind.
void RefuseWhileShared(const Path& usualFolder) {
  if (IsInUse((usualFolder / kStore).string() + "-lock") && !IsInUse(usualFolder / "game-lock"))
    throw DeviceFault(DeviceTrouble::InUse, "Another backend still uses " + (usualFolder / kStore).string() + ".");
}

void RemoveCopy() {
  for (const char* end : {"", "-journal", "-wal", "-shm", "-lock"})
    std::filesystem::remove(Files::DataFolder() / (kCopy.string() + end));
}

// A player's own backend has asked for no key. Whoever knows his device's id or his token from elsewhere must not be
// the first here.
void TrustOwner(const SharedStoreOwner& owner) {
  Database store(kCopy);
  if (owner.key.IsEmpty()) return;
  LocalUsers users(store);
  auto trust = [&](LocalUser& user, LocalUsers::Identity identity) {
    if (Bytes& keys = users.KeysOf(user, identity); keys.IsEmpty()) keys = owner.key;
  };
  store.Begin();
  if (LocalUser* guest = users.FindBy(&UserAccountInfo::androidId, owner.deviceId))
    trust(*guest, &UserAccountInfo::androidId);
  if (LocalUser* last = users.Find(owner.playerId))
    for (LocalUsers::Identity identity : LocalUsers::kIdentities)
      if (!(*last->account.*identity).IsEmpty()) trust(*last, identity);
  users.SaveChanged();
  store.Commit();
}

}  // namespace

void TakeSharedStore(const Path& usualFolder, const SharedStoreOwner& owner) {
  if (Has(Files::DataFolder(), kStore) || !Has(usualFolder, kStore)) return;
  RefuseWhileShared(usualFolder);
  Database::MakeFolder(kStore.parent_path());
  const FileLock lock(kStore.string() + "-lock");  // of two that begin at once, one does it
  RemoveCopy();
  Database::Copy(usualFolder / kStore, kCopy);
  TrustOwner(owner);
  for (const char* file : kWrittenByHand)
    if (Has(usualFolder, file) && !Has(Files::DataFolder(), file)) Files::Write(file, Files::Read(usualFolder / file));
  std::filesystem::rename(Files::DataFolder() / kCopy, Files::DataFolder() / kStore);  // with it all is done
  RemoveCopy();
  Log::Info("This backend begins with a copy of the accounts in " + usualFolder.string() + ".");
}

void TellOfAccountsLeftBehind(const Path& usualSharedFolder) {
  constexpr Database::Sql kAccounts = "SELECT 1 FROM users LIMIT 1";
  if (Database::HasAny(kStore, kAccounts) || !Database::HasAny(usualSharedFolder / kStore, kAccounts)) return;
  Log::Info(
      Format("This backend has no accounts yet, but there are some in {0}. If your friends are to keep those, end it, "
             "and before you start it again:\n\n"
             "mv '{1}/backend' '{1}/backend.empty'\n"
             "cp -a '{0}/backend' '{1}'\n",
             usualSharedFolder.string(), Files::DataFolder().string()));
}

}  // namespace game::tessel
