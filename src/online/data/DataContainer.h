#pragma once

#include "engine/base/Event.h"
#include "foundation/core/Engine.h"

namespace game {

// A value that others watch. It "has a value" when that differs from its type's default: 0 coins are none.
template <class T>
class DataContainer {
 public:
  DataContainer() = default;
  explicit DataContainer(T value) : Value(std::move(value)) {}
  DataContainer(const DataContainer&) = delete;
  virtual ~DataContainer() = default;

  T Value{};
  uint32_t UpdateCount = 0;
  Event<T> OnValueUpdated;  // first
  Event<> OnUpdated;
  operator const T&() const { return Value; }

  virtual bool HasValue() const { return m_HasValue; }

  virtual void UpdateValue(T value) {  // also tells of an equal one
    Value = std::move(value);
    m_HasValue = !(Value == T{});
    RaiseOnUpdated();
  }
  bool TryUpdateValue(T value) {  // only of a change
    if (Value == value) return false;
    UpdateValue(std::move(value));
    return true;
  }
  virtual void RaiseOnUpdated() {
    ++UpdateCount;
    OnValueUpdated.RaiseGuarded(T(Value));
    OnUpdated.RaiseGuarded();
  }
  virtual void Destroy() {
    ClearListeners();
    Value = T{};
    m_HasValue = false;
  }

  void AddListener(Callback<T> listener, bool raiseIfHasValue) {
    OnValueUpdated.Add(listener);
    if (raiseIfHasValue && HasValue()) Guard("a listener", [&] { listener(Value); });
  }
  void AddListener(Callback<> listener, bool raiseIfHasValue)
    requires(!std::is_void_v<T>)
  {
    OnUpdated.Add(listener);
    if (raiseIfHasValue && HasValue()) Guard("a listener", [&] { listener(); });
  }
  void RemoveListener(const Callback<T>& listener) { OnValueUpdated.Remove(listener); }
  void RemoveListener(const Callback<>& listener) { OnUpdated.Remove(listener); }
  void ClearListeners() {
    OnValueUpdated.Clear();
    OnUpdated.Clear();
  }

 protected:
  bool m_HasValue = false;
};

}  // namespace game
