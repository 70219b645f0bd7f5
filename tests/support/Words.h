#pragma once

#include "engine/base/Format.h"
#include "ui/localization/Localization.h"

namespace game {

// What the game says for a key. So a text can be worded anew without a test that names it.
template <class... Values>
Text Words(const Text& key, const Values&... values) {
  return Format(Localization::Translate(key), values...);
}

}  // namespace game
