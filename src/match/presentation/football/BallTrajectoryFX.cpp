/*
 * Draws the path of a strike while the local player owns the ball and holds the aim button, and
 * moves a camera pivot along. Each late frame reads the stick, checks for aiming, then
 * recalculates the path and fills the lines. The pivot comes last because it uses the path found
 * in that same frame. One BallPath is reused throughout.
 */
#include "match/presentation/football/BallTrajectoryFX.h"

#include "engine/graphics/Camera.h"
#include "engine/graphics/LineRenderer.h"
#include "engine/input/VirtualInput.h"
#include "engine/world/Clock.h"
#include "engine/world/Object.h"
#include "match/hero/controls/NetworkSteeringAssist.h"
#include "match/net/sync/NetworkTransform.h"
#include "match/players/Players.h"
#include "match/presentation/camera/CameraTarget.h"
#include "match/presentation/visuals/FastShadowProjector.h"
#include "match/rules/modes/football/BallMotion.h"
#include "match/rules/modes/football/FootballModeManager.h"
#include "net/NetworkClient.h"

namespace game {

REGISTER(BallTrajectoryFX);

void BallTrajectoryFX::OnCreate() {
  if (!net::NetworkClient::IsActive()) return Destroy(Ref<Object>(GetObject()));
  line = Get<LineRenderer>();
  ballTransform = GetInParents<NetworkTransform>()->targets.First()->target;
  ballPath = BallPath(vertexCount);
  for (const Ref<LineRenderer>& each : {line, shadowLine}) {
    each->SetPointCount(int(ballPath.vertices.size()));
    each->SetEnabled(false);
  }
  // Without a parent the pivot no longer moves with the ball and can glide on its own. It also no
  // longer goes when the ball goes, which is why OnDestroying removes it.
  cameraPivot->GetTransform()->SetParent(nullptr);
}

void BallTrajectoryFX::OnDestroying() {
  if (cameraPivot) Destroy(Ref<Object>(cameraPivot->GetObject()));
}

void BallTrajectoryFX::OnLateFrame() {
  if (!cameraTrans)
    if (Ref<Camera> camera = Camera::MainOrAny()) cameraTrans = camera->GetTransform();
  ReadMoveStick();
  const bool isAiming = IsAiming();
  line->SetEnabled(isAiming);
  isAiming ? ShowStrike() : shadowLine->SetEnabled(false);
  if (!cameraPivot) return;  // a match without a camera
  Transform& pivot = *cameraPivot->GetTransform();
  pivot.SetPosition(Lerp(pivot.Position(), isAiming ? ballPath.p3 : ballTransform->Position(), Clock::Share(0.15f)));
}

bool BallTrajectoryFX::IsAiming() {
  Ref<FootballModeManager> match = FootballModeManager::Instance();
  return VirtualInput::IsPressed("aim") && match &&
         IsLocal(PlayerData::FindByController(match->BallOwnerControllerId()));
}

void BallTrajectoryFX::ReadMoveStick() {
  const Vector2 push(VirtualInput::Axis("horizontal"), VirtualInput::Axis("vertical"));
  const Vector3 way = NetworkSteeringAssist::ToWorld(cameraTrans, push);
  // A squared length of 0.05 is a push of about 0.22. Below that the last direction stays, so
  // letting go of the stick doesn't turn the strike.
  if (LengthSquared(way) > 0.05f) ballDirection = Normalized(way);
}

void BallTrajectoryFX::ShowStrike() {
  const Vector3 aim = NetworkSteeringAssist::AimInWorld(cameraTrans);
  StrikingBall::CalculatePath(ballPath, ballTransform->Position(), aim, ballDirection);
  // The line takes its points before ShowShadow flattens the same vertices to the height of the
  // ground.
  line->SetPoints(ballPath.vertices);
  line->widthMultiplier = widthMultiplier.Lerp(Length(aim));
  const bool rises = Length(aim) > StrikingBall::minPowerForAerialStrike;
  shadowLine->SetEnabled(rises);
  if (rises) ShowShadow();
}

void BallTrajectoryFX::ShowShadow() {
  // The extra 0.01 keeps the line from coinciding with the surface it lies on.
  for (Vector3& vertex : ballPath.vertices) vertex.y = projector->hit.point.y + 0.01f;
  shadowLine->SetPoints(ballPath.vertices);
  shadowLine->GetTransform()->SetRotation(Look(Vector3::Up()));
  shadowLine->widthMultiplier = line->widthMultiplier;
}

}  // namespace game
