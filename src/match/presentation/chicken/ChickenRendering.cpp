/*
 * Shows the ring on clients while the chicken is less than 0.5 above what the shadow's ray hits
 * and its owner id is 0, checked in every tenth frame.
 */
#include "match/presentation/chicken/ChickenRendering.h"

#include "engine/graphics/Renderer.h"
#include "foundation/physics/SingleRayCollider.h"
#include "match/rules/modes/chicken/ChickenObject.h"
#include "net/NetworkClient.h"

namespace game {

REGISTER(ChickenRendering);

// No hit counts as off the ground.
bool ChickenRendering::IsNearGround() const { return shadow->cray.hasHit && shadow->cray.hit.distance < 0.5f; }

void ChickenRendering::OnEachFrame() {
  if (net::NetworkClient::IsActive() && Clock::Frames() % 10 == 0)
    highlightCircle->SetEnabled(IsNearGround() && chicken->OwnerId() == 0);
}

}  // namespace game
