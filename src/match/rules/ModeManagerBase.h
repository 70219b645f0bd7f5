#pragma once

#include "foundation/core/Owned.h"
#include "match/net/NetworkObject.h"
#include "match/rules/MatchHeroes.h"
#include "match/rules/MatchPlaces.h"
#include "online/records/MatchTypes.h"

namespace game {

class Absentees;
class Team;
struct GameModeSettings;
struct MatchResultMessage;
struct PlayerReward;
struct SceneSettings;

// The course of the running match: it waits for players, begins, keeps time and score, and ends. The host decides;
// clients follow five values. Each mode derives from it.
class ModeManagerBase : public NetworkBehaviour {
  DESCRIBED(ModeManagerBase, NetworkBehaviour)

 public:
  ModeManagerBase();
  ~ModeManagerBase() override;

  static constexpr double kNoDeadline = std::numeric_limits<double>::max();

  static Ref<ModeManagerBase> Inst();
  static bool HasInstance() { return bool(Inst()); }
  static bool HasInstanceNoCheck() { return bool(*s_Inst); }  // without a search

  // May rewrite the result before it is sent.
  static inline PerWorld<Callback<MatchResultMessage*>> MatchResultModifiers;

  game::MatchStatus MatchStatus() const { return m_MatchStatus; }
  void SetMatchStatus(game::MatchStatus status);                        // only the value and its event; see SetStatus
  double TargetScoreCoundown() const { return m_TargetScoreCoundown; }  // network time, or kNoDeadline
  void SetTargetScoreCoundown(double deadline);
  float MaxPlayerScore() const { return m_maxPlayerScore; }
  void SetMaxPlayerScore(float score);
  float MaxTeamScore() const { return m_maxTeamScore; }
  void SetMaxTeamScore(float score);
  game::MatchStatus PrevMatchStatus = game::MatchStatus::None;
  double MatchMaxDuration = 180;

  const Shared<GameModeSettings>& Settings() const { return m_Settings; }  // of the running mode
  Shared<game::SceneSettings> SceneSettings() const;
  double ElapsedSinceStatusChange() const;
  double ElapsedSinceFirstPlayer() const;  // host: since he came, whoever has come and gone in the meantime
  double MatchTimeLeft() const;            // kNoDeadline where no timer runs
  static double PlayTime();                // real time on this device, but for what a match at home stood still
  virtual Ref<PlayerData> GetHighestScoredPlayer();
  virtual Team* GetHighestScoredTeam();

  bool IsTeamMode() const;
  bool CanCharactersBeControlled() const;

  virtual game::GameplayMode GameplayMode() const { return game::GameplayMode::Brawl; }

  // All that follows: host.
  virtual void SetStatus(game::MatchStatus status);  // with what belongs to it: heroes, and whether they obey
  virtual void StartMatch();
  virtual void FinishMatch();
  virtual void ExitMatch();  // everybody goes
  virtual void Terminate();  // nothing stays but the players
  virtual PlayerReward GeneratePlayerReward(PlayerData* record, bool isMVPBonus, RewardGrade grade);
  Absentees& Absent() const { return *m_Absentees; }  // who may come back

  // Places and heroes, with what a mode has of its own.
  bool IsFull() const;
  void GivePlaceTo(PlayerData& newcomer, const Text& playerId);
  virtual void HandOver(PlayerData& former, PlayerData& newcomer);  // the place, with whatever belongs to it
  int RequiredAICount() const;
  virtual void FillEmptyPlayerSlotsWithAI();
  virtual std::pair<Vector3, Quaternion> GetSpawnpoint(PlayerData* record);
  virtual Ref<NetworkCharacter> SpawnCharacter(PlayerData* record);
  virtual void SpawnCharacters();
  virtual bool DestroyCharacters();

  void OnCreate() override;
  void OnEachFrame() override;

 protected:
  // Of the host alone. Each status, every second frame; then the update, every twentieth.
  virtual void OnWaitingForPlayers();
  virtual void OnPreparation();
  virtual void OnActive();
  virtual void OnFinished();
  virtual void OnServerUpdate();  // heroes go and come back

  virtual void UpdateInitialState();  // how far a match is that hasn't begun
  virtual bool IsReadyToStartTheMatch();
  virtual void SortPlayers();
  virtual void ResetAllPlayerScores();
  virtual void UpdateTargetScoreValues();
  int CountTargetScoreReachedPlayers() const;  // 0 where that doesn't end matches
  int CountTargetScoreReachedTeams() const;

  virtual void OnPlayerReady(PlayerData* record);
  virtual void OnPlayerConnectionChange(PlayerData* record, bool connected);
  virtual void OnPlayerScoreChange(PlayerData* record, float score, float oldScore);

 private:
  void OnMatchStatusSync(game::MatchStatus status);
  void OnTargetScoreCoundownSync(double deadline);
  void OnMaxPlayerScoreSync(float score);
  void OnMaxTeamScoreSync(float score);
  void TellOfCountdown();
  void MakeUpForStandstill();

  static inline PerWorld<Ref<ModeManagerBase>> s_Inst;
  static inline PerWorld<double> s_StoodStill;
  Shared<GameModeSettings> m_Settings;
  bool m_MatchIsStarting = false;
  double m_ToldCountdown = kNoDeadline;
  double m_LastFrame = 0;
  double m_FirstPlayerCame = 0;         // network time
  std::optional<MatchPlaces> m_Places;  // only the host has these
  std::optional<MatchHeroes> m_Heroes;
  Owned<Absentees> m_Absentees;

  SyncVar<game::MatchStatus> m_MatchStatus{this, &ModeManagerBase::OnMatchStatusSync};
  SyncVar<double> m_StatusChangeTimestamp{this};
  SyncVar<double> m_TargetScoreCoundown{this, &ModeManagerBase::OnTargetScoreCoundownSync, kNoDeadline};
  SyncVar<float> m_maxPlayerScore{this, &ModeManagerBase::OnMaxPlayerScoreSync, std::numeric_limits<float>::max()};
  SyncVar<float> m_maxTeamScore{this, &ModeManagerBase::OnMaxTeamScoreSync, std::numeric_limits<float>::max()};
};

}  // namespace game
