#pragma once

#include "engine/base/Event.h"
#include "engine/base/Registry.h"
#include "foundation/core/MonoSingleton.h"

namespace game {

class LocalTeamGraphic;
class PlayerData;

// Shows the local player's side in blue, whatever his team is.
class LocalTeamColorManager : public MonoSingleton<LocalTeamColorManager> {
  DESCRIBED(LocalTeamColorManager, MonoSingleton<LocalTeamColorManager>)

 public:
  static bool IsBlue(uint8_t teamId);  // to this player's eyes

  static inline PerWorld<Event<bool>> OnRefresh;  // whether it is reversed

  Registry<LocalTeamGraphic> Graphics;
  bool IsReversed = false;  // the local player has joined the red team

  void Refresh(bool reversed);

  void OnEnabled() override;
  void OnFirstFrame() override;
  void OnDisabled() override;

 private:
  void OnPlayerTeamChanged(PlayerData* player, uint8_t teamId);
};

}  // namespace game
