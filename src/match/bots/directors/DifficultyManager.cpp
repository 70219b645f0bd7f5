#include "match/bots/directors/DifficultyManager.h"

#include "foundation/core/Tools.h"
#include "match/bots/AI_Controller.h"
#include "match/rules/ModeManagerBase.h"
#include "models/ShippedData.h"
#include "online/data/ServerSettings.h"
#include "online/data/Title.h"

namespace game {
namespace {

// Where no backend has sent any, the game's own.
Shared<AI_ModeSettings> ModeSettings(GameplayMode mode) {
  static PerWorld<Shared<ServerSettings>> shipped;
  if (auto server = Title::Settings->Server.Value)
    if (auto settings = AI_ModeSettings::Find(server->aiSettings, mode)) return settings;
  if (!*shipped) *shipped = FromJson<Shared<ServerSettings>>(ShippedData::TitleData(GD::TitleDataKey::SERVER_SETTINGS));
  return AI_ModeSettings::Find((*shipped)->aiSettings, mode);
}

}  // namespace

bool DifficultyManager::AssignSettings(AI_Controller& ai) {
  Ref<ModeManagerBase> match = ModeManagerBase::Inst();
  Shared<AI_ModeSettings> mode = ModeSettings(match ? match->GameplayMode() : GameplayMode::Brawl);
  if (!mode || mode->defaultBucketIndex < 0 || mode->defaultBucketIndex >= mode->difficultyBuckets.Count())
    return false;
  auto own = mode->difficultyBuckets[mode->defaultBucketIndex].settings.Find(
      [&](const auto& settings) { return settings && settings->difficulty == ai.Difficulty(); });
  return own && std::exchange(ai.settings, *own) != *own;
}

}  // namespace game
