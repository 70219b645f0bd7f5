#pragma once

namespace game {

// A dedicated server's link to its fleet or its backend. `CLUSTER_DISABLED` switches all of them off.
struct IClusterLink {
  virtual ~IClusterLink() = default;
};

}  // namespace game
