/*
 * Helpers shared by the powers: they choose targets, probe the surroundings with rays, play sounds
 * and work the local player's buttons. They keep no state of their own and take the hero, who
 * needs a character for the questions of health, team and control.
 */
#include "match/powers/PowerTools.h"

#include "engine/audio/AudioSource.h"
#include "engine/physics/Physics.h"
#include "engine/world/Random.h"
#include "match/hero/AimDriver.h"
#include "match/hero/BodyParts.h"
#include "match/hero/Hero.h"
#include "match/players/NetworkCharacter.h"
#include "match/presentation/hud/GameUI.h"
#include "match/presentation/hud/controls/DigitalSuperpowerButton.h"
#include "match/presentation/hud/controls/UIInputController.h"

namespace game::PowerTools {

namespace {

// Null for a hero steered elsewhere or while there is no GameUI, so the button helpers below do
// nothing then.
Ref<UIInputController> ControlsOf(Hero& hero) {
  return IsLocal(hero) && GameUI::HasInstanceCheck() ? GameUI::Inst()->inputController : nullptr;
}

}  // namespace

bool IsHealthy(Hero& hero) { return hero.Character()->HealthState() == HealthState::Healthy; }

bool IsLocal(Hero& hero) { return hero.Character()->IsControlledLocally(); }

Ref<Hero> NearestEnemy(Hero& hero, float radius) { return NearestEnemy(hero, hero.Body->Breast.Position(), radius); }

Ref<Hero> NearestEnemy(Hero& hero, Vector3 from, float radius) {
  Ref<Hero> nearest;
  // Squares are compared, which saves the roots. A radius of 10 starts at 100, so an enemy exactly
  // 10 away is left out, and of equally near ones the first stays.
  float least = radius * radius;
  for (Hero& other : *Hero::Spawned) {
    // This leaves out the hero himself too.
    if (other.Character()->TeamID() == hero.Character()->TeamID()) continue;
    if (!IsHealthy(other) || AimDriver::IgnoredHeroes->Contains(&other)) continue;
    float distance = LengthSquared(other.Body->Breast.Position() - from);
    if (distance >= least) continue;
    least = distance;
    nearest = &other;
  }
  return nearest;
}

bool IsBlocked(Vector3 from, Vector3 to, RayHit* hit) {
  return Physics::Ray(from, to - from, Distance(from, to), {"Dynamic", "Environment", "Mover"}, hit);
}

bool FindGround(Vector3 from, float depth, RayHit& ground, LayerMask besides) {
  LayerMask layers{"Environment", "Mover"};
  // The caller's layers are added to the two standard ones and don't replace them.
  layers.bits |= besides.bits;
  return Physics::Ray(from, -Vector3::Up(), depth, layers, &ground);
}

// Needs a hit from a ray that struck something, as the collider is used unchecked.
bool IsMoving(const RayHit& ground) { return ground.collider->GetObject()->Layer() == Layers::Index("Mover"); }

bool CanBePushed(const Ref<RigidBody>& body) { return body && body->IsActiveAndEnabled() && !body->IsKinematic(); }

void QuietenUnlessLocal(AudioSource& source, Hero& hero) {
  // Scales the present volume, so it belongs once to each source: a second call would leave about
  // 3 % of the original.
  if (!IsLocal(hero)) source.SetVolume(source.Volume() * 0.175f);
}

void PlayAtBreast(AudioSource& source, const Ref<AudioClip>& clip, Hero& hero) {
  source.GetTransform()->SetPosition(hero.BreastPosition());
  source.SetClip(clip);
  source.SetPitch(Random::Float(0.9f, 1.1f));
  source.Play();
}

void ReleaseSuperButton(Hero& hero) {
  if (Ref<UIInputController> controls = ControlsOf(hero)) controls->superButton->ForceRelease();
}

void KeepSuperAndLiftApart(Hero& hero) {
  Ref<UIInputController> controls = ControlsOf(hero);
  if (!controls) return;
  // If both go down in the same frame, the super wins and the lift is released.
  if (VirtualInput::WentDown("super"))
    controls->ReleaseLift();
  else if (VirtualInput::WentDown("lift"))
    controls->superButton->Release();
}

}  // namespace game::PowerTools
