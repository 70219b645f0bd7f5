#pragma once

#include "match/net/NetworkObject.h"
#include "match/rules/MatchTypes.h"

namespace game {

class NetworkCharacter;
class PlayerData;
class Team;
struct GameModeSettings;
struct MatchResultMessage;
struct SceneSettings;

// The running match: waits for players, fills up with bots, spawns heroes, keeps time and score, and ends it. The host
// decides; clients follow five values. Each mode derives from it.
class ModeManagerBase : public NetworkBehaviour {
  DESCRIBED(ModeManagerBase, NetworkBehaviour)

 public:
  static constexpr double kNoDeadline = std::numeric_limits<double>::max();

  static Ref<ModeManagerBase> Inst();
  static bool HasInstance() { return bool(Inst()); }
  static bool HasInstanceNoCheck() { return bool(*s_Inst); }  // without a search

  // May rewrite the result before it is sent.
  static inline PerWorld<Callback<MatchResultMessage*>> MatchResultModifiers;

  game::MatchStatus MatchStatus() const { return m_MatchStatus; }
  void SetMatchStatus(game::MatchStatus status);  // only the value and its event; see SetStatus
  double TargetScoreCoundown() const { return m_TargetScoreCoundown; }  // network time, or kNoDeadline
  void SetTargetScoreCoundown(double deadline);
  float MaxPlayerScore() const { return m_maxPlayerScore; }
  void SetMaxPlayerScore(float score);
  float MaxTeamScore() const { return m_maxTeamScore; }
  void SetMaxTeamScore(float score);
  game::MatchStatus PrevMatchStatus = game::MatchStatus::None;
  double MatchMaxDuration = 180;

  const Shared<GameModeSettings>& Settings() const;  // of the running mode
  Shared<game::SceneSettings> SceneSettings() const;
  double ElapsedSinceStatusChange() const;
  double MatchTimeLeft() const;  // kNoDeadline where no timer runs

  virtual game::GameplayMode GameplayMode() const { return game::GameplayMode::Brawl; }
  virtual void ResetAllPlayerScores();
  virtual bool DestroyCharacters();  // at once; whether there were any
  virtual void ExitMatch();          // everybody goes
  virtual void Terminate();          // nothing stays but the players

  // The course of the match is still to be written; modes build on these.
  virtual void OnWaitingForPlayers() {}
  virtual void OnPreparation() {}
  virtual void OnActive() {}
  virtual void OnFinished() {}
  virtual void OnServerUpdate() {}
  virtual void UpdateTargetScoreValues() {}
  virtual void UpdateInitialState() {}
  virtual bool IsReadyToStartTheMatch() { return false; }
  virtual void SortPlayers() {}
  virtual void SpawnCharacters() {}
  virtual void FillEmptyPlayerSlotsWithAI() {}
  virtual std::pair<Vector3, Quaternion> GetSpawnpoint(PlayerData* record) { return {}; }
  virtual Ref<NetworkCharacter> SpawnCharacter(PlayerData* record) { return {}; }
  virtual void SetStatus(game::MatchStatus status) { SetMatchStatus(status); }  // with what belongs to it: heroes, ...
  virtual void StartMatch() {}
  virtual void FinishMatch() {}
  virtual void OnPlayerReady(PlayerData* record) {}
  virtual void OnPlayerConnectionChange(PlayerData* record, bool connected) {}
  virtual void OnPlayerScoreChange(PlayerData* record, float score, float oldScore) {}

  void OnCreate() override;

 private:
  void OnMatchStatusSync(game::MatchStatus status);
  void OnTargetScoreCoundownSync(double deadline);
  void OnMaxPlayerScoreSync(float score);
  void OnMaxTeamScoreSync(float score);

  static inline PerWorld<Ref<ModeManagerBase>> s_Inst;

  SyncVar<game::MatchStatus> m_MatchStatus{this, &ModeManagerBase::OnMatchStatusSync};
  SyncVar<double> m_StatusChangeTimestamp{this};
  SyncVar<double> m_TargetScoreCoundown{this, &ModeManagerBase::OnTargetScoreCoundownSync, kNoDeadline};
  SyncVar<float> m_maxPlayerScore{this, &ModeManagerBase::OnMaxPlayerScoreSync, std::numeric_limits<float>::max()};
  SyncVar<float> m_maxTeamScore{this, &ModeManagerBase::OnMaxTeamScoreSync, std::numeric_limits<float>::max()};
};

}  // namespace game
