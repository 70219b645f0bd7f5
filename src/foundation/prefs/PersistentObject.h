#pragma once

#include "engine/base/Json.h"
#include "engine/storage/Preferences.h"
#include "foundation/core/Engine.h"

namespace game {

// A record or collection in the preferences, as JSON. Nothing is held here: each read asks the store. The default value
// takes no place in it.
template <class T>
class PersistentObject {
 public:
  explicit PersistentObject(Text key) : Key(std::move(key)), DefaultValueJson("null") {}
  PersistentObject(Text key, const T& defaultValue) : Key(std::move(key)), DefaultValueJson(ToJson(defaultValue)) {}
  virtual ~PersistentObject() = default;

  const Text Key, DefaultValueJson;

  T Value() const {
    std::optional<T> value;
    Guard("the preference " + Key, [&] { value = FromJson<T>(Read()); });
    return value ? std::move(*value) : FromJson<T>(DefaultValueJson);
  }
  void SetValue(const T& value) const {
    Text json = ToJson(value);
    if (json == DefaultValueJson)
      Preferences::Delete(Key);
    else
      Write(json);
  }
  operator T() const { return Value(); }

 protected:
  virtual Text Read() const { return Preferences::GetText(Key, DefaultValueJson); }
  virtual void Write(const Text& json) const { Preferences::SetText(Key, json); }
};

}  // namespace game
