/*
 * Lets code subscribe to an object's contacts through one shared listener component, which is
 * added at the first request and reused by later ones.
 */
#include "match/hero/CollisionEnterListener.h"

#include "engine/world/Object.h"

namespace game {

REGISTER(CollisionEnterListener);

CollisionEnterListener* CollisionEnterListener::AddListener(Object* object, Callback<Contact> callback) {
  Ref<CollisionEnterListener> listener = object->Get<CollisionEnterListener>();
  if (!listener) listener = object->AddComponent<CollisionEnterListener>();
  listener->OnCollision.Add(std::move(callback));
  return listener.Get();
}

}  // namespace game
