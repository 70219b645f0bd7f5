#pragma once

#include "engine/base/Event.h"
#include "engine/base/PerWorld.h"
#include "engine/base/Registry.h"
#include "engine/world/Component.h"
#include "foundation/core/Engine.h"

namespace game {

// A component whose live instances everybody can walk and watch. A listener's fault reaches whoever makes or ends one.
//   for (Checkpoint& checkpoint : *Checkpoint::Spawned) ...
template <class T, class Base = Component>
class AutoRefMonoSpawnable : public Base {
 public:
  static inline PerWorld<Registry<T>> Spawned;  // in order of registration
  static inline PerWorld<Event<T*>> OnSpawned, OnDestroyed;

  static Ref<T> Find(int transformId) {
    for (T& item : *Spawned)
      if (item.GetTransform()->Id() == transformId) return &item;
    return {};
  }

  bool IsBeingDestroyed() const { return m_IsBeingDestroyed; }

  virtual void Initialize() {  // may come before OnCreate, and more than once
    if (Spawned->Contains(Self())) return;
    Spawned->Add(Self());
    Raise(*OnSpawned);
  }

  void OnCreate() override { Initialize(); }  // overrides call it first, and OnDestroying as well
  void OnDestroying() override {
    Spawned->Remove(Self());
    m_IsBeingDestroyed = true;
    Raise(*OnDestroyed);
  }

 protected:
  T* Self() { return static_cast<T*>(this); }
  virtual void Raise(const Event<T*>& event) { event.Raise(Self()); }

  bool m_IsBeingDestroyed = false;
};

// The same, but a listener's fault is only logged, and there is a hook for the first registration.
template <class T>
class MonoSpawnable : public AutoRefMonoSpawnable<T> {
 public:
  void Initialize() override {
    AutoRefMonoSpawnable<T>::Initialize();
    if (m_Inited) return;
    OnInitialized();
    m_Inited = true;
  }

 protected:
  virtual void OnInitialized() {}
  void Raise(const Event<T*>& event) final { event.RaiseGuarded(this->Self()); }

 private:
  bool m_Inited = false;
};

}  // namespace game
