#pragma once

#include "engine/world/Asset.h"
#include "foundation/core/Engine.h"

namespace game {

class ModeManagerBase;
class PlayerData;
struct GameModeSettings;

// A mode with its templates. Its rules stand in the shipped title data, under the asset's name.
class GameMode : public Asset {
  DESCRIBED(GameMode, Asset)

 public:
  const Shared<GameModeSettings>& Settings() const { return m_Settings; }

  FIELD(modeManagerPrefab, Ref<ModeManagerBase>);
  FIELD(playerDataPrefab, Ref<PlayerData>);
  FIELD(aiDataPrefab, Ref<PlayerData>);

  void OnLoaded() override;

 private:
  Shared<GameModeSettings> m_Settings;
};

}  // namespace game
