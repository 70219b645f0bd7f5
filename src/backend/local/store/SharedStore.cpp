#include "backend/local/store/SharedStore.h"

#include "backend/local/LocalBackend.h"
#include "engine/base/DeviceFault.h"

namespace game::tessel {
namespace {

using Path = Files::Path;

const Path kStore = LocalBackend::kStore, kCopy = "backend/copy.sqlite";
constexpr const char* kWrittenByHand[] = {"backend/bans.json", "backend/remote_settings.json",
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

// A player's own backend starts no match servers, and mostly knows nobody else. If he has two accounts there, a copy
// too many hurts nobody.
bool WasShared(const Path& usualFolder) {
  return Has(usualFolder, "backend/servers") || Database(kCopy).Number("SELECT count(*) FROM users") > 1;
}

}  // namespace

void TakeSharedStore(const Path& usualFolder) {
  if (Has(Files::DataFolder(), kStore) || !Has(usualFolder, kStore)) return;
  RefuseWhileShared(usualFolder);
  Files::MakeFolder(kStore.parent_path());
  const FileLock lock(kStore.string() + "-lock");  // of two that begin at once, one does it
  RemoveCopy();
  Database::Copy(usualFolder / kStore, kCopy);
  if (WasShared(usualFolder)) {
    for (const char* file : kWrittenByHand)
      if (Has(usualFolder, file) && !Has(Files::DataFolder(), file))
        Files::Write(file, Files::Read(usualFolder / file));
    std::filesystem::rename(Files::DataFolder() / kCopy, Files::DataFolder() / kStore);  // with it all is done
    Log::Info("The accounts that were shared so far go on in " + Files::DataFolder().string() + ".");
  }
  RemoveCopy();
}

}  // namespace game::tessel
