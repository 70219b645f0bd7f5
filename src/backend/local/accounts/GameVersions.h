#pragma once

#include <set>

#include "backend/local/sessions/Pace.h"
#include "engine/base/Text.h"
#include "foundation/core/Engine.h"

namespace game::tessel {

// Tells whoever runs a backend of games that are older or newer than it, once of each: they may be refused, or not
// understand all that it says.
class GameVersions {
 public:
  void Compare(const Text& version, const Text& address);  // of a game that wants to log in; anything may stand there

 private:
  std::set<Text> m_Told;
  Pace m_Lines;
};

}  // namespace game::tessel
