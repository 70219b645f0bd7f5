#pragma once

#include "engine/base/Vector3.h"
#include "engine/world/Layers.h"
#include "foundation/core/Engine.h"

namespace engine {
class AudioClip;
class AudioSource;
class RigidBody;
struct RayHit;
}  // namespace engine

namespace game {

class Hero;

// Small steps that many powers take.
namespace PowerTools {

bool IsHealthy(Hero& hero);  // neither knocked out nor dead
bool IsLocal(Hero& hero);    // controlled on this device

// Where heroes are simulated: of another team, healthy and not ignored; breast to breast, the first of equals.
Ref<Hero> NearestEnemy(Hero& hero, float radius);
Ref<Hero> NearestEnemy(Hero& hero, Vector3 from, float radius);
// By scenery, props and what moves; heroes are never in the way.
bool IsBlocked(Vector3 from, Vector3 to, RayHit* hit = nullptr);
// Below a point, at most so deep: the level, or what moves and carries along who stands on it. `besides`: more layers.
bool FindGround(Vector3 from, float depth, RayHit& ground, LayerMask besides = {});
bool IsMoving(const RayHit& ground);  // it may go away, or press what lies below it
// It is simulated. One that is switched off would keep a push for its return.
bool CanBePushed(const Ref<RigidBody>& body);

void QuietenUnlessLocal(AudioSource& source, Hero& hero);  // once, at the start
void PlayAtBreast(AudioSource& source, const Ref<AudioClip>& clip, Hero& hero);

// For the local hero, where there are touch controls.
void ReleaseSuperButton(Hero& hero);
void KeepSuperAndLiftApart(Hero& hero);  // each frame: one goes up as the other goes down

}  // namespace PowerTools
}  // namespace game
