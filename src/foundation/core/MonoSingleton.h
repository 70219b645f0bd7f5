#pragma once

#include "engine/base/Log.h"
#include "engine/world/Scenes.h"
#include "foundation/core/Engine.h"

namespace game {

// A component whose one instance everybody reaches.
//   class GameUI : public MonoSingleton<GameUI> { ... };      if (GameUI::HasInstanceCheck()) GameUI::Inst()->Show();
// Two options: the first who asks makes it when there is none; it outlives its scene, if it stands at the top level.
// With either one, later instances end at once, so each scene may bring its own.
template <class T, bool isMade = false, bool isKept = false>
class MonoSingleton : public Component {
 public:
  static Ref<T> Inst() {
    FindInstance();
    if constexpr (isMade) {
      if (!HasInstance()) *s_Inst = NewObject(Text("[") + ClassName<T>() + "]")->template AddComponent<T>();
      MonoSingleton& self = **s_Inst;
      if (!std::exchange(self.m_IsInitialized, true)) self.OnSingletonInitialize();
    }
    return *s_Inst;
  }
  // As of the last search: false before the first one, whatever the scene holds.
  static bool HasInstance() { return bool(*s_Inst); }
  static bool HasInstanceCheck() {
    FindInstance();
    return HasInstance();
  }

  bool IsBeingDestroyed() const { return m_IsBeingDestroyed; }

  void OnCreate() override {
    if constexpr (isMade || isKept)
      if (Inst() != static_cast<T*>(this)) {
        DestroyNow(GetObject());
        m_IsBeingDestroyed = true;
        return;
      }
    if constexpr (isKept) KeepAcrossScenes(GetObject());
    OnAwake();
  }
  void OnDestroying() override {  // overrides call it first
    m_IsBeingDestroyed = true;
    if (*s_Inst == static_cast<T*>(this)) *s_Inst = nullptr;
  }

 protected:
  virtual void OnAwake() {}                // in place of OnCreate, for the one that stays
  virtual void OnSingletonInitialize() {}  // of one that may be made: at the first look, maybe before OnCreate

  static void FindInstance() {
    if (HasInstance()) return;
    for (const Ref<T>& found : Scenes::FindAll<T>()) {
      if (found->IsBeingDestroyed()) continue;
      if (!HasInstance())
        *s_Inst = found;
      else if (isMade)
        Log::Error(Text("More than one Singleton instance is found ") + ClassName<T>() + " : " + found->Name());
    }
  }

  bool m_IsBeingDestroyed = false;

 private:
  static inline PerWorld<Ref<T>> s_Inst;
  bool m_IsInitialized = false;
};

template <class T>
using MonoDontDestroySingleton = MonoSingleton<T, false, true>;
template <class T>
using MonoSingletonCreateable = MonoSingleton<T, true>;
template <class T>
using MonoSingletonCreateableDontDestroyOnLoad = MonoSingleton<T, true, true>;

}  // namespace game
