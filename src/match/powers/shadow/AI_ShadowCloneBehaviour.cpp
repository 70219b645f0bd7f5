#include "match/powers/shadow/AI_ShadowCloneBehaviour.h"

#include "match/bots/AI_Attack.h"
#include "match/bots/AI_Controller.h"
#include "match/bots/AI_Emotes.h"

namespace game {

// It begins idle: its record has no team yet, so it could take its owner for an enemy.
void AI_ShadowCloneBehaviour::OnInitialize() {
  AI_Behaviour::OnInitialize();
  updateFrequency = 0.1;
  m_Manager->SetFixedDifficulty(Difficulty::Hard);
  m_Manager->Attack->AggressiveMode = true;
  m_Manager->Emotes->enabled = false;
}

}  // namespace game
