/*
 * Puts an object in place, changing only what the flags choose.
 */
#include "match/net/SpawnPoint.h"

namespace game {

REGISTER(SpawnPoint);

Object* SpawnPoint::Spawn(const Ref<Object>& source) const {
  const Transform& like = *source->GetTransform();
  // Without setRotation the copy turns like its source.
  Quaternion turn = setRotation ? Euler(rotation) : like.Rotation();
  Object* spawned = Clone(source, setPosition ? position : like.Position(), turn);
  // Clone takes only position and rotation, so the scale has to follow.
  if (setScale) spawned->GetTransform()->SetLocalScale(scale);
  return spawned;
}

void SpawnPoint::ApplyTo(Object* spawned) const {
  Transform& place = *spawned->GetTransform();
  if (setPosition) place.SetPosition(position);
  if (setRotation) place.SetEulerAngles(rotation);
  if (setScale) place.SetLocalScale(scale);
}

}  // namespace game
