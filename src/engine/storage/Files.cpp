/*
 * Reads, writes and lists whole files below the data folder of a world. A Root makes that folder
 * when it is first asked for; CurrentRoot finds the Root through the current world or, on other
 * threads, through the one that UseRoot left there. A write goes to a side file that then takes
 * over the real name. Fail and Throw turn error numbers into a FileFault or a DeviceFault.
 */
#include "engine/storage/Files.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cstring>
#include <mutex>

#include "engine/base/DeviceFault.h"
#include "engine/world/WorldSettings.h"

namespace engine {
namespace {

constexpr std::string_view kAside = ".new-";
constexpr size_t kLeastRoom = 64 << 10;  // a new store takes about as much

// The error number goes before the trouble that the caller names: a full disk is NoRoom even where
// Make passes NoAccess. With neither, it is a plain FileFault.
[[noreturn]] void Throw(const Files::Path& path, int error, DeviceTrouble trouble = DeviceTrouble::None) {
  if (error == ENOSPC || error == EDQUOT) trouble = DeviceTrouble::NoRoom;
  if (error == EACCES || error == EPERM || error == EROFS || error == EIO) trouble = DeviceTrouble::NoAccess;
  std::string text = path.string() + ": " + std::strerror(error);
  if (trouble == DeviceTrouble::None) throw FileFault(text);
  throw DeviceFault(trouble, text);
}

// Of writes that a kill cut short. Another program may be busy with a young one.
void RemoveLeftovers(const Files::Path& folder) {
  auto old = std::filesystem::file_time_type::clock::now() - std::chrono::minutes(1);
  std::error_code error, ignored;
  for (std::filesystem::directory_iterator at(folder, error), end; !error && at != end; at.increment(error))
    if (at->path().filename().string().starts_with(kAside) && at->last_write_time(ignored) < old)
      std::filesystem::remove(at->path(), ignored);
}

}  // namespace

// A world's data folder. Its worker jobs hold it too: they may outlive the world.
struct Files::Root {
  explicit Root(Path given) : m_Given(std::move(given)) {}
  // Runs when the last holder lets go, so no lock is needed. A folder that was given stays; only a
  // temporary one is removed.
  ~Root() {
    std::error_code ignored;
    if (m_Given.empty() && !m_Folder.empty()) std::filesystem::remove_all(m_Folder, ignored);
  }

  // The first caller makes the folder while others wait at the lock. If Make throws, m_Folder
  // stays empty and the next call tries again.
  Path Folder() {
    std::lock_guard lock(m_Mutex);
    if (m_Folder.empty()) m_Folder = Make();
    return m_Folder;
  }

 private:
  Path Make() const {
    if (m_Given.empty()) {
      std::string folder = std::filesystem::temp_directory_path() / "world-XXXXXX";
      if (!mkdtemp(folder.data())) Throw(folder, errno);
      return folder;
    }
    std::error_code error;
    std::filesystem::create_directories(m_Given, error);
    if (error) Throw(m_Given, error.value(), DeviceTrouble::NoAccess);
    RemoveLeftovers(m_Given);
    // A relative folder is fixed here, so a later change of the working directory doesn't move it.
    return std::filesystem::absolute(m_Given);
  }

