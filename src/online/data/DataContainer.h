#pragma once

#include "engine/base/Event.h"
#include "foundation/core/Engine.h"

namespace game {

// A value that others watch. It "has a value" when that differs from its type's default: 0 coins are none.
//   Title::TrophyRoad->AddListener({this, &RoadPanel::OnRoadChanged}, true);
template <class T>
class DataContainer {
 public:
  DataContainer() = default;
  DataContainer(const DataContainer&) = delete;
  virtual ~DataContainer() = default;

  T Value{};
  uint32_t UpdateCount = 0;
  Event<T> OnValueUpdated;  // first
  Event<> OnUpdated;
  operator const T&() const { return Value; }

  virtual bool HasValue() const { return m_HasValue; }

  virtual void UpdateValue(T newValue) {  // also tells of an equal one
    Value = std::move(newValue);
    m_HasValue = !(Value == T{});
    RaiseOnUpdated();
  }
  bool TryUpdateValue(T newValue) {  // only of a change
    if (Value == newValue) return false;
    UpdateValue(std::move(newValue));
    return true;
  }
  virtual void RaiseOnUpdated() {  // for whoever changed the value in place, too
    ++UpdateCount;
    OnValueUpdated.RaiseGuarded(T(Value));  // a listener may replace it
    OnUpdated.RaiseGuarded();
  }
  virtual void Destroy() {  // it can be filled again
    ClearListeners();
    Value = T{};
    m_HasValue = false;
  }

  virtual void AddListener(Callback<T> listener, bool raiseIfHasValue) {
    OnValueUpdated.Add(listener);
    if (raiseIfHasValue && HasValue()) Guard("a listener", [&] { listener(T(Value)); });
  }
  virtual void AddListener(Callback<> listener, bool raiseIfHasValue) {
    OnUpdated.Add(listener);
    if (raiseIfHasValue && HasValue()) Guard("a listener", [&] { listener(); });
  }
  virtual void RemoveListener(const Callback<T>& listener) { OnValueUpdated.Remove(listener); }
  virtual void RemoveListener(const Callback<>& listener) { OnUpdated.Remove(listener); }
  virtual void ClearListeners() {
    OnValueUpdated.Clear();
    OnUpdated.Clear();
  }

 protected:
  bool m_HasValue = false;
};

}  // namespace game
