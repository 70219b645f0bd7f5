#include "match/hero/StatusHandler.h"

#include "match/hero/Hero.h"
#include "match/net/NetworkCharacter.h"
#include "match/powers/Superpower.h"

namespace game {

void StatusHandler::Setup(Hero* owner) { hero = owner; }
void StatusHandler::OnDestroy() {}
void StatusHandler::Update() {}
void StatusHandler::AddDamage(const DamageInfo&) {}

HealthState StatusHandler::HealthState() const { return hero->Character()->HealthState(); }
void StatusHandler::SetHealthState(game::HealthState state) {
  if (state != HealthState()) hero->Character()->SetHealthState(state);
}

}  // namespace game
