#pragma once

#include "engine/storage/Files.h"

namespace engine {

// Keeps every other program from taking the same one, until it goes or its process ends, however that may be. The file
// itself stays. A DeviceFault where another has it.
class FileLock {
 public:
  explicit FileLock(const Files::Path& file);  // is made if need be
  FileLock(const FileLock&) = delete;
  ~FileLock();

 private:
  int m_File;
};

}  // namespace engine
