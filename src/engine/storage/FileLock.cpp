/*
 * Opens or makes a file in the data folder and holds an exclusive flock on it until the descriptor
 * is closed.
 */
#include "engine/storage/FileLock.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <cstring>

#include "engine/base/DeviceFault.h"

namespace engine {

// O_CLOEXEC keeps the descriptor from programs started by this one, which would otherwise go on
// holding the lock.
FileLock::FileLock(const Files::Path& file)
    : m_File(open((Files::DataFolder() / file).c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600)) {
  const bool isFull = errno == ENOSPC || errno == EDQUOT;
  if (m_File < 0) throw DeviceFault(isFull ? DeviceTrouble::NoRoom : DeviceTrouble::NoAccess, std::strerror(errno));
  if (flock(m_File, LOCK_EX | LOCK_NB) == 0 || errno != EWOULDBLOCK) return;  // some disks know no locks
  close(m_File);
  throw DeviceFault(DeviceTrouble::InUse, "another program uses it");
}

FileLock::~FileLock() { close(m_File); }

}  // namespace engine
