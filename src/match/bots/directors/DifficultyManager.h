#pragma once

#include "match/rules/history/AttackEventsHistory.h"
#include "online/records/AI_Settings.h"

namespace game {

class AI_Controller;
class AI_ModeSettingsPreset;
class ModeManagerBase;

// Chooses how strong the bots are as a group: a bucket up when the player beats them up, one down when they beat him.
// On the host only; a dedicated one and the practice room keep to the mode's default bucket.
class DifficultyManager : public MonoSingleton<DifficultyManager> {
  DESCRIBED(DifficultyManager, MonoSingleton<DifficultyManager>)

 public:
  FIELD(presets, List<Ref<AI_ModeSettingsPreset>>);  // for modes of which the title data say nothing
  FIELD(checkDifficultyInterval, int) = 30;          // attack events
  FIELD(debug, bool) = false;

  static inline const PersistentInt BucketIndex{"difficulty_index", -1};  // one for all modes
  static inline const PersistentInt LastDifficultyBucketChange{"last_difficulty_bucket_change"};

  const Shared<AI_ModeSettings>& ModeSettings() const { return m_ModeSettings; }
  MinMaxFloat TargetDifficultyCoefficient() const { return m_Target; }
  float AiKoRate() const { return m_AiKoRate; }
  float AiKillRate() const { return m_AiKillRate; }
  float DifficultyCoefficient() const { return 0.7f * m_AiKoRate + 0.3f * m_AiKillRate; }

  void Init();                             // once for each match
  bool AssignSettings(AI_Controller& ai);  // whether they are others now
  void UpdateCoefficients();

  void OnCreate() override;

 private:
  Shared<AI_ModeSettings> FindModeSettings(GameplayMode mode) const;
  void FollowPlayer();
  void StopListening();
  int CurrentBucket() const;
  void EvaluateBucket();
  void AssignSettingsToAll();
  void OnAttackEvent(AttackEventsHistory::AttackEvent event);
  void OnMatchStatusChange(MatchStatus status, MatchStatus previous);

  Ref<ModeManagerBase> m_Match;  // that it is set up for
  Shared<AI_ModeSettings> m_ModeSettings;
  MinMaxFloat m_Target;
  float m_AiKoRate = 1, m_AiKillRate = 1;
  int nextCoefficientCheck = 0;  // attack events until then
  bool m_IsNeutral = true;
};

}  // namespace game
