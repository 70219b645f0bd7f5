#pragma once

#include "engine/world/Asset.h"
#include "models/Secret.h"

namespace game::tessel {

// content/Backend.json
class BackendSettings : public Asset {
  DESCRIBED(BackendSettings, Asset)

 public:
  FIELD(logInKey, Secret);  // 32 letters and digits that the backend has, too
};

}  // namespace game::tessel
