/*
 * Tells the navigation which colliders to leave out as soon as the component is created, skipping
 * empty entries.
 */
#include "match/presentation/decoration/NavMeshBaker.h"

#include "engine/navigation/Navigation.h"
#include "engine/physics/Collider.h"

namespace game {

REGISTER(NavMeshBaker);

void NavMeshBaker::OnCreate() {
  for (const Ref<Collider>& collider : excludeColliders)
    if (collider) Navigation::LeaveOut(*collider);
}

}  // namespace game
