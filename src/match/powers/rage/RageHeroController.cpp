/*
 * Applies a rage to a hero: stat multipliers, outline and emission colours, and fumes at the head.
 * The base class flips the rage flag by its clock and calls OnInRangeChanged, which refreshes the
 * visuals through Show and the multipliers through SetFactors. SetUp has to supply the hero first,
 * because Show and the position and team queries dereference it. A change of health away from
 * Healthy ends the rage early through CalmDown.
 */
#include "match/powers/rage/RageHeroController.h"

#include "engine/graphics/Particles.h"
#include "engine/world/Object.h"
#include "match/hero/Hero.h"
#include "match/hero/HeroComponentReferences.h"
#include "match/hero/movement/HeadbuttAction.h"
#include "match/hero/movement/Movement.h"
#include "match/hero/movement/PunchAction.h"
#include "match/hero/movement/WalkAction.h"
#include "match/hero/rig/HeroTransformSyncher.h"
#include "match/players/ModeEventsBase.h"
#include "match/players/NetworkCharacter.h"
#include "match/players/PlayerData.h"
#include "match/powers/PowerTools.h"
#include "match/presentation/camera/SuperCoolEffect.h"
#include "match/presentation/visuals/PlayerSkinnedMesh.h"

namespace game {

REGISTER(RageHeroController);

void RageHeroController::OnCreate() {
  RageTargetController::OnCreate();
  ModeEventsBase::OnHealthStateChange->Add(this, &RageHeroController::OnHealthStateChange);
}

void RageHeroController::SetUp(game::Hero* hero) {
  Hero = hero;
  record = hero->Character()->Data();
  // Passing false writes 1 for each factor, so it doesn't matter that Props holds no rage's values
  // yet.
  SetFactors(false);
  PlayerSkinnedMesh* mesh = hero->Refs->playerSkinnedMesh.Get();
  if (!mesh) return;
  // The normal outline has to be read before Show first changes it, as Show restores these two
  // values when a rage ends.
  defaultOutlineWidth = mesh->OutlineWidth();
  defaultOutlineColor = mesh->OutlineColor();
  auto glow = [mesh](Color to) {
    return Tweens::Value(mesh, &PlayerSkinnedMesh::GetEmissionColor, &PlayerSkinnedMesh::SetEmissionColor, to, 0.1f);
  };
  // A flash of 0.3 s: 0.1 up to the rage colour, 0.1 held, 0.1 back to black.
  rageStartTween = Tweens::Sequence(this).Append(glow(inRageOutlineColor)).Interval(0.1f).Append(glow(Color::Black()));
  SuperCoolEffect::DefineStates(GetObject());
  fumes->GetTransform()->SetParent(hero->Syncher()->RenderRig->head.Get(), false);
}

void RageHeroController::OnDestroying() {
  RageTargetController::OnDestroying();
  // The player's record outlives the hero, so a raised attack multiplier would stay in it if this
  // were left out.
  SetFactors(false);
}

Vector3 RageHeroController::Position() const { return Hero->Syncher()->Bones[HeroRig::Pelvis]->Position(); }
uint8_t RageHeroController::TeamId() const { return Hero->Character()->TeamID(); }
bool RageHeroController::CanBeInfected() const { return !inRage && PowerTools::IsHealthy(*Hero); }
bool RageHeroController::IsControlledLocally() const { return PowerTools::IsLocal(*Hero); }

void RageHeroController::OnHealthStateChange(NetworkCharacter* character, HealthState state) {
  // The event reports changes for other characters too, hence the comparison of ids.
  if (state != HealthState::Healthy && character->NetId() == NetId()) CalmDown();
}

void RageHeroController::OnInRangeChanged() {
  Show();
  SetFactors(inRage);
}

void RageHeroController::Show() {
  Ref<PlayerSkinnedMesh> mesh = Hero->Refs->playerSkinnedMesh;
  if (!mesh) return;
  mesh->SetOutlineWidth(inRage ? inRageOutlineWidth : defaultOutlineWidth);
  mesh->SetOutlineColor(inRage ? inRageOutlineColor : defaultOutlineColor);
  // The flash marks an infection only; whoever started the rage gets just the outline and the
  // fumes.
  if (inRage && isInfected) rageStartTween.Restart();
  inRage ? fumes->Play() : fumes->Stop();
}

void RageHeroController::SetFactors(bool rages) {
  auto set = [rages](StackedFloatDictionary& factors, float factor) { factors.Set("rage", rages ? factor : 1); };
  // The record comes before the check of the hero, so the attack factor is reset even while the
  // hero is being destroyed.
  if (record) set(record->AttackMultipliers, Props.rageAttackMultiplier);
  if (!Hero || Hero->IsBeingDestroyed() || !Hero->IsActive()) return;
  set(Hero->Movement->walking->WalkSpeedMultiplier, Props.rageWalkSpeedMultiplier);
  set(Hero->Movement->punching->PunchIntervalMultiplier, Props.ragePunchIntervalMultiplier);
  set(Hero->Movement->headbutting->HeadbuttIntervalMultiplier, Props.rageHeadbuttIntervalMultiplier);
}

}  // namespace game
