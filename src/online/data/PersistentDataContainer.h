#pragma once

#include "engine/base/Json.h"
#include "foundation/prefs/SecurePlayerPrefs.h"
#include "online/data/DataContainer.h"

namespace game {

// A watched value that the preferences keep as JSON, from the moment at which it changes.
template <class T>
class PersistentDataContainer : public DataContainer<T> {
 public:
  PersistentDataContainer(Text prefsKey, T defaultValue)
      : Key(std::move(prefsKey)), DefaultValue(std::move(defaultValue)) {}

  const Text Key;
  const T DefaultValue;

  const T& Load() {  // tells its listeners in any case
    T loaded = DefaultValue;
    if (Text json = Read(); !json.IsEmpty()) Guard("the preference " + Key, [&] { loaded = FromJson<T>(json); });
    m_IsLoading = true;
    this->UpdateValue(std::move(loaded));
    return this->Value;
  }
  void Save() { Write(ToJson(this->Value)); }

  void RaiseOnUpdated() override {
    if (!std::exchange(m_IsLoading, false)) Save();
    DataContainer<T>::RaiseOnUpdated();
  }
  void Destroy() override {
    Save();
    DataContainer<T>::Destroy();
  }

 protected:
  virtual Text Read() const = 0;
  virtual void Write(const Text& json) const = 0;

 private:
  bool m_IsLoading = false;
};

template <class T>
class PlayerPrefsDataContainer : public PersistentDataContainer<T> {
 public:
  PlayerPrefsDataContainer(Text prefsKey, T defaultValue, bool load)
      : PersistentDataContainer<T>(std::move(prefsKey), std::move(defaultValue)) {
    if (load) this->Load();
  }

 protected:
  Text Read() const override { return Preferences::GetText(this->Key); }
  void Write(const Text& json) const override { Preferences::SetText(this->Key, json); }
};

// The same, enciphered.
template <class T>
class SecurePrefsDataContainer : public PersistentDataContainer<T> {
 public:
  SecurePrefsDataContainer(Text prefsKey, T defaultValue, bool load)
      : PersistentDataContainer<T>(std::move(prefsKey), std::move(defaultValue)) {
    if (load) this->Load();
  }

 protected:
  Text Read() const override { return SecurePlayerPrefs::GetString(this->Key); }
  void Write(const Text& json) const override { SecurePlayerPrefs::SetString(this->Key, json); }
};

}  // namespace game
