#pragma once

#include "foundation/core/MonoSingleton.h"

namespace game {

// A singleton that outlives its scene, if it stands at the top level. Each scene may bring one: later ones end at once.
template <class T>
class MonoDontDestroySingleton : public MonoSingleton<T> {
 public:
  void OnCreate() override {
    if (this->Inst() != static_cast<T*>(this)) {
      DestroyNow(this->GetObject());
      this->m_IsBeingDestroyed = true;
      return;
    }
    KeepAcrossScenes(this->GetObject());
    OnAwake();
  }

 protected:
  virtual void OnAwake() {}  // in place of OnCreate
};

}  // namespace game
