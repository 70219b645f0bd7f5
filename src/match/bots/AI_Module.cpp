/*
 * Throttles a bot's modules and gives them shortcuts to its hero.
 */
#include "match/bots/AI_Module.h"

#include "engine/world/Clock.h"
#include "match/bots/AI_Controller.h"
#include "match/hero/BodyParts.h"
#include "match/hero/Hero.h"
#include "match/players/NetworkCharacter.h"
#include "match/players/PlayerData.h"

namespace game {

void AI_Module::Update() {
  if (Clock::Now() <= nextUpdateTimestamp) return;
  // Counted from now, not from the planned time, so after a gap the module runs once and doesn't
  // catch up on missed runs.
  nextUpdateTimestamp = Clock::Now() + updateFrequency;
  OnUpdate();
}

Hero& AI_Module::Bot() const { return *m_Manager->hero; }
Vector3 AI_Module::Breast() const { return Bot().Body->Breast.Position(); }
bool AI_Module::IsInOwnTeam(Hero& other) const { return other.Character()->TeamID() == m_Manager->player->TeamID(); }

}  // namespace game
