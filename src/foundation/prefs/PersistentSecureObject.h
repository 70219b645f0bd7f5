/*
 * Swaps only the two storage hooks for enciphering ones, so the JSON, the default and the deletion
 * of default values work as in the base class.
 */
#pragma once

#include "foundation/prefs/PersistentObject.h"
#include "foundation/prefs/SecurePlayerPrefs.h"

namespace game {

// The same, enciphered.
template <class T>
class PersistentSecureObject : public PersistentObject<T> {
 public:
  using PersistentObject<T>::PersistentObject;

 protected:
  Text Read() const override { return SecurePlayerPrefs::GetString(this->Key, this->DefaultValueJson); }
  void Write(const Text& json) const override { SecurePlayerPrefs::SetString(this->Key, json); }
};

}  // namespace game
