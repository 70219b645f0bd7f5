#pragma once

#include "engine/base/Event.h"
#include "engine/physics/Contact.h"
#include "engine/world/Component.h"
#include "foundation/core/Engine.h"

namespace game {

// Tells others of each contact of its object that begins.
class CollisionEnterListener : public Component {
  DESCRIBED(CollisionEnterListener, Component)

 public:
  Event<Contact> OnCollision;

  static CollisionEnterListener* AddListener(Object* object, Callback<Contact> callback);

  void OnContactBegin(const Contact& contact) override { OnCollision.RaiseGuarded(contact); }
};

}  // namespace game
