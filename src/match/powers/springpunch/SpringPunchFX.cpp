/*
 * Shows the gloves while the power is drawn, and for each shot sends one out on a spring and
 * fetches it back. OnPunch clears away a flight still under way and starts Launch as a routine, so
 * one flight runs at a time. Launch flies out, shows the impact, returns, and leaves the gloves
 * shown or hidden as the power then is. The blow itself is dealt by SpringPunch.
 */
#include "match/powers/springpunch/SpringPunchFX.h"

#include "engine/world/Clock.h"
#include "engine/world/Object.h"
#include "match/hero/Hero.h"
#include "match/hero/rig/HeroTransformSyncher.h"
#include "match/hero/rig/SkinElement.h"
#include "match/players/NetworkCharacter.h"
#include "match/players/Teams.h"
#include "match/powers/springpunch/SpringPunch.h"
#include "match/presentation/decoration/SpringRenderer.h"
#include "match/presentation/sound/GameplaySfxManager.h"
#include "match/presentation/visuals/GameplayParticles.h"

namespace game {

REGISTER(SpringPunchFX);

namespace {

Tween PopOf(Transform* glove) {
  return Tweens::Punch(glove, PosePart::Scale, glove->LocalScale() * 1.5f, 0.25f, 1, 1).Ease(Ease::InOutQuad);
}

float Progress(double start, float duration) { return InverseLerp(0, duration, float(Clock::Now() - start)); }

}  // namespace

// At t = 0.5 the point is a quarter p0, half p1 and a quarter p2: the curve bends towards p1
// without touching it.
Vector3 SpringPunchFX::GetBezierCurvePoint(Vector3 p0, Vector3 p1, Vector3 p2, float t) {
  return Lerp(Lerp(p0, p1, t), Lerp(p1, p2, t), t);
}

void SpringPunchFX::SetUp() {
  Super = Get<SpringPunch>();
  bool isFriend = Teams::LocalTeam() == Super->Hero()->Character()->TeamID();
  for (const Ref<SkinElement>& glove : {leftGlove, rightGlove}) {
    Wear(*glove);
    List<Ref<Material>> materials = glove->Renderer()->Materials();
    materials[0] = isFriend ? blueGloveMaterial : redGloveMaterial;
    glove->Renderer()->SetMaterials(materials);
  }
  // After Wear, as the pop is measured from the scale the glove has at this moment.
  leftActivateTween = PopOf(leftGlove->GetTransform());
  rightActivateTween = PopOf(rightGlove->GetTransform());
  Super->onPunch.Add(this, &SpringPunchFX::OnPunch);
}

void SpringPunchFX::ShowGloves(bool shown) {
  for (const Ref<SkinElement>& glove : {leftGlove, rightGlove}) glove->GetObject()->SetActive(shown);
}

void SpringPunchFX::OnActiveChanged(bool isActive) {
  // A glove in flight stays visible when the power is put away; Launch hides it on its return.
  ShowGloves(isActive || currentAnimation.IsRunning());
  if (!isActive) return;
  leftActivateTween.Restart();
  rightActivateTween.Restart();
  armSfx.Play(Super->Hero()->BreastPosition());
}

const AnchoringPreset* SpringPunchFX::AnchorOf(const SkinElement& glove) const {
  return glove.PresetFor(Super->Hero()->HeroId());
}

void SpringPunchFX::Retract() {
  for (const Ref<SpringRenderer>& spring : {leftSpring, rightSpring}) spring->GetObject()->SetActive(false);
  for (const Ref<SkinElement>& glove : {leftGlove, rightGlove})
    if (const AnchoringPreset* anchor = AnchorOf(*glove)) anchor->ApplyTo(*glove->GetTransform());
}

void SpringPunchFX::OnPunch(bool useRightHand) {
  Hero* target = Super->ShownTarget();
  if (!target) return;
  // A stopped flight never reaches its own Retract, so glove and spring are put back here before
  // the next one starts.
  Stop(currentAnimation);
  Retract();
  ShowGloves(true);
  launchSfx.Play(Super->Hero()->BreastPosition());
  Ref<Transform> head = target->Syncher()->RenderRig->head;
  currentAnimation = Start(useRightHand ? Launch(rightGlove, rightSpring, head) : Launch(leftGlove, leftSpring, head));
}

// ---- The flight

Vector3 SpringPunchFX::Flight::Hand() const { return glove->Parent()->Position(); }

void SpringPunchFX::Flight::Place(float share) {
  Vector3 hand = Hand();
  // A share of 0 is the hand, 1 the far end. For a distance of 5 the curve is pulled 2 units along
  // the parent's up axis.
  glove->SetPosition(GetBezierCurvePoint(hand, hand + glove->Parent()->Up() * (0.4f * distance), far, share));
  spring->StartPoint = MoveTowards(hand, far, springStartOffsetDistance);
  spring->EndPoint = glove->Position();
  spring->OnEachFrame();  // its own turn came before the routines'
}

Routine SpringPunchFX::Launch(Ref<SkinElement> glove, Ref<SpringRenderer> spring, Ref<Transform> target) {
  const AnchoringPreset* anchor = AnchorOf(*glove);
  if (!anchor) co_return Log::Error("Anchor Preset is null");
  Vector3 head = target->Position();
  Flight flight{glove->GetTransform(), spring};
  // Zero when the head is nearer than the offset. The duration is fixed here: 3 units at speed 15
  // take 0.2 s, even if the target moves meanwhile.
  flight.distance = std::max(0.0f, Distance(flight.glove->Position(), head) - targetOffsetDistance);
  const float duration = flight.distance / Super->Props.gloveSpeed;
  spring->GetObject()->SetActive(true);
  spring->GetTransform()->SetRotation(Look(head - flight.Hand()));

  for (double start = Clock::Now(); Super->IsReady;) {
    // If the target vanishes, the glove flies on to where the head was last.
    if (target) head = target->Position();
    flight.far = MoveTowards(head, flight.Hand(), targetOffsetDistance);
    flight.Place(Evaluate(Ease::InOutCubic, Progress(start, duration)));
    flight.glove->LookAt(head);
    // Tested after placing, so the last placement has the full share and the glove ends at the far
    // point.
    if (Clock::Now() > start + duration) break;
    co_await NextFrame();
  }
  if (!Super->IsReady) co_return;
  ShowImpact(flight.far, head);

  const Quaternion struck = flight.glove->Rotation();
  // The start lies ahead by the hit stop: until then the share stays 1 and the glove rests where
  // it struck. The far point no longer follows the target, while the hand end still follows the
  // hand.
  for (double start = Clock::Now() + HitStop(); Clock::Now() <= start + duration;) {
    float share = Evaluate(Ease::InOutCubic, 1 - Progress(start, duration));
    flight.Place(share);
    // Turns from the struck rotation at share 1 to the anchor's at 0, so Retract causes no visible
    // jerk.
    flight.glove->SetRotation(Slerp(flight.glove->Parent()->Rotation() * Euler(anchor->localRotation), struck, share));
    co_await NextFrame();
    if (!Super->IsReady) co_return;
  }
  Retract();
  ShowGloves(Super->IsDrawn());
}

// Either manager may be absent; its part is then left out.
void SpringPunchFX::ShowImpact(Vector3 glove, Vector3 head) {
  Hero& user = *Super->Hero();
  if (GameplaySfxManager::HasInstanceCheck()) GameplaySfxManager::Inst()->PlayPunch(glove, true);
  if (GameplayParticles::HasInstanceCheck())
    GameplayParticles::Inst()->PlayHit(user.Character()->TeamID(), (glove + head) / 2, user.GetTransform());
}

}  // namespace game
