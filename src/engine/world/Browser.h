#pragma once

#include "engine/base/Event.h"
#include "engine/base/List.h"
#include "engine/base/PerWorld.h"
#include "engine/base/Text.h"

namespace engine {

// The system's; http and https only. A driven world only remembers what it opened.
class Browser {
 public:
  static void Open(const Text& url, const Callback<>& onFailure = {});
  static inline PerWorld<List<Text>> Opened;
};

}  // namespace engine
