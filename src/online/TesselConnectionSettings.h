#pragma once

#include "engine/base/Described.h"
#include "foundation/core/Engine.h"
#include "models/Fresh.h"

namespace game {

// Where the backend is. Content servers hold it as a file, the device keeps the last one.
struct TesselConnectionSettings {
  DESCRIBED(TesselConnectionSettings)
  FIELD(endpoints, List<Text>) = Fresh;  // "host:port"

  static const List<Text>& URIs();  // of copies of the file
};

namespace Extensions {

inline bool IsValid(const Shared<TesselConnectionSettings>& settings) {
  return settings && !settings->endpoints.IsEmpty() && !settings->endpoints.First().Trim().IsEmpty();
}

}  // namespace Extensions

}  // namespace game
