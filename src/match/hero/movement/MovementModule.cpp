/*
 * Gives each module its links to the hero and the rest of its movement, finds its settings, and
 * lets others hold an action off.
 */
#include "match/hero/movement/MovementModule.h"

#include "engine/world/Clock.h"
#include "match/hero/BodyParts.h"
#include "match/hero/Hero.h"
#include "match/hero/movement/Movement.h"
#include "match/net/InputState.h"
#include "match/players/NetworkCharacter.h"
#include "models/HeroConfig.h"

namespace game {

MovementModule::MovementModule(Hero& hero)
    : hero(hero),
      character(hero.Character()),
      movement(*hero.Movement),
      ragdoll(movement.ragdoll.get()),
      input(*hero.Input) {}

BodyParts& MovementModule::Body() const { return *hero.Body; }

const HeroConfig& MovementModule::Config() const {
  // Used for a hero without a character, or whose character has no config.
  static const HeroConfig usual;
  Shared<HeroConfig> config = character ? character->Config() : nullptr;
  return config ? *config : usual;
}

// The later end wins: with 0.5 s left, a delay of 0.1 s changes nothing.
void RagdollBreakableAction::DelayFor(double seconds) { delayUntil = std::max(delayUntil, Clock::Now() + seconds); }
bool RagdollBreakableAction::IsDelayed() const { return Clock::Now() < delayUntil; }

}  // namespace game
