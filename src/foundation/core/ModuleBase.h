#pragma once

#include "engine/world/Component.h"
#include "foundation/core/Engine.h"

namespace game {

// A part of a large owner, which sets its modules up in a fixed order and tears them down itself.
template <class TManager, class Base>
class ModuleOf : public Base {
 public:
  const Ref<TManager>& Manager() const { return m_Manager; }

  void SetUp(TManager* manager) {
    m_Manager = manager;
    OnInitialize();
  }
  virtual bool IsInitialized() const { return m_Manager.WasSet(); }
  virtual void Destroy() {}  // the owner's OnDestroying calls it

 protected:
  virtual void OnInitialize() {}

  Ref<TManager> m_Manager;
};

//   class SoundSettings : public ModuleBase<GameSettings> { void OnInitialize() override; ... };
template <class TManager>
class ModuleBase : public ModuleOf<TManager, Tracked> {};

template <class TManager>
class MonoModuleBase : public ModuleOf<TManager, Component> {};

}  // namespace game
