#include "match/presentation/HitFeedback.h"

#include "match/hero/Hero.h"
#include "match/presentation/Players.h"
#include "match/presentation/camera/CameraShaker.h"
#include "match/presentation/slowmotion/GameplaySlowMotion.h"
#include "match/presentation/sound/GameplaySfxManager.h"
#include "match/presentation/visuals/GameplayParticles.h"

namespace game {

void ShowCriticalHit(const Ref<PlayerData>& aggressor, const Ref<PlayerData>& victim, uint16_t damage,
                     Vector3 position) {
  if (!HeroOf(aggressor) || !HeroOf(victim)) return;
  auto tell = [&](const auto& director) {
    if (director) director->OnPlayerTookDamage(aggressor, victim, damage, DamageType::LeftPunch, DamageFlags::Critical);
  };
  tell(CameraShaker::Inst());
  tell(GameplaySlowMotion::Inst());
  tell(GameplaySfxManager::Inst());
  if (Ref<GameplayParticles> particles = GameplayParticles::Inst())
    particles->PlayHit(aggressor->TeamID(), position, HeroOf(aggressor)->GetTransform());
}

}  // namespace game
