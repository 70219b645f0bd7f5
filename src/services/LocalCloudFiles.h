#pragma once

#include "engine/base/PerWorld.h"
#include "services/CloudFiles.h"
#include "services/StandIn.h"

namespace services {

// Moves into the folder "cloud" of the data folder.
class LocalCloudFiles : public CloudFiles, public StandIn {
 public:
  static inline engine::PerWorld<LocalCloudFiles> Current;

  void Upload(const std::filesystem::path& file, const Text& place, Callback<int64_t, Text> done) override;
};

}  // namespace services
