#pragma once

#include <memory>

#include "engine/base/Fault.h"

namespace engine {

// A record that several hold, or that is absent. Copies share it; == asks whether it is the same one.
template <class T>
class Shared {
 public:
  Shared() = default;
  Shared(std::nullptr_t) {}
  explicit Shared(std::shared_ptr<T> record) : m_Record(std::move(record)) {}
  template <class U>
  requires(!std::is_same_v<U, T> && std::is_convertible_v<U*, T*>) Shared(const Shared<U>& other)
      : m_Record(other.m_Record) {}
  template <class... Args>
  static Shared Make(Args&&... args) {
    return Shared(std::make_shared<T>(std::forward<Args>(args)...));
  }

  T* Get() const { return m_Record.get(); }
  T* operator->() const { return &**this; }
  T& operator*() const {
    if (!m_Record) ThrowDeadObject(typeid(T), false);
    return *m_Record;
  }
  explicit operator bool() const { return m_Record != nullptr; }
  bool IsAbsent() const { return !m_Record; }
  template <class U>
  Shared<U> As() const {  // absent when it is something else
    return Shared<U>(std::dynamic_pointer_cast<U>(m_Record));
  }

  friend bool operator==(const Shared&, const Shared&) = default;

 private:
  template <class>
  friend class Shared;
  std::shared_ptr<T> m_Record;
};

}  // namespace engine

template <class T>
struct std::hash<engine::Shared<T>> {
  size_t operator()(const engine::Shared<T>& shared) const { return std::hash<T*>()(shared.Get()); }
};
