/*
 * Shows a backpack on the bomber for a while after each throw and sets up the pool from which
 * bombs take their blast. OnPlantAnimationStart moves hideBackpackTime on and starts ShowBackpack
 * if it isn't running; that routine reads the time anew each frame, so one run can serve several
 * throws. RefreshVisibility switches the backpack and has the hero's skin follow.
 */
#include "match/powers/bomber/BomberFX.h"

#include "engine/graphics/Particles.h"
#include "foundation/math/EasingFunctions.h"
#include "match/hero/Hero.h"
#include "match/hero/rig/SkinElement.h"
#include "match/powers/bomber/Bomber.h"
#include "match/presentation/camera/SuperCoolEffect.h"
#include "match/presentation/visuals/GameplayParticles.h"
#include "match/presentation/visuals/HeroSkinTarget.h"

namespace game {

REGISTER(BomberFX);

void BomberFX::OnFirstFrame() {
  backpack->Renderer()->SetEnabled(BackpackIsVisible());
  // The pool is shared by id, so a second bomber in the match finds it and makes none.
  if (Ref<GameplayParticles> particles = GameplayParticles::Inst(); particles && !particles->Pools.Find(EXPLOSION_ID))
    particles->CreatePool(EXPLOSION_ID, {explosionFX});
}

void BomberFX::OnSuperpowerReady() {
  if (Superpower::IsHeadless) {
    Log::Error("Error, the BomberFX is spawned in headless mode");
    return engine::Destroy(GetObject());
  }
  skinTarget = Manager()->Hero()->GetInChildren<HeroSkinTarget>();
  backpack->SetUp(skinTarget.Get());
  SuperCoolEffect::OnStop->Add(this, &BomberFX::RefreshVisibility);
}

void BomberFX::OnPlantAnimationStart() {
  hideBackpackTime = Clock::Now() + backpackVisibilityDuration;
  if (!backpackCoroutine.IsStarted()) backpackCoroutine.Start(ShowBackpack());
  throwSfx.PlayRandom(Manager()->Hero()->BreastPosition());
}

// Another throw moves its times on meanwhile.
Routine BomberFX::ShowBackpack() {
  using EasingFunctions::Back;
  constexpr double kPop = 0.25;  // seconds
  auto shareSince = [](double time) { return Clamp01(float((Clock::Now() - time) / kPop)); };
  Ref<Transform> look = backpack->Renderer()->GetTransform();
  RefreshVisibility();
  // A throw at 10 with a duration of 2.5 hides the backpack at 12.5: it grows from 10 to 10.25,
  // stays at full size, and shrinks from 12.25 to 12.5.
  while (look && Clock::Now() < ShowBackpackTime() + kPop) {
    look->SetLocalScale(Vector3(Back::Out(shareSince(ShowBackpackTime()))));
    co_await NextFrame();
  }
  while (look && BackpackIsVisible()) {
    look->SetLocalScale(Vector3(1 - Back::In(shareSince(hideBackpackTime - kPop))));
    co_await NextFrame();
  }
  RefreshVisibility();
}

void BomberFX::RefreshVisibility() {
  if (!backpack) return;  // it has gone with its hero
  backpack->Renderer()->SetEnabled(BackpackIsVisible());
  skinTarget->RefreshVisability();
}

}  // namespace game
