#include "match/presentation/hud/status/PlayerStatusUIStamina.h"

#include "engine/world/Clock.h"
#include "engine/world/Object.h"
#include "match/hero/Hero.h"
#include "match/hero/HeroComponentReferences.h"
#include "match/net/NetworkCharacter.h"
#include "match/rules/ModeEventsBase.h"
#include "models/SharedCatalog.h"

namespace game {

REGISTER(PlayerStatusUIStamina);

void PlayerStatusUIStamina::OnFirstFrame() { Start(SetUp()); }

Routine PlayerStatusUIStamina::SetUp() {
  Ref<Hero> hero = GetInParents<Hero>();
  co_await Until([&] { return hero->IsReady(); });
  character = hero->Character();
  if (Shared<HeroConfig> config = SharedCatalog::GetConfig(hero->HeroId())) consumption = config->staminaConsumption;
  if (character->IsControlledLocally() && consumption > 0)
    ModeEventsBase::OnStaminaChanged->Add(this, &PlayerStatusUIStamina::OnStaminaChanged);
  else
    Destroy(Ref<Component>(this));
}

void PlayerStatusUIStamina::OnStaminaChanged(NetworkCharacter* changed, uint8_t, int delta) {
  if (character == changed && delta < 0) allowWhooshUntil = Clock::Now() + 0.03;
}

bool PlayerStatusUIStamina::CanPlayWhooshSFX() const {
  return !character || character->Stamina() > consumption || Clock::Now() < allowWhooshUntil;
}

bool PlayerStatusUIStamina::CanPlayWhoosh(const Hero& hero) {
  const Ref<PlayerStatusUI>& status = hero.Refs->statusUI;
  return !status || !status->stamina || status->stamina->CanPlayWhooshSFX();
}

}  // namespace game
