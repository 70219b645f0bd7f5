/*
 * Ties the visible weapons to the drawn state of the power on the same object. Nothing is shown
 * before the power is ready; then SetUp runs once, ahead of the first OnActiveChanged.
 */
#include "match/powers/AimedPowerFX.h"

#include "match/hero/Hero.h"
#include "match/hero/rig/SkinElement.h"
#include "match/net/Headless.h"
#include "match/powers/AimedPower.h"
#include "match/powers/PowerTools.h"
#include "match/presentation/visuals/HeroSkinTarget.h"
#include "match/rules/ModeManagerBase.h"
#include "online/records/GameModeSettings.h"

namespace game {

REGISTER(AimedPowerFX);

float AimedPowerFX::HitStop() {
  Ref<ModeManagerBase> match = ModeManagerBase::Inst();
  return match ? match->Settings()->slowMoTookDamage.sustainTime : 0;
}

void AimedPowerFX::OnCreate() {
  if (EndsOnHeadless(this)) return;
  power = Get<AimedPower>();
}

Routine AimedPowerFX::StartUp() {
  co_await Until([this] { return power->IsReady; });
  SetUp();
  // The present state is passed on by hand, since a weapon drawn before the subscription wouldn't
  // be reported by it.
  OnActiveChanged(power->IsDrawn());
  power->trackIsActive.OnChanged.Add(this, &AimedPowerFX::OnActiveChanged);
}

void AimedPowerFX::Wear(SkinElement& weapon) { weapon.SetUp(power->Hero()->Get<HeroSkinTarget>().Get()); }

void AimedPowerFX::OnEachFrame() {
  if (power->IsReady) PowerTools::KeepSuperAndLiftApart(*power->Hero());
}

}  // namespace game