  const Path m_Given;
  std::mutex m_Mutex;
  Path m_Folder;
};

namespace {

struct WorldRoot {
  std::shared_ptr<Files::Root> root = std::make_shared<Files::Root>(WorldSettings::Current->data);
};
PerWorld<WorldRoot> s_World;
thread_local std::shared_ptr<Files::Root> t_Root;

[[noreturn]] void Fail(const Files::Path& path, int error = errno) {
  std::error_code ignored;
  // A missing file alone is a FileFault; ENOENT becomes NoFolder only if the data folder is
  // missing as well.
  bool isFolderGone = error == ENOENT && !std::filesystem::exists(Files::DataFolder(), ignored);
  Throw(path, error, isFolderGone ? DeviceTrouble::NoFolder : DeviceTrouble::None);
}

Files::Path FullPath(const Files::Path& path) { return path.is_absolute() ? path : Files::DataFolder() / path; }

// write may take fewer bytes than it was given: if it takes 4 of 10, the next round goes on with
// the other 6. EINTR counts as 0 bytes, so the same ones are tried again.
bool WriteAll(int file, std::span<const uint8_t> bytes) {
  while (!bytes.empty()) {
    ssize_t written = write(file, bytes.data(), bytes.size());
    if (written < 0 && errno != EINTR) return false;
    bytes = bytes.subspan(size_t(std::max<ssize_t>(written, 0)));
  }
  return true;
}

}  // namespace

std::shared_ptr<Files::Root> Files::CurrentRoot() {
  if (WorldValues::HasCurrent()) return s_World->root;
  if (!t_Root) throw WrongThread("This thread works for no world.");
  return t_Root;
}

void Files::UseRoot(std::shared_ptr<Root> root) { t_Root = std::move(root); }

Files::Path Files::DataFolder() { return CurrentRoot()->Folder(); }

Bytes Files::Read(const Path& path, int limit) {
  Path full = FullPath(path);
  std::unique_ptr<FILE, int (*)(FILE*)> file(std::fopen(full.c_str(), "rbe"), std::fclose);
  struct stat facts;
  if (!file || fstat(fileno(file.get()), &facts) != 0) Fail(full);
  // The limit is an int, so a size that passes here also fits the casts below.
  if (facts.st_size > limit) Fail(full, EFBIG);
  Bytes bytes;
  bytes.Resize(int(facts.st_size));
  if (std::fread(bytes.begin(), 1, size_t(facts.st_size), file.get()) != size_t(facts.st_size)) Fail(full);
  return bytes;
}

Text Files::ReadText(const Path& path, int limit) {
  Bytes bytes = Read(path, limit);
  return std::string(bytes.begin(), bytes.end());
}

// The side file lies in the same folder because rename can replace a file in one step only within
// one file system. Its prefix keeps it out of List.
void Files::Write(const Path& path, std::span<const uint8_t> bytes) {
  Path full = FullPath(path);
  std::string aside = full.parent_path() / (std::string(kAside) + "XXXXXX");
  int file = mkostemp(aside.data(), O_CLOEXEC);
  if (file < 0) Fail(full);
  bool isWritten =
      WriteAll(file, bytes) && fdatasync(file) == 0;  // else a power cut may leave the name without the bytes
  // Kept now, since close and unlink may change errno.
  int error = errno;
  // close stands first in the condition, so the file is closed after a failed write too.
  isWritten = close(file) == 0 && isWritten;
  if (isWritten && rename(aside.c_str(), full.c_str()) == 0) return;
  if (isWritten) error = errno;
  unlink(aside.c_str());
  Fail(full, error);
}

void Files::WriteText(const Path& path, std::string_view text) {
  Write(path, {reinterpret_cast<const uint8_t*>(text.data()), text.size()});
}

void Files::MakeFolder(const Path& path) {
  std::error_code error;
  std::filesystem::create_directories(FullPath(path), error);
  if (error) Fail(FullPath(path), error.value());
}

// Writes 64 KiB of zeros the way a real file is written, sync included, so a full or read-only
// disk throws here. The prefix lets RemoveLeftovers find the probe if a kill comes before its
// removal.
void Files::CheckRoom() {
  const Path probe = std::string(kAside) + "room";
  Write(probe, std::vector<uint8_t>(kLeastRoom));
  std::filesystem::remove(DataFolder() / probe);
}

int64_t Files::FreeBytes() {
  std::error_code error;
  const uintmax_t free = std::filesystem::space(DataFolder(), error).available;
  constexpr int64_t kMost = std::numeric_limits<int64_t>::max();
  // A failed query gives the largest number, as does a size beyond int64_t.
  return error || free > uintmax_t(kMost) ? kMost : int64_t(free);
}

Files::Path Files::SetAside(const Path& path) {
  Path full = FullPath(path), aside;
  std::error_code error;
  // rename would replace a file of that name, so the number goes up until one is free. The empty
  // path lets the first round run.
  for (int number = 1; aside.empty() || std::filesystem::exists(aside, error); ++number) {
    std::string name = full.stem().string() + ".damaged" + (number > 1 ? "-" + std::to_string(number) : "");
    aside = full.parent_path() / (name + full.extension().string());
  }
  std::filesystem::rename(full, aside, error);
  if (error) Fail(full, error.value());
  return aside;
}

std::vector<Files::Entry> Files::List(const Path& folder) {
  Path full = FullPath(folder);
  std::vector<Entry> entries;
  std::error_code error;
  for (std::filesystem::directory_iterator at(full, error), end; !error && at != end; at.increment(error)) {
    std::string name = at->path().filename();
    struct statx facts;
    // A file that vanishes between the listing and statx is passed over. The flags of 0 follow
    // links, so a link to a regular file counts.
    if (name.starts_with(kAside) ||
        statx(AT_FDCWD, at->path().c_str(), 0, STATX_BASIC_STATS | STATX_BTIME, &facts) != 0 ||
        !S_ISREG(facts.stx_mode))
      continue;
    // Where the file system doesn't record when a file was made, its last change is taken. 1 s and
    // 500000000 ns give 1500 ms.
    auto& created = facts.stx_mask & STATX_BTIME ? facts.stx_btime : facts.stx_mtime;
    entries.push_back({name, int64_t(facts.stx_size), {created.tv_sec * 1000 + created.tv_nsec / 1000000}});
  }
  if (error) Fail(full, error.value());
  std::sort(entries.begin(), entries.end(), [](const Entry& a, const Entry& b) { return a.name < b.name; });
  return entries;
}

}  // namespace engine
