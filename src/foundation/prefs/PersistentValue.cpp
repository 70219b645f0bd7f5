/*
 * Maps each supported type to one of the store's three kinds: integer, float or text. Reading and
 * writing choose their branch at compile time, and the two must agree on the kind for every type.
 */
#include "foundation/prefs/PersistentValue.h"

#include "engine/storage/Preferences.h"
#include "foundation/core/Tools.h"

namespace game {

template <class T>
T PersistentValue<T>::Value() const {
  // The last branch serves int64_t and double: a missing or unparsable text gives the default.
  if constexpr (std::is_same_v<T, bool>)
    return Preferences::GetInt(Key, DefaultValue) > 0;
  else if constexpr (std::is_same_v<T, int32_t>)
    return Preferences::GetInt(Key, DefaultValue);
  else if constexpr (std::is_same_v<T, float>)
    return Preferences::GetFloat(Key, DefaultValue);
  else if constexpr (std::is_same_v<T, Text>)
    return Preferences::GetText(Key, DefaultValue);
  else
    return Tools::ParseNumber<T>(Preferences::GetText(Key)).value_or(DefaultValue);
}

template <class T>
void PersistentValue<T>::SetValue(const T& value) const {
  // 64-bit integers go through text, as 3000000000 would not fit into an int32_t.
  if constexpr (std::is_same_v<T, bool> || std::is_same_v<T, int32_t>)
    Preferences::SetInt(Key, value);
  else if constexpr (std::is_same_v<T, float>)
    Preferences::SetFloat(Key, value);
  else if constexpr (std::is_same_v<T, Text>)
    Preferences::SetText(Key, value);
  else if constexpr (std::is_same_v<T, double>)
    Preferences::SetText(Key, Tools::NumberText(value, 15));
  else
    Preferences::SetText(Key, std::to_string(value));
}

// The members are defined in this source file, so a type without a line here compiles elsewhere
// but fails to link.
template class PersistentValue<bool>;
template class PersistentValue<int32_t>;
template class PersistentValue<int64_t>;
template class PersistentValue<float>;
template class PersistentValue<double>;
template class PersistentValue<Text>;

}  // namespace game
