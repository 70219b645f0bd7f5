#pragma once

#include "engine/base/Event.h"
#include "engine/base/Json.h"

namespace engine {

// ["/Marker:FollowTarget", "SnapToTarget"] or ["/Marker", "SetActive", true]
struct WiredCall {
  DESCRIBED(WiredCall)
  FIELD(target, Ref<Tracked>);
  FIELD(operation, Text);
  FIELD(constant, Value);

  void ReadJson(const Value& value, JsonReader& reader);
  void Run() const;
};

// An event whose first listeners are operations that content names.
class WiredEvent {
  DESCRIBED(WiredEvent)

 public:
  WiredEvent() = default;
  WiredEvent(const WiredEvent& other) : calls(other.calls) {}
  WiredEvent& operator=(const WiredEvent& other) {
    calls = other.calls;
    return *this;
  }

  void Raise() const;
  void RaiseGuarded() const;  // as an event's
  template <class... Args>
  Listener Add(Args&&... args) {
    return m_Listeners.Add(std::forward<Args>(args)...);
  }
  template <class... Args>
  void Remove(Args&&... args) {
    m_Listeners.Remove(std::forward<Args>(args)...);
  }
  void Clear() { m_Listeners.Clear(); }  // what content wired stays
  int Count() const { return calls.Count() + m_Listeners.Count(); }

  void ReadJson(const Value& value, JsonReader& reader) { reader.ReadValue(TypeOf<List<WiredCall>>(), &calls, value); }

 private:
  FIELD(calls, List<WiredCall>);
  Event<> m_Listeners;
};

}  // namespace engine
