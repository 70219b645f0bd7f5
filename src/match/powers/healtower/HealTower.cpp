/*
 * Plants a healing totem and has the hero hold up a stick for it. TrySpawn leaves the planting to
 * TryPlant and starts StickAnimation if that succeeds. The animation shows the stick, holds back
 * grabs and punches, and turns the arms upwards step by step until its time is up.
 */
#include "match/powers/healtower/HealTower.h"

#include "engine/graphics/MeshRenderer.h"
#include "match/hero/BodyParts.h"
#include "match/hero/movement/GrabAction.h"
#include "match/hero/movement/Movement.h"
#include "match/hero/movement/PunchAction.h"
#include "match/hero/rig/SkinElement.h"
#include "match/powers/healtower/HealTowerController.h"
#include "match/presentation/visuals/HeroSkinTarget.h"

namespace game {

REGISTER(HealTowerProperties);
REGISTER(HealTower);

Routine HealTower::StartUp() {
  co_await PlantingPower::StartUp();
  Props = Properties<HealTowerProperties>();
  OnReady();
  // The stick is gone on a headless peer, which is why TrySpawn skips the animation there.
  if (IsHeadless)
    Destroy(shamanStick->GetObject());
  else
    SetUpStick();
}

void HealTower::SetUpStick() {
  shamanStick->SetUp(Hero()->Get<HeroSkinTarget>().Get());
  shamanStick->GetObject()->SetActive(false);
  // The colour is relative to who is watching: his own team's ruby is blue, whatever its TeamID.
  bool isBlue = Teams::LocalTeam() == Hero()->Character()->TeamID();
  rubyRenderer->SetMaterials({isBlue ? blueRubyMaterial : redRubyMaterial});
}

bool HealTower::HasOneLeft() const { return StandFewerThan<HealTowerController>(Props.maxTowerCount); }

bool HealTower::TrySpawn() {
  if (!TryPlant(controllerPrefab)) return false;
  if (!IsHeadless) Start(StickAnimation());
  return true;
}

Routine HealTower::StickAnimation() {
  constexpr double kDuration = 1.5;
  shamanStick->GetObject()->SetActive(true);
  Movement& movement = *Hero()->Movement;
  movement.grabbing->DelayFor(kDuration);
  movement.punching->DelayFor(kDuration);
  movement.grabbing->Reset();
  for (double end = Clock::Now() + kDuration; Clock::Now() < end;) {
    RaiseArms();
    co_await NextStep();
  }
  shamanStick->GetObject()->SetActive(false);
}

void HealTower::RaiseArms() {
  BodyParts& body = *Hero()->Body;
  for (Side side : {Side::Left, Side::Right}) {
    Vector3 outwards = body.Breast.Right() * (side == Side::Left ? -0.2f : 0.2f);
    // Mostly upwards, with a fifth forwards and a fifth to the arm's own side, which is a lean of
    // about 11 degrees each way.
    Vector3 way = body.Breast.Up() + body.Breast.Forward() * 0.2f + outwards;
    auto [shoulder, arm, hand] = body.ArmOf(side);
    for (BodyPart* part : {&shoulder, &arm}) part->ATV1(part->Up(), way, 10);
  }
}

}  // namespace game
