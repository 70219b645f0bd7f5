#pragma once

#include <atomic>
#include <cstdint>
#include <type_traits>
#include <utility>
#include <vector>

namespace engine {

// The values that one world holds for all PerWorld variables.
class WorldValues {
 public:
  WorldValues() = default;
  WorldValues(const WorldValues&) = delete;
  ~WorldValues() { Clear(); }

  static WorldValues& Current() {
    if (!s_Current) ThrowWrongThread();
    return *s_Current;
  }
  static bool HasCurrent() { return s_Current != nullptr; }
  static WorldValues* Use(WorldValues* values) { return std::exchange(s_Current, values); }  // returns the former ones

  void Clear();  // in reverse order of making

 private:
  friend class PerWorldBase;
  struct Value {
    void* value = nullptr;
    void (*destroy)(void*) = nullptr;
  };
  std::vector<Value> m_Values;   // by slot
  std::vector<uint32_t> m_Made;  // slots in order of making

  [[noreturn]] static void ThrowWrongThread();
  static inline constinit thread_local WorldValues* s_Current = nullptr;
};

class PerWorldBase {
 protected:
  constexpr PerWorldBase() = default;
  void* Find() const {
    WorldValues& world = WorldValues::Current();
    size_t slot = m_Slot.load(std::memory_order_relaxed);
    return slot < world.m_Values.size() ? world.m_Values[slot].value : nullptr;
  }
  void Store(void* value, void (*destroy)(void*)) const;

 private:
  // Given at the first use in any world, which may be on any thread; no value is in slot 0. So the variables need no
  // code at the program's start, in none of the many files that see them.
  mutable std::atomic<uint32_t> m_Slot = 0;
};

// State that would be static in a program with one game: each world has its own, made at the first use in it.
//   static inline PerWorld<Event<Hero*>> OnReady;      Hero::OnReady->Add(...)
template <class T>
class PerWorld : PerWorldBase {
 public:
  constexpr PerWorld() : m_Make(&MakeFresh) {}
  PerWorld(T start) requires std::is_copy_constructible_v<T> : m_Start(new T(std::move(start))), m_Make(&MakeCopy) {}

  T& operator*() const {
    if (void* value = Find()) return *static_cast<T*>(value);
    T* made = m_Make(m_Start);
    Store(made, [](void* value) { delete static_cast<T*>(value); });
    return *made;
  }
  T* operator->() const { return &**this; }
  explicit operator bool() const  // if (s_IsOpen) ...
      requires std::is_same_v<T, bool> {
    return **this;
  }
  bool IsMade() const { return Find() != nullptr; }

 private:
  static T* MakeFresh(const T*) { return new T(); }
  static T* MakeCopy(const T* start) { return new T(*start); }

  const T* m_Start = nullptr;  // as long as the program
  T* (*m_Make)(const T* start);
};

}  // namespace engine
