#pragma once

#include "engine/navigation/NavPath.h"
#include "engine/world/Component.h"
#include "foundation/core/Engine.h"

namespace game {

class Hero;
class NetworkInput;
class NetworkPlayer;

// Turns the local player's sticks into directions of the world as his camera shows it, and leads his hero along
// walkable ways instead of against walls.
class NetworkSteeringAssist : public Component {
  DESCRIBED(NetworkSteeringAssist, Component)

 public:
  Vector3 inputDirection;  // as the stick says
  Vector3 direction;       // with the assist
  Vector3 aimDirection;

  // Through a camera, if there is one; at most 1 long. The steeper it looks down, the shorter a push; but not an aim.
  static Vector3 ToWorld(const Ref<Transform>& camera, Vector2 push);
  static Vector3 AimInWorld(const Ref<Transform>& camera);

  void UpdateInput();
  void OnCreate() override;

 private:
  static constexpr float lookForwardDist = 1.5f;
  static constexpr float raycastPointRadius = 2;

  void FollowPath(Hero& hero, float speed);
  bool UpdatePath(Hero& hero);

  Ref<NetworkInput> m_Input;
  Ref<NetworkPlayer> m_Player;
  Ref<Transform> m_Camera;
  NavPath m_Path;
};

}  // namespace game
