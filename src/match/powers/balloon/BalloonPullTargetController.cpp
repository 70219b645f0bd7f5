/*
 * Runs one victim's pull as a small state machine driven by the clock. Pull sets the times and
 * enables the component; each physics step then derives the state from them, first the rope's
 * flight, then the lifting. Damage lowers the balloon count through an RPC of the power, and a
 * count of zero ends the pull just as lost time or a lost caster does. Entering a state does the
 * one-time work, while late frames only place rope and balloons. Headless peers keep state and
 * count but have no rope or balloon pool.
 */
#include "match/powers/balloon/BalloonPullTargetController.h"

#include "engine/graphics/LineRenderer.h"
#include "engine/graphics/MeshRenderer.h"
#include "engine/physics/Physics.h"
#include "engine/world/Random.h"
#include "foundation/time/TaskMaster.h"
#include "match/hero/BodyParts.h"
#include "match/hero/movement/JumpKickAction.h"
#include "match/hero/movement/Movement.h"
#include "match/hero/rig/HeroRig.h"
#include "match/players/ModeEventsBase.h"
#include "match/players/NetworkCharacter.h"
#include "match/players/Players.h"
#include "match/players/Teams.h"
#include "match/powers/PowerTools.h"
#include "match/presentation/camera/SuperCoolEffect.h"
#include "match/rules/arena/ropes/Rope.h"

