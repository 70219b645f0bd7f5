/*
 * Breathes fire while the button is held and energy lasts. For an active hero, Control switches
 * isActive and pays the energy; OnEachFrame then deals damage at intervals for as long as isActive
 * holds. As isActive is synced, the effects can follow it through trackIsActive on other peers
 * too.
 */
#include "match/powers/fire/FireBreathing.h"

#include "engine/world/Clock.h"
#include "match/hero/Hero.h"
#include "match/hero/StatusHandler.h"
#include "match/hero/rig/HeroTransformSyncher.h"
#include "match/net/InputState.h"
#include "match/players/NetworkCharacter.h"
#include "match/players/PlayerData.h"
#include "match/powers/PowerTools.h"
#include "match/powers/WorldEvents.h"

namespace game {

REGISTER(FireBreathingProperties);
REGISTER(FireBreathing);

bool FireBreathingConsumer::CanConsume() const { return IsHealthy() && HasReserve(); }

Routine FireBreathing::StartUp() {
  co_await Superpower::StartUp();
  Props = Properties<FireBreathingProperties>();
  EnergyConsumer = std::make_unique<FireBreathingConsumer>(*this);
  if (Hero()->IsActive()) WorldEvents::OnFreezeEvent->Add(this, &FireBreathing::OnFreezeEvent);
  OnReady();
}

void FireBreathing::OnEachFrame() {
  if (!IsReady) return;
  if (Hero()->IsActive()) Control();
  if (isActive && Clock::Now() >= nextDealDamageTime) DealFireDamage();
  // Stands outside Control, so that a change that came in through the sync is noticed as well.
  trackIsActive.Check(isActive);
}

void FireBreathing::Control() {
  constexpr double kKindling = 0.2;
  bool isWanted = Hero()->Input->Super.State && EnergyConsumer->CanConsume();
  if (isWanted && isActive) EnergyConsumer->Consume();
  if (isWanted == isActive) return;
  isActive = isWanted;
  // Reached on a switch alone, so holding the button doesn't put the burn off. Lit at 5, the fire
  // burns at about 5.2, then 5.6 and 6.0 with an attackInterval of 0.4.
  nextDealDamageTime = Clock::Now() + kKindling;
  Hero()->Status->collectEnergy = !(isWanted && Props.disableEnergyCollectionWhenActive);
}

void FireBreathing::DealFireDamage() {
  nextDealDamageTime = Clock::Now() + Props.attackInterval;
  const Transform& head = *Hero()->Syncher()->Bones[HeroRig::Head];
  Vector3 mouth = head.Position(), ahead = head.Forward();
  WorldEvents::OnFireEvent->RaiseGuarded(mouth + ahead * maxAttackDistance / 2, maxAttackDistance);

  Ref<PlayerData> record = Hero()->Character()->Data();
  // The fire event above is raised even when the hero isn't active here; damage needs an active
  // one.
  if (!Hero()->IsActive() || !record) return;
  DamageInfo burn = DamageInfo::Create(Hero(), DamageType::Fire, {}, record->AttackValue * Props.attackMultiplier);
  for (game::Hero& other : *game::Hero::Spawned) {
    if (other.Character()->TeamID() == record->TeamID()) continue;
    Vector3 way = other.LiveBreastPosition() - mouth;
    if (Length(way) <= maxAttackDistance && Angle(ahead, way) <= maxAttackAngle) other.Status->AddDamage(burn);
  }
}

void FireBreathing::OnFreezeEvent(Vector3 position, float radius) {
  if (!IsReady || !Hero()->Input->Super.State || !PowerTools::IsHealthy(*Hero())) return;
  // Nothing is switched off here: without energy CanConsume fails, and the next Control ends the
  // breath.
  if (Distance(Hero()->LiveBreastPosition(), position) < radius)
    Hero()->Status->ModifyEnergy(-Hero()->Status->Energy());
}

}  // namespace game
