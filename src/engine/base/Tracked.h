#pragma once

#include <atomic>
#include <cstdint>
#include <type_traits>
#include <typeinfo>

#include "engine/base/Fault.h"

namespace engine {

// What a Ref can point at: it notices when the object ends. Main thread only.
class Tracked {
 public:
  Tracked();
  Tracked(const Tracked&) : Tracked() {}
  Tracked& operator=(const Tracked&) { return *this; }
  virtual ~Tracked();

  bool IsAlive() const { return IsIn(m_Cell, m_Life); }

 protected:
  void EndLife();  // from now on every Ref to it reads as none, though the memory may stay a while

 private:
  template <class>
  friend class Ref;
  friend class Copier;

  // Cells are never freed, only used again under a new number: a Ref may outlive everything. By then another thread's
  // world may have the cell.
  using Cell = std::atomic<uint64_t>;
  static bool IsIn(const Cell* cell, uint64_t life) { return cell && cell->load(std::memory_order_relaxed) == life; }

  Cell* m_Cell;
  uint64_t m_Life;
  Tracked* m_Copy = nullptr;  // the counterpart, while a copy is being made
};

// A handle to something that may end before its holder does. T may be an interface.
template <class T>
class Ref {
 public:
  Ref() = default;
  Ref(std::nullptr_t) {}
  Ref(T* target) {
    if (!target) return;
    const Tracked* tracked = AsTracked(target);
    if (!tracked) return;
    m_Target = target;
    m_Cell = tracked->m_Cell;
    m_Life = tracked->m_Life;
  }
  template <class U>
  requires(!std::is_same_v<U, T> && std::is_convertible_v<U*, T*>) Ref(const Ref<U>& other)
      : m_Target(other.Get()), m_Cell(other.m_Cell), m_Life(other.m_Life) {}

  T* Get() const { return Tracked::IsIn(m_Cell, m_Life) ? m_Target : nullptr; }
  T* operator->() const { return &**this; }
  T& operator*() const {
    if (T* target = Get()) return *target;
    ThrowDeadObject(typeid(T), WasDestroyed());
  }
  explicit operator bool() const { return Get() != nullptr; }

  bool WasSet() const { return m_Cell != nullptr; }
  bool WasDestroyed() const { return m_Cell && !Tracked::IsIn(m_Cell, m_Life); }

  friend bool operator==(const Ref& a, const Ref& b) { return a.Get() == b.Get(); }
  friend bool operator==(const Ref& a, const T* b) { return a.Get() == b; }
  friend bool operator==(const Ref& a, std::nullptr_t) { return !a; }

 private:
  template <class>
  friend class Ref;

  static const Tracked* AsTracked(const T* target) {
    if constexpr (std::is_convertible_v<const T*, const Tracked*>)
      return target;
    else
      return dynamic_cast<const Tracked*>(target);
  }

  T* m_Target = nullptr;
  const Tracked::Cell* m_Cell = nullptr;
  uint64_t m_Life = 0;
};

template <class T>
Ref(T*) -> Ref<T>;

}  // namespace engine

template <class T>
struct std::hash<engine::Ref<T>> {
  size_t operator()(const engine::Ref<T>& ref) const { return std::hash<T*>()(ref.Get()); }
};
