/*
 * Writes the angles and distances set for the local player's team into one camera anchor.
 * OnEnabled finds the anchor and subscribes to team changes; Refresh runs then, on the first frame
 * and when a locally controlled player changes team.
 */
#include "match/presentation/camera/LocalPlayerCameraAnchor.h"

#include "engine/base/Log.h"
#include "engine/world/Scenes.h"
#include "match/net/Headless.h"
#include "match/players/ModeEventsBase.h"
#include "match/players/PlayerData.h"
#include "match/players/Teams.h"

namespace game {

REGISTER(LocalPlayerCameraAnchor::AnchorOverrideSettings);
REGISTER(LocalPlayerCameraAnchor);

void LocalPlayerCameraAnchor::AnchorOverrideSettings::Apply(CameraAnchor& anchor) const {
  if (setAngle) anchor.GetTransform()->SetEulerAngles(angles);
  // An entry changes just what it sets: without distances, the anchor keeps those it has.
  if (!setDistances) return;
  anchor.overrideDistances = true;
  anchor.minDistance = minDistance;
  anchor.maxDistance = maxDistance;
}

void LocalPlayerCameraAnchor::OnEnabled() {
  if (EndsOnHeadless(this)) return;
  if (!target)
    for (const Ref<CameraAnchor>& anchor : Scenes::FindAll<CameraAnchor>())
      if (!target && anchor->Name().ToLower().Contains("default")) target = anchor;
  if (!target) {
    Log::Error("Target Camera Anchor is NULL");
    Destroy(Ref<Component>(this));
    return;
  }
  // Subscribing comes after the check of the target, so a component that found none does not
  // listen.
  ModeEventsBase::OnPlayerTeamChanged->Add(this, &LocalPlayerCameraAnchor::OnPlayerTeamChanged);
  Refresh(Teams::LocalTeam());
}

void LocalPlayerCameraAnchor::OnFirstFrame() { Refresh(Teams::LocalTeam()); }

void LocalPlayerCameraAnchor::OnDisabled() {
  ModeEventsBase::OnPlayerTeamChanged->Remove(this, &LocalPlayerCameraAnchor::OnPlayerTeamChanged);
}

void LocalPlayerCameraAnchor::Refresh(uint8_t teamId) {
  if (!target) return;
  // A team without an entry leaves the anchor as it is.
  for (const AnchorOverrideSettings& entry : settings)
    if (entry.teamId == teamId) return entry.Apply(*target);
}

void LocalPlayerCameraAnchor::OnPlayerTeamChanged(PlayerData* player, uint8_t teamId) {
  if (player->IsControlledLocally()) Refresh(teamId);
}

}  // namespace game
