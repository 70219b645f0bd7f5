#pragma once

#include "engine/base/Event.h"
#include "foundation/core/Engine.h"

namespace game {

// A value that tells its listeners of each update.
template <class T>
class TrackableValue {
 public:
  TrackableValue() = default;
  explicit TrackableValue(T value) : m_Value(std::move(value)) {}
  virtual ~TrackableValue() = default;

  Event<T, T> OnUpdated;  // new, old

  const T& Value() const { return m_Value; }
  virtual bool HasValue() const { return !(m_Value == T()); }

  virtual void UpdateValue(T newValue) {  // tells even when nothing changed
    T oldValue = std::exchange(m_Value, std::move(newValue));
    OnUpdated.Raise(m_Value, oldValue);
  }
  bool TryUpdateValue(T newValue) {
    if (newValue == m_Value) return false;
    UpdateValue(std::move(newValue));
    return true;
  }

 protected:
  T m_Value{};
};

// A switch that tells its listeners when it is turned.
class TrackableBool {
 public:
  Event<bool> OnUpdated;

  bool Value() const { return m_Value; }
  operator bool() const { return m_Value; }
  void SetValue(bool value) { TrySetValue(value); }
  bool TrySetValue(bool value) {
    if (value == m_Value) return false;
    m_Value = value;
    OnUpdated.Raise(value);
    return true;
  }

 private:
  bool m_Value = false;
};

// Notices changes of something that is shown to it again and again. A listener's fault is only logged.
template <class T>
class TrackValueChange {
 public:
  explicit TrackValueChange(T initialValue = T()) : m_Cache(std::move(initialValue)) {}

  Event<T> OnChanged;

  void Check(const T& value) {
    if (m_Cache == value) return;
    m_Cache = value;
    OnChanged.RaiseGuarded(value);
  }

 private:
  T m_Cache;
};

}  // namespace game
