#pragma once

#include "match/presentation/camera/CameraAnchor.h"

namespace game {

class PlayerData;

// Gives the camera's usual zone the view of the local player's team.
class LocalPlayerCameraAnchor : public Component {
  DESCRIBED(LocalPlayerCameraAnchor, Component)

 public:
  struct AnchorOverrideSettings {
    DESCRIBED(AnchorOverrideSettings)
    FIELD(teamId, uint8_t) = 0;
    FIELD(setAngle, bool) = true;
    FIELD(angles, Vector3);  // Euler degrees
    FIELD(setDistances, bool) = false;
    FIELD(minDistance, float) = 3;
    FIELD(maxDistance, float) = 20;

    void Apply(CameraAnchor& anchor) const;
  };

  FIELD(target, Ref<CameraAnchor>);  // the scene's default one, unless content names another
  FIELD(settings, List<AnchorOverrideSettings>) = List<AnchorOverrideSettings>::Empty();  // the first of a team counts

  void Refresh(uint8_t teamId);

  void OnEnabled() override;
  void OnFirstFrame() override;
  void OnDisabled() override;

 private:
  void OnPlayerTeamChanged(PlayerData* player, uint8_t teamId);
};

}  // namespace game
