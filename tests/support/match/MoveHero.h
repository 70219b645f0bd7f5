#pragma once

#include "match/hero/BodyParts.h"
#include "match/hero/Hero.h"

namespace game {

// With his whole body, on the host.
inline void MoveHero(Hero& hero, Vector3 way) {
  Transform& body = *hero.Body->PhysicsParent;
  body.SetPosition(body.Position() + way);
}

}  // namespace game
