/*
 * Picks the mode and arenas with the fewest matches so far and selects modes in the menu.
 * CountMatch writes the counts that ChooseLeastPlayed reads, so without a call in each match the
 * choice would not move on.
 */
#include "devtools/selfplay/Tour.h"

#include "match/rules/GameplaySettings.h"
#include "match/rules/ModeManagerBase.h"
#include "match/session/MatchHost.h"
#include "menu/shell/MenuManager.h"
#include "menu/social/play/EventsUI.h"
#include "models/GD.h"
#include "models/TrophyRoad.h"
#include "online/data/Title.h"
#include "online/records/GameModeSettings.h"
#include "online/records/SceneSettings.h"

namespace game::Tour {
namespace {

PerWorld<std::map<Text, int>> s_Matches;  // by mode, and by arena

List<Text> LeastPlayed(List<Text> ids) {
  int fewest = std::numeric_limits<int>::max();
  // An id not seen before enters the map with 0, so what is new comes first. Counts of 2, 1 and 1
  // leave the last two.
  for (const Text& id : ids) fewest = std::min(fewest, (*s_Matches)[id]);
  ids.RemoveIf([&](const Text& id) { return (*s_Matches)[id] > fewest; });
  return ids;
}

}  // namespace

void ChooseLeastPlayed(const List<Text>& modeIds) {
  Text modeId = LeastPlayed(modeIds).First();
  ChooseAll({modeId});
  MatchHost& host = *MatchHost::Inst();
  List<Text> arenas;
  for (const Shared<SceneSettings>& scene : host.gameplaySettings->allScenes)
    if (scene->Takes(modeId)) arenas.Add(scene->id);
  host.preferredArenas = LeastPlayed(arenas);
}

void ChooseAll(const List<Text>& modeIds) {
  for (const Shared<TrophyRoadRewardItem>& step : Title::TrophyRoad->Value->items)
    if (step->id.StartsWith(GD::Prefix::GAME_EVENT)) step->requiredTrophies = 0;
  Set<Text> chosen;
  for (const Text& id : modeIds) chosen.Add(id);
  MenuManager::Inst()->eventsUI->OpenAndSelect(chosen);
}

void CountMatch() {
  ++(*s_Matches)[ModeManagerBase::Inst()->Settings()->Id()];
  // Arenas are counted by scene name but looked up by the settings' id, so the two must be equal.
  ++(*s_Matches)[Scenes::ActiveName()];
}

}  // namespace game::Tour
