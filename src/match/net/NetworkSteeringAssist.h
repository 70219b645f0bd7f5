#pragma once

#include "engine/navigation/NavPath.h"
#include "foundation/core/AutorefMono.h"

namespace game {

class Hero;
class NetworkInput;
class NetworkPlayer;

// Turns the local player's sticks into directions of the world as his camera shows it, and leads his hero along
// walkable ways instead of against walls.
class NetworkSteeringAssist : public AutorefMono {
  DESCRIBED(NetworkSteeringAssist, AutorefMono)

 public:
  Vector3 inputDirection;  // as the stick says
  Vector3 direction;       // with the assist
  Vector3 aimDirection;

  void UpdateInput();
  void OnCreate() override;

 private:
  static constexpr float lookForwardDist = 1.5f;
  static constexpr float raycastPointRadius = 2;

  Vector3 ToWorld(float right, float forward);  // at most 1 long
  void FollowPath(Hero& hero, float speed);
  bool UpdatePath(Hero& hero);

  Ref<NetworkInput> m_Input;
  Ref<NetworkPlayer> m_Player;
  Ref<Transform> m_Camera;
  NavPath m_Path;
};

}  // namespace game
