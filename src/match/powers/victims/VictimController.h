#pragma once

#include "engine/world/Object.h"
#include "foundation/core/MonoSpawnable.h"
#include "match/hero/Hero.h"
#include "match/hero/movement/HeroState.h"
#include "match/players/DamageInfo.h"

namespace game {

class HeroRig;
struct SoundIdentityReferenceArray;

// What the controllers of all seizing powers can do with their victim and its caster, who may be gone at any time.
class VictimBond : public Component {
 public:
  Ref<game::Hero> Hero;  // the victim

 protected:
  static constexpr double HAND_AIM_DURATION = 0.06, kThrustDuration = 0.15;

  static float Progress(double from, double to);                                       // of game time, 0 to 1
  static float SecondsUntil(double end);                                               // game time
  static void Skip(double end, double left, std::initializer_list<double*> timeline);  // so that `end` is so near
  static HeroRig& RigOf(game::Hero& hero);                                             // as drawn
  static Vector3 BetweenHands(game::Hero& hero);                                       // as drawn

  virtual Ref<game::Hero> Caster() const = 0;
  double FlightTime(float speed) const;        // from the caster, who must be there
  DamageInfo MagicDamage(float factor) const;  // of his attack; without him it doesn't hurt

  // These do nothing where heroes aren't simulated.
  void ThrustArm(Side side) const;  // the caster's, towards the victim
  void ThrustArms() const;
  void Stun(double seconds) const;  // at least
  void TakeBlame() const;           // the caster, for whatever befalls the victim now and soon

  bool IsLocal() const;  // one of the two is controlled on this device
  float Loudness() const { return IsLocal() ? 1 : 0.35f; }
  static void PlayAny(const SoundIdentityReferenceArray& sounds, float loudness, Vector3 position);
};

// Holds the whole state of one kind of power on one victim, so that it outlasts its caster and serves the next one. It
// hangs below that hero and is enabled while it works. T has `SetUp()` and `IsBusy()`.
// Whoever joins meanwhile is told by `TimeLeft()`, and brought up to that by `EndIn(seconds)`.
template <class T, class Power>
class VictimController : public AutoRefMonoSpawnable<T, VictimBond> {
 public:
  Ref<Power> Manager;  // of the present or last use

  static Ref<T> Of(const Ref<game::Hero>& hero) {
    for (T& controller : *T::Spawned)
      if (hero && controller.Hero == hero) return &controller;
    return {};
  }

  static T& For(const Ref<game::Hero>& hero, const Ref<T>& etalon) {  // found or made
    if (Ref<T> found = Of(hero)) return *found;
    T* made = Clone(etalon, hero);
    made->GetObject()->SetName(etalon->Name());
    made->SetEnabled(false);
    made->Hero = hero;
    made->SetUp();
    return *made;
  }

  static void ForEachOf(const Power& power, FunctionRef<void(T&)> visit) {  // whom it holds now
    for (T& controller : *T::Spawned)
      if (controller.Manager == &power && controller.IsBusy()) visit(controller);
  }

  static bool Holds(game::Hero& hero) {
    Ref<T> controller = Of(&hero);
    return controller && controller->IsBusy();
  }

 protected:
  Ref<game::Hero> Caster() const final { return Manager ? Manager->Hero() : nullptr; }
};

}  // namespace game
