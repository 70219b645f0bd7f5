#pragma once

#include "match/bots/AI_Superpower.h"

namespace engine {
struct RayHit;
}

namespace game {

class Jetpack;

// Flies a bot as far as there is ground below: it doesn't see an abyss from up there, and whoever hits it lets it fall.
class AI_JetpackPilot : public AI_SuperpowerPerSecond {
 public:
  explicit AI_JetpackPilot(Jetpack& jetpack);

 private:
  void OnUpdate() override;
  void Use() override;
  Vector3 Way() const;
  void Steer(Vector3 way);
  bool HasGround(Vector3 below, RayHit& ground) const;

  Ref<Jetpack> m_Jetpack;
  Vector3 m_LastGround;  // that it has been above
  bool m_HoldsStick = false;
};

}  // namespace game
