/*
 * Keeps a per-world register of the objects that can be hurt, so that a collider can look one up
 * by id and call its ReceiveDamage.
 */
#pragma once

#include "match/hero/InteractableObject.h"

namespace game {

struct DamageInfo;

// An interactable that notices hits.
class DamagableObject : public InteractableObject {
  DESCRIBED(DamagableObject, InteractableObject)

 public:
  static inline PerWorld<ObjectContainer<DamagableObject>> Spawned;

  virtual void ReceiveDamage(DamageInfo damage) = 0;

  void Initialize() override {
    InteractableObject::Initialize();
    Spawned->Add(this);
  }
  void OnDestroying() override {
    InteractableObject::OnDestroying();
    Spawned->Remove(this);
  }
};

}  // namespace game
