/*
 * Picks a mode's settings from the shipped title data by the asset's lower-cased name.
 */
#include "match/rules/GameMode.h"

#include "match/players/PlayerData.h"
#include "match/rules/ModeManagerBase.h"
#include "models/ShippedData.h"
#include "online/records/GameModeSettings.h"

namespace game {

REGISTER(GameMode);

void GameMode::OnLoaded() {
  auto all = FromJson<List<Shared<GameModeSettings>>>(ShippedData::TitleData(GD::TitleDataKey::MODE_SETTINGS));
  auto own = all.Find([&](const auto& settings) { return settings->Id() == Name().ToLower(); });
  if (!own) Log::Error("There are no settings for the mode " + Name());
  // Empty settings stand in after the error, so Settings() still has an object to give.
  m_Settings = own ? *own : Shared<GameModeSettings>::Make();
}

}  // namespace game
