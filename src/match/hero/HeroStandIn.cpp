/*
 * Gives a hero just a status and an input; its body, movement and presentation pointers stay null.
 */
#include "match/hero/Hero.h"

#include "engine/world/Object.h"
#include "match/hero/StatusHandler.h"
#include "match/net/InputState.h"
#include "match/net/NetworkCharacter.h"

// A hero without a body, until there is a Hero.cpp.
namespace game {

class BodyParts {};
// Hero's unique_ptr members need a complete type where its destructor is defined, so a mere
// declaration wouldn't do.
class Movement {};
struct HeroComponentReferences {};

REGISTER(Hero);

Hero::Hero() : Status(std::make_unique<StatusHandler>()), Input(std::make_unique<InputState>()) {}
Hero::~Hero() = default;

NetworkCharacter* Hero::Character() {
  if (!m_Character) m_Character = GetObject()->Get<NetworkCharacter>();
  return m_Character.Get();
}

void Hero::OnCreate() { MonoSpawnable::OnCreate(); }
void Hero::OnFirstFrame() {}
void Hero::OnPhysicsStep() {}
void Hero::OnDestroying() { MonoSpawnable::OnDestroying(); }

}  // namespace game
