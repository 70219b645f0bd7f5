#pragma once

#include "engine/world/Asset.h"
#include "models/Fresh.h"
#include "models/Secret.h"

namespace game::tessel {

// content/Backend.json
class BackendSettings : public Asset {
  DESCRIBED(BackendSettings, Asset)

 public:
  FIELD(logInKey, Secret);                       // 32 letters and digits that the backend has, too
  FIELD(settingsAddresses, List<Text>) = Fresh;  // of copies of the file that names its endpoints
};

}  // namespace game::tessel
