#pragma once

#include <filesystem>

#include "engine/base/Event.h"
#include "engine/base/Text.h"

namespace services {

using engine::Callback;
using engine::Text;

// A store for large files.
class CloudFiles {
 public:
  static CloudFiles& Inst();  // the current world's
  virtual ~CloudFiles() = default;

  // To "folder/name" in the store. Gives the stored size, and an error or an absent text: then the file may be gone.
  virtual void Upload(const std::filesystem::path& file, const Text& place, Callback<int64_t, Text> done) = 0;
};

}  // namespace services
