/*
 * Passes a hit on to the shake, slow motion and sound directors as if it were a critical left
 * punch, then plays the particles in the attacker's team. It does nothing unless both sides have a
 * hero.
 */
#include "match/presentation/HitFeedback.h"

#include "match/hero/Hero.h"
#include "match/players/Players.h"
#include "match/presentation/camera/CameraShaker.h"
#include "match/presentation/slowmotion/GameplaySlowMotion.h"
#include "match/presentation/sound/GameplaySfxManager.h"
#include "match/presentation/visuals/GameplayParticles.h"

namespace game {

void ShowCriticalHit(const Hit& hit, Vector3 position) {
  if (!HeroOf(hit.attacker) || !HeroOf(hit.victim)) return;
  // The changes go into a copy, so the caller's hit stays as it was. The flags are replaced, not
  // added to.
  Hit shown = hit;
  shown.type = DamageType::LeftPunch;
  shown.flags = DamageFlags::Critical;
  // Generic, as the three directors are of different types; one that is missing is passed over.
  auto tell = [&](const auto& director) {
    if (director) director->OnPlayerTookDamage(shown);
  };
  tell(CameraShaker::Inst());
  tell(GameplaySlowMotion::Inst());
  tell(GameplaySfxManager::Inst());
  if (Ref<GameplayParticles> particles = GameplayParticles::Inst())
    particles->PlayHit(hit.attacker->TeamID(), position, HeroOf(hit.attacker)->GetTransform());
}

}  // namespace game
