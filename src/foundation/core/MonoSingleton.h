#pragma once

#include "engine/world/Scenes.h"
#include "foundation/core/Engine.h"

namespace game {

// A component of the scene whose one instance everybody reaches. Nobody makes one: where there may be none, ask first.
//   class GameUI : public MonoSingleton<GameUI> { ... };      if (GameUI::HasInstance) GameUI::Inst()->Show();
template <class T>
class MonoSingleton : public Component {
 public:
  static Ref<T> Inst() {
    if (!*s_Inst) FindInstance();
    return *s_Inst;
  }
  static bool HasInstanceCheck() {
    FindInstance();
    return *HasInstance;
  }
  // As of the last search: false before the first one, whatever the scene holds.
  static inline PerWorld<bool> HasInstance;

  bool IsBeingDestroyed() const { return m_IsBeingDestroyed; }

  void OnDestroying() override {  // overrides call it first
    m_IsBeingDestroyed = true;
    if (*s_Inst == static_cast<T*>(this)) *s_Inst = nullptr;
    *HasInstance = bool(*s_Inst);
  }

 protected:
  static void FindInstance() {
    if (!*s_Inst)
      for (const Ref<T>& found : Scenes::FindAll<T>())
        if (!found->IsBeingDestroyed()) {
          *s_Inst = found;
          break;
        }
    *HasInstance = bool(*s_Inst);
  }

  bool m_IsBeingDestroyed = false;

 private:
  static inline PerWorld<Ref<T>> s_Inst;
};

}  // namespace game
