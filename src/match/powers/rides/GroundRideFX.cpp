/*
 * Draws a model in place of a hero during a ground ride, with a mark on the ground, a puff at each
 * change and feedback for hits. SetUp waits for the ride to be ready and then subscribes to its
 * changes of activity. OnActiveChanged swaps hero and model and enters Starting, where MoveStart
 * plays the drop before it hands over to Moving. From then on OnLateFrame keeps the model on the
 * pelvis, and in both states it passes a smoothed pace to Animate.
 */
#include "match/powers/rides/GroundRideFX.h"

#include "engine/graphics/Particles.h"
#include "engine/graphics/SkinnedMeshRenderer.h"
#include "match/hero/Hero.h"
#include "match/hero/HeroComponentReferences.h"
#include "match/hero/rig/HeroTransformSyncher.h"
#include "match/net/Headless.h"
#include "match/players/ModeEventsBase.h"
#include "match/players/Players.h"
#include "match/powers/rides/GroundRide.h"
#include "match/presentation/HitFeedback.h"
#include "match/presentation/PlayerRendererComponents.h"

namespace game {

REGISTER(GroundRideFX);

void GroundRideFX::OnCreate() {
  if (!EndsOnHeadless(this)) Super = Get<GroundRide>();
}

void GroundRideFX::OnDestroying() {
  // SetUp has put this under the hero, so it doesn't go away along with this component's own
  // object.
  if (look) Destroy(Ref(look->GetObject()));
}

Routine GroundRideFX::SetUp() {
  co_await Until([this] { return Super->IsReady; });
  look->SetParent(Super->Hero()->GetTransform());  // the kill cam shows what is below a hero
  Super->trackIsActive.OnChanged.Add(this, &GroundRideFX::OnActiveChanged);
  ModeEventsBase::OnPlayerTookDamage->Add(this, &GroundRideFX::OnPlayerTookDamage);
}

Transform& GroundRideFX::Pelvis() const { return *Super->Hero()->Syncher()->RenderRig->pelvis; }

void GroundRideFX::OnActiveChanged(bool isActive) {
  Super->Hero()->Refs->rendering->SetHidden(isActive);
  // Position and speed restart together; otherwise the first frame would measure the distance from
  // where the last ride ended.
  prevPosition = Pelvis().Position();
  moveSpeed = 0;
  SetState(isActive ? MoveState::Starting : MoveState::None);
  if (isActive) WearHerosColors();
  groundPivot->SetPosition(prevPosition);
  for (const Ref<Transform>& pivot : {movePivot, groundPivot}) pivot->GetObject()->SetActive(isActive);
  puff->GetTransform()->SetPosition(prevPosition + Vector3(0, 0.2f, 0));
  puff->Play();
}

void GroundRideFX::WearHerosColors() {
  const List<Ref<Material>>& worn = Super->Hero()->Refs->skinnedMeshRenderer->Materials();
  MeshRenderer& model = *movePivot->GetInChildren<MeshRenderer>();
  // The shorter list sets the limit: with three materials worn and two on the model, two are
  // coloured.
  for (int i = 0; i < std::min(worn.Count(), model.Materials().Count()); ++i)
    model.OwnMaterial(i).SetMainColor(worn[i]->MainColor());
}

void GroundRideFX::SetState(MoveState value) {
  // Ends a drop that is still running, which would otherwise set Moving after the ride is over.
  StopRoutines();
  state = value;
  if (state == MoveState::Starting) Start(MoveStart());
}

// It drops onto the hero, tipping over.
Routine GroundRideFX::MoveStart() {
  constexpr double kDuration = 0.2;
  // The starting point is fixed here while the goal is read anew each frame, so the model still
  // lands on a hero who moves. After 0.1 of the 0.2 s, t is 0.5.
  const Vector3 above = Pelvis().Position() + Vector3::Up();
  const Quaternion from = Pelvis().Rotation() * Euler(-90, 0, 0), to = Pelvis().Rotation() * Euler(60, 0, 0);
  for (const double start = Clock::Now(); Super->IsReady && Clock::Now() < start + kDuration;) {
    float t = float((Clock::Now() - start) / kDuration);
    movePivot->SetPose(Lerp(above, Pelvis().Position(), t), Lerp(from, to, t));
    co_await NextFrame();
  }
  state = MoveState::Moving;
}

void GroundRideFX::OnLateFrame() {
  // The check of the time step also protects the division by it below.
  if (state == MoveState::None || !Super->IsReady || Clock::Delta() <= 0) return;
  Vector3 position = Pelvis().Position();
  // The position is taken over exactly; only the rotation lags, to smooth out turns.
  if (state == MoveState::Moving)
    movePivot->SetPose(position, Lerp(movePivot->Rotation(), Pelvis().Rotation(), Clock::Share(0.4f)));
  for (const Ref<Transform>& pivot : {movePivot, groundPivot})
    pivot->SetLocalScale(Vector3(Super->Hero()->Syncher()->Scale()));
  // Moving 0.1 m in 0.02 s measures 5 m/s, which moveSpeed approaches gradually. At a top speed of
  // 10, a moveSpeed of 5 gives a pace of 0.5.
  moveSpeed = Lerp(moveSpeed, Distance(position, prevPosition) / Clock::Delta(), Clock::Share(0.5f));
  prevPosition = position;
  Animate(InverseLerp(0, Super->TopSpeed(), moveSpeed));
}

bool GroundRideFX::ProbeGround() {
  if (!Super->GroundRaycast(movePivot->Position() + Vector3(0, 0.35f, 0), groundHit)) return false;
  Quaternion heading = Euler(0, movePivot->EulerAngles().y, 0);
  // Only the model's yaw is used; the tilt comes from the ground's normal. The small lift keeps
  // the mark out of the surface. When the ray misses, the mark stays where it was.
  groundPivot->SetPose(groundHit.point + Vector3(0, 0.06f, 0), FromTo(Vector3::Up(), groundHit.normal) * heading);
  return true;
}

void GroundRideFX::OnPlayerTookDamage(const Hit& hit) {
  if (!Super->IsReady || !Super->IsActive() || Super->Hero() != HeroOf(hit.attacker) || !HeroOf(hit.victim)) return;
  Vector3 head = HeroOf(hit.victim)->Syncher()->RenderRig->head->Position();
  ShowCriticalHit(hit, (Pelvis().Position() + head) / 2);
}

}  // namespace game
