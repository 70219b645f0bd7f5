/*
 * Stands in the crowd as an agent that doesn't walk, so that planners steer round it. NavWorld
 * calls Update to copy its position and size there.
 */
#include "engine/navigation/NavObstacle.h"

#include "engine/navigation/NavWorld.h"
#include "engine/world/Transform.h"

namespace engine {

REGISTER(NavObstacle);

void NavObstacle::OnEnabled() { NavWorld::Current->Add(*this); }
void NavObstacle::OnDisabled() { NavWorld::Current->Remove(*this); }

void NavObstacle::Update(NavWorld& world) {
  Vector3 at = GetTransform()->Position();
  if (m_Agent < 0) world.Join(m_Agent, at);
  // Without room in the crowd it stays out until the next Update tries again.
  if (m_Agent < 0) return;
  dtCrowdAgent& agent = *world.Crowd().getEditableAgent(m_Agent);
  agent.state = DT_CROWDAGENT_STATE_INVALID;  // stays where it is put
  std::copy_n(&at.x, 3, agent.npos);
  agent.params.radius = radius;
  agent.params.height = height;
}

}  // namespace engine
