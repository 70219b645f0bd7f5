#pragma once

#include "engine/base/Log.h"
#include "engine/world/Scenes.h"
#include "foundation/core/Engine.h"

namespace game {

// A component whose one instance everybody reaches: the first who asks makes it when the scene has none.
template <class T>
class MonoSingletonCreateable : public Component {
 public:
  static Ref<T> Inst() {
    CreateOrAssignInstance();
    return *s_Inst;
  }
  static bool HasInstance() { return bool(*s_Inst); }  // neither searches nor makes one

  static void CreateOrAssignInstance() {
    Ref<T>& inst = *s_Inst;
    if (!inst) {
      for (const Ref<T>& found : Scenes::FindAll<T>()) {
        if (found->IsBeingDestroyed()) continue;
        if (!inst)
          inst = found;
        else
          Log::Error(Text("More than one Singleton instance is found ") + ClassName<T>() + " : " + found->Name());
      }
    }
    if (!inst) inst = NewObject(Text("[") + ClassName<T>() + "]")->template AddComponent<T>();
    MonoSingletonCreateable& self = *inst;
    if (!std::exchange(self.m_SingletonInitialized, true)) self.OnSingletonInitialize();
  }

  bool IsBeingDestroyed() const { return m_IsBeingDestroyed; }

  void OnCreate() override {  // overrides call it first, and OnDestroying as well
    CreateOrAssignInstance();
    if (*s_Inst == static_cast<T*>(this)) return;
    DestroyNow(GetObject());
    m_IsBeingDestroyed = true;
  }
  void OnDestroying() override {
    m_IsBeingDestroyed = true;
    if (*s_Inst == static_cast<T*>(this)) *s_Inst = nullptr;
  }

 protected:
  virtual void OnSingletonInitialize() {}  // once, at the first look-up; that may be before OnCreate

 private:
  static inline PerWorld<Ref<T>> s_Inst;
  bool m_IsBeingDestroyed = false;
  bool m_SingletonInitialized = false;
};

// The same, kept across scenes.
template <class T>
class MonoSingletonCreateableDontDestroyOnLoad : public MonoSingletonCreateable<T> {
 public:
  void OnCreate() override {
    MonoSingletonCreateable<T>::OnCreate();
    if (!this->IsBeingDestroyed()) KeepAcrossScenes(this->GetObject());
  }
};

}  // namespace game
