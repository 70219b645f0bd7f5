#pragma once

#include "devtools/connection/ConnectionPreset.h"
#include "engine/world/Routine.h"
#include "online/records/AI_Settings.h"
#include "online/records/GameModeSettings.h"

namespace game {

class AI_Controller;
class DebugLines;
class GameMode;
class Hero;
class PlayerData;

// Switches for trying matches quickly: a start by itself, less waiting, chosen bots, and less that distracts.
class GameplayTestTool : public Component {
  DESCRIBED(GameplayTestTool, Component)

 public:
  enum AIFilter : int { None = 0, All = -1, Teammates = 2, Opponents = 4 };  // of this device's player

  FIELD(disableGameplay, bool) = false;
  FIELD(selectedGameMode, Ref<GameMode>);
  FIELD(AIHeroIds, List<Text>) = Fresh;
  FIELD(extraRagdollActions, List<Text>) = Fresh;  // for every human
  FIELD(connectionUIPrefab, Ref<Object>);
  FIELD(serverRuntimePrefab, Ref<Object>);  // not used
  FIELD(autoconnectionPreset, ConnectionPreset);
  FIELD(isEnabled, bool) = true;  // not read
  FIELD(debugHero, bool) = false;
  FIELD(debugAI, AIFilter) = None;
  FIELD(debugLocalPlayerAimDriver, bool) = false;
  FIELD(accelerateModeStart, bool) = false;
  FIELD(skipTeamIntro, bool) = false;
  FIELD(maxPossiblePlayersPerTeam, int) = 0;  // 0: the mode's
  FIELD(overrideAiDifficulty, bool) = false;
  FIELD(aiDifficulty, Difficulty) = Difficulty::Easy;
  FIELD(disableHeroRenderers, bool) = false;
  FIELD(disableParticleFX, bool) = false;
  FIELD(disableHealthPopFX, bool) = false;
  FIELD(disableSuperCoolEffect, bool) = false;
  FIELD(disableGameUi, bool) = false;
  FIELD(disableWorldSpaceUi, bool) = false;
  FIELD(disableMusic, bool) = false;
  FIELD(disableAIControllers, AIFilter) = None;
  FIELD(disableAISkins, AIFilter) = None;
  FIELD(selectedHero, Text);  // these two become the player's choice, unless they are absent
  FIELD(selectedSkins, List<Text>);
  FIELD(actionsPanel, Ref<Object>);  // shows where a match is hosted
  FIELD(linesPrefab, Ref<DebugLines>);

  static Text SelectedHero();
  static void SetSelectedHero(const Text& heroId) { DevTools::SelectHero(heroId); }
  static List<Text> SelectedSkins();
  static void SetSelectedSkins(const List<Text>& skinIds);

  // Host.
  CALLABLE(SpawnAI) void SpawnAI();  // for the smallest team
  CALLABLE(FinishMatch) void FinishMatch();
  CALLABLE(ModifyEnergy, float) void ModifyEnergy(float);  // fills the player's, whatever the amount
  CALLABLE(DamageLocalHero, float) void DamageLocalHero(float value);
  void AddDamage(Hero* hero, float value);

  void Init();  // once, as soon as a mode runs
  void OnGameplayModeChanged(GameplayMode) { Init(); }
  void OnMatchStatusChange(MatchStatus status, MatchStatus old);
  void OnSpawned(Hero* hero);
  void OnSpawned(PlayerData* record);
  void OnPlayerReady(PlayerData* record);
  void CheckAI(AI_Controller* bot);
  static bool IsInFilter(AIFilter filter, const AI_Controller* bot);

  void OnCreate() override;
  void OnFirstFrame() override { Start(StartUp()); }
  void OnEachFrame() override;
  void OnDestroying() override;

 private:
  // What it changes of the mode's rules, which outlive the scene.
  struct Rules {
    double maxWaitDuration;
    float maxPreperationDuration, modeIntroDuration, teamIntroDuration;
    int maxPossiblePlayersPerTeam;
  };

  bool IsHostPreset() const { return autoconnectionPreset.peer == net::PeerType::Host; }
  void Subscribe();
  void Select();
  bool HandOverPreset();  // false without a panel
  Routine StartUp();
  void ChangeRules();
  void Strip(Hero& hero);
  void ShowLines(Component& subject, bool isShown);

  bool inited = false;
  Shared<GameModeSettings> settings;  // the running mode's, once it has changed them
  Rules m_Original{};
};
ENUM_NAMES(GameplayTestTool::AIFilter, None, All, Teammates, Opponents)

}  // namespace game