namespace game {

REGISTER(BalloonPullTargetController);

// The listeners that end the pull or count damage are needed on headless peers too, so they are
// added before the early return. Balloons are blue when the victim is not of the local team,
// otherwise red.
void BalloonPullTargetController::SetUp() {
  ModeEventsBase::OnHealthStateChange->Add(this, &BalloonPullTargetController::OnHealthStateChange);
  ModeEventsBase::OnPlayerTookDamage->Add(this, &BalloonPullTargetController::OnPlayerTookDamage);
  game::Hero::OnDestroyed->Add(this, &BalloonPullTargetController::OnHeroDestroyed);
  if (Superpower::IsHeadless) return;
  rope = GetInChildren<Rope>();
  balloonPool.emplace(balloonEtalon);
  useBlueColor = Teams::LocalTeam() != Hero->Character()->TeamID();
  balloonEtalon->Get<MeshRenderer>()->mesh = useBlueColor ? blueBalloonMesh : redBalloonMesh;
  SuperCoolEffect::OnPlay->Add(this, &BalloonPullTargetController::UpdateRendererStates);
  SuperCoolEffect::OnStop->Add(this, &BalloonPullTargetController::UpdateRendererStates);
  UpdateRendererStates();
}

// ---- The timeline

void BalloonPullTargetController::Pull(BalloonPull* superpower, BodyOrgan organ, int balloons) {
  // Manager and props come first, because the times and the damage threshold below are worked out
  // from them. The state is left to the next physics step.
  Manager = superpower;
  props = superpower->Props;
  // Replaces the configured count in this copy, so a resumed pull starts with the balloons it had
  // left.
  props.balloonCount = balloons;
  bodyOrgan = organ;
  projectileCastTime = Clock::Now();
  startTime = projectileCastTime + FlightTime(props.projectileSpeed);
  endTime = startTime + props.pullDuration;
  requiredDamageForBalloonPop = DamagePerBalloon();
  SetEnabled(true);

  Stun(0.5);
  if (auto* kicking = Hero->IsActive() ? Hero->Movement->GetAction<JumpKickAction>() : nullptr)
    kicking->DelayFor(props.pullDuration);
  if (Superpower::IsHeadless) return;
  // The segments add up to 80% of the pull distance: with 3 and ten segments, each is 0.24 long.
  rope->segmentDistance = props.pullRopeDistance / float(rope->segmentCount) * 0.8f;
  PlayAny(balloonZapSfx, Loudness(), RigOf(*Hero).pelvis->Position());
}

// Rope coiling happens only on entering ProjectileCasting. A resumed pull may already be past its
// start time, and the next step would then go straight from None to Pull with the rope never
// initialised.
void BalloonPullTargetController::EndIn(double seconds) {
  SetState(PullState::ProjectileCasting);  // the rope begins there
  Skip(endTime, seconds, {&projectileCastTime, &startTime, &endTime});
}

// Stop and SetBalloonCount(0) call each other. The loop ends because SetState ignores an unchanged
// state and SetBalloonCount an unchanged count.
void BalloonPullTargetController::Stop() {
  SetEnabled(false);
  SetState(PullState::None);
}

void BalloonPullTargetController::OnPhysicsStep() {
  double now = Clock::Now();
  if (!Caster() || now >= endTime) return Stop();
  SetState(now < startTime ? PullState::ProjectileCasting : PullState::Pull);
  if (now < projectileCastTime + kThrustDuration) ThrustArm(Side::Right);
  if (state == PullState::Pull && Hero->IsActive()) {
    TakeBlame();
    Lift();
  }
  // There is a rope only where things are drawn. With solverIterations at 5 this adds four passes.
  if (rope)
    for (int pass = 1; pass < rope->solverIterations; ++pass) rope->ApplyConstraint();
}

void BalloonPullTargetController::SetState(PullState value) {
  if (std::exchange(state, value) != value) OnStateChanged();
}

void BalloonPullTargetController::OnStateChanged() {
  if (state == PullState::None) SetBalloonCount(0);
  // Probes at once, since Lift looks for ground only on every fourth step and would until then
  // work with none or with that of an earlier pull.
  if (state == PullState::Pull) {
    SetBalloonCount(props.balloonCount);
    if (Hero->IsActive()) ProbeGround();
  }
  if (Superpower::IsHeadless) return;
  rope->GetObject()->SetActive(IsBusy());
  if (state == PullState::ProjectileCasting) CoilRope();
  UpdateRendererStates();
}

// Only the knee is driven: the rest dangles from it. It is so light that without buoyancy the head would scrape.
void BalloonPullTargetController::Lift() {
  // The goal hangs 2 to 3 above the ground. Height is left out of the distance to the caster, so a
  // victim within pullRopeDistance only hovers; farther out, the goal moves up to kLead towards
  // the caster.
  constexpr float kHeight = 2.5f, kBob = 0.5f, kLead = 60 * Physics::kStep, kShareOfGap = 0.35f;
  if (Clock::Steps() % 4 == 0) ProbeGround();
  if (!ground) return;
  Vector3 goal = *ground + Vector3(0, kHeight + kBob * float(std::sin(Clock::Now())), 0);
  Vector3 overCaster = Caster()->Body->Breast.Position();
  overCaster.y = goal.y;
  if (Distance(goal, overCaster) > props.pullRopeDistance) goal = MoveTowards(goal, overCaster, kLead);
  BodyPart& knee = *Hero->Body->GetBodyPart(bodyOrgan);
  float mass = 0;
  for (BodyPart* part : Hero->Body->All) mass += part->rigid->useGravity ? part->rigid->mass : 0;
  // Gravity acts on all parts but only the knee is pushed, so the knee gets the whole body's
  // share: with 10 of falling mass and a knee of 1, ten times the speed gravity adds in a step.
  Vector3 buoyancy = -Physics::Gravity() * Physics::kStep * mass / knee.rigid->mass;
  // Dividing by the step gives the speed that would close the gap in one step; 0.35 of it leaves
  // 0.65 of a gap of 1 and so avoids a jerk.
  knee.rigid->SetVelocity((goal - knee.Position()) / Physics::kStep * kShareOfGap + buoyancy);
}

// Finding nothing clears the old point, and Lift then leaves the knee alone.
void BalloonPullTargetController::ProbeGround() {
  RayHit hit;
  bool hits = PowerTools::FindGround(Hero->Body->Breast.Position(), 20, hit);
  ground = hits ? std::optional(hit.point) : std::nullopt;
}

// ---- What ends it early

void BalloonPullTargetController::OnHealthStateChange(NetworkCharacter* character, HealthState health) {
  if (health != HealthState::Healthy && Caster() == character->Hero()) Stop();
}

void BalloonPullTargetController::OnHeroDestroyed(game::Hero* hero) {
  if (Caster() == hero && !Hero->GetObject()->IsEnding()) Stop();
}

// Counts only where the victim is active, and sends the new count to the peers instead of changing
// it here.
void BalloonPullTargetController::OnPlayerTookDamage(const Hit& hit) {
  if (!Hero->IsActive() || state != PullState::Pull || Hero != HeroOf(hit.victim) || !Caster()) return;
  requiredDamageForBalloonPop -= hit.amount;
  if (requiredDamageForBalloonPop > 0) return;
  // Starts again from the full threshold: surplus damage is lost, and one hit pops at most one
  // balloon.
  requiredDamageForBalloonPop = DamagePerBalloon();
  Manager->RpcReduceBalloons.Everywhere(Hero->Character()->NetId(), balloonCount - 1);
}

int BalloonPullTargetController::DamagePerBalloon() const {
  Ref<PlayerData> record = Caster()->Character()->Data();
  return record ? int(props.damageInPercentagePerBalloon) * record->Attack() : 0;
}

// Below zero counts as zero. Going from 3 to 2 gives a delta of -1, which pops one balloon where
// they are drawn.
void BalloonPullTargetController::SetBalloonCount(int count) {
  count = std::max(count, 0);
  int delta = count - std::exchange(balloonCount, count);
  if (delta == 0) return;
  if (!Superpower::IsHeadless) OnBalloonCountChange(delta);
  if (count == 0) Stop();
}

// ---- What is seen

Vector3 BalloonPullTargetController::Knot() const { return RigOf(*Hero).GetBodyPart(bodyOrgan)->Position(); }

void BalloonPullTargetController::OnLateFrame() {
  if (Superpower::IsHeadless || !IsBusy() || !Caster()) return;
  PlaceRope();
  PlaceBalloons();
}

void BalloonPullTargetController::CoilRope() {
  Vector3 hand = rope->StartPoint = rope->EndPoint = RigOf(*Caster()).rightHand->Position();
  rope->Init();
  for (Rope::RopeSegment& segment : rope->segments) segment = {hand, hand};
}

void BalloonPullTargetController::PlaceRope() {
  rope->StartPoint = RigOf(*Caster()).rightHand->Position();
  // The eased end runs ahead of time: halfway through the flight it has covered 0.875 of the way
  // to the knee.
  rope->EndPoint = Lerp(rope->StartPoint, Knot(), Evaluate(Ease::OutCubic, Progress(projectileCastTime, startTime)));
  // The rope swings in steps, but its ends must keep up with each frame's hand and knee.
  LineRenderer& line = *rope->Get<LineRenderer>();
  line.SetPoint(0, rope->StartPoint);
  line.SetPoint(line.PointCount() - 1, rope->EndPoint);
}

// Each has its place in the bunch, counted from the newest, so that it keeps it when others pop.
void BalloonPullTargetController::PlaceBalloons() {
  balloonJoint->SetPose(Knot(), {});
  // With three balloons the oldest has place 3 at 360 degrees, the others 240 and 120. Popping
  // takes the oldest, and the two left are again places 2 and 1. The decrement must stay in the
  // last use of place.
  for (int place = balloons.Count(); const Ref<Transform>& balloon : balloons) {
    float around = 360 * float(place) / float(std::max(props.balloonCount, 1));
    float sway = float(std::sin(Clock::Now() * 2.3 + 2 * place--));
    balloon->SetLocalRotation(Euler(0, around + 14 * sway, 0) * Euler(balloonSpread + 4 * sway, 0, 0));
  }
}

void BalloonPullTargetController::OnBalloonCountChange(int delta) {
  balloonJoint->GetObject()->SetActive(balloonCount > 0);
  for (int i = 0; i < delta; ++i) AddBalloon();
  for (int i = 0; i < -delta; ++i) PopBalloon();
  PlaceBalloons();
}

void BalloonPullTargetController::AddBalloon() {
  Ref<Transform> balloon = balloonPool->Pop(false);
  // The delay is read before the balloon joins the list, so three new ones inflate after 0, 0.2
  // and 0.4 seconds.
  TaskMaster::AddDelayed({this, [this, balloon] { Inflate(balloon); }}, balloons.Count() * 0.2);
  balloons.Add(balloon);
}

void BalloonPullTargetController::Inflate(const Ref<Transform>& balloon) {
  // It may have been popped while waiting for its turn; shown now, it would be a balloon nobody
  // counts.
  if (!balloons.Contains(balloon)) return;
  balloon->GetObject()->SetActive(true);
  Tweens::Scale(balloon.Get(), Vector3(1), 0.3f).From(Vector3(0.1f)).Ease(Ease::OutBack).PlayOnce();
  PlayAny(balloonInflateSfx, Loudness(), RigOf(*Hero).pelvis->Position());
}

void BalloonPullTargetController::PopBalloon() {
  // The position is taken before the balloon goes back to the pool, as shreds and sound still need
  // it.
  Vector3 place = balloons[0]->ToWorld({0, balloonHeight, 0});
  balloonPool->Return(balloons[0]);
  balloons.RemoveAt(0);
  Ref<ParticleSystem> shreds = balloonPopFX.Get(place, GetTransform());
  shreds->Settings().startColor = {Color::White(), useBlueColor ? bluePopFXColor : redPopFXColor};
  shreds->Play();
  TaskMaster::AddDelayed({this, [this, place, loudness = Loudness()] { PlayAny(balloonPopSfx, loudness, place); }},
                         0.1);
}

// The kill cam may show only one end of the rope.
void BalloonPullTargetController::UpdateRendererStates() {
  bool isShown = IsBusy() && !SuperCoolEffect::IsPlayingNow();
  rope->Get<LineRenderer>()->SetEnabled(isShown);
  for (const Ref<Renderer>& balloon : balloonJoint->GetAllInChildren<Renderer>()) balloon->SetEnabled(isShown);
}

}  // namespace game
