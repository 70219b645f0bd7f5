#pragma once

#include "engine/base/Text.h"
#include "foundation/core/Engine.h"

namespace game {

// A value in the preferences. Nothing is held here: each read asks the store.
//   PersistentInt m_Wins{"matches_won_count"};      m_Wins.SetValue(m_Wins + 1);
template <class T>
class PersistentValue {
 public:
  explicit PersistentValue(Text key, T defaultValue = {})
      : Key(std::move(key)), DefaultValue(std::move(defaultValue)) {}

  const Text Key;
  const T DefaultValue;

  T Value() const;
  void SetValue(const T& value) const;
  operator T() const { return Value(); }
};

using PersistentBool = PersistentValue<bool>;  // any number above 0 is true
using PersistentInt = PersistentValue<int32_t>;
using PersistentLong = PersistentValue<int64_t>;  // kept as text, as are doubles
using PersistentFloat = PersistentValue<float>;
using PersistentDouble = PersistentValue<double>;  // to 15 digits
using PersistentString = PersistentValue<Text>;

}  // namespace game
