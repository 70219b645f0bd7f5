#pragma once

#include <memory>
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
  std::vector<Value> m_Values;  // by slot
  std::vector<int> m_Made;      // slots in order of making

  [[noreturn]] static void ThrowWrongThread();
  static inline constinit thread_local WorldValues* s_Current = nullptr;
};

class PerWorldBase {
 protected:
  PerWorldBase() : m_Slot(s_SlotCount++) {}
  void* Find() const {
    WorldValues& world = WorldValues::Current();
    return m_Slot < int(world.m_Values.size()) ? world.m_Values[m_Slot].value : nullptr;
  }
  void Store(void* value, void (*destroy)(void*)) const;

 private:
  static inline int s_SlotCount = 0;  // fixed once the program has started
  int m_Slot;
};

// State that would be static in a program with one game: each world has its own, made at the first use in it.
//   static inline PerWorld<Event<Hero*>> OnReady;      Hero::OnReady->Add(...)
template <class T>
class PerWorld : PerWorldBase {
 public:
  PerWorld() : m_Make([](const PerWorld&) { return new T(); }) {}
  PerWorld(T start) requires std::is_copy_constructible_v<T>
      : m_Start(std::make_shared<T>(std::move(start))),
        m_Make([](const PerWorld& self) { return new T(*self.m_Start); }) {}

  T& operator*() const {
    if (void* value = Find()) return *static_cast<T*>(value);
    T* made = m_Make(*this);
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
  std::shared_ptr<T> m_Start;
  T* (*m_Make)(const PerWorld&);
};

}  // namespace engine
