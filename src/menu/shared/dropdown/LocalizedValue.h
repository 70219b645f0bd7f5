#pragma once

#include "ui/localization/LocalizedKey.h"

namespace game {

// The text that a list shows for one of its values.
template <class T>
struct LocalizedValue {
  DESCRIBED(LocalizedValue)
  FIELD(value, T){};
  FIELD(key, LocalizedKey);

  static const LocalizedKey* KeyOf(const List<LocalizedValue>& pairs, const T& wanted) {
    auto* found = pairs.Find([&](const LocalizedValue& pair) { return pair.value == wanted; });
    return found ? &found->key : nullptr;
  }
};
REGISTER_TEMPLATE(LocalizedValue)

}  // namespace game
