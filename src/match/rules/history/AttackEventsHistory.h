#pragma once

#include "foundation/core/MonoSingleton.h"
#include "foundation/prefs/PersistentValue.h"
#include "match/players/DamageInfo.h"
#include "match/rules/history/HistoryFile.h"
#include "online/records/MatchTypes.h"

namespace game {

class PlayerData;

// The knock-outs and kills that this device's player dealt and suffered.
class AttackEventsHistory : public MonoSingleton<AttackEventsHistory> {
  DESCRIBED(AttackEventsHistory, MonoSingleton<AttackEventsHistory>)

 public:
  struct AttackEvent {
    DESCRIBED(AttackEvent)
    FIELD(isLocal, bool) = false;  // he was the attacker
    FIELD(enemyIsAI, bool) = false;
  };
  struct Lists : HistoryFile<Map<Text, List<AttackEvent>>> {
    Lists();
  };

  static constexpr int MAX_ATTACK_EVENTS_HISTORY = 500;
  static constexpr const char *KILL_EVENTS = "kill_events", *KO_EVENTS = "ko_events";

  static inline PerWorld<Lists> AttackEvents;  // the oldest first
  static inline PerWorld<bool> IsReady;        // the file has been read
  static inline PerWorld<Event<>> OnReady;
  static inline PerWorld<Event<AttackEvent>> OnAttackEvent;
  static inline const PersistentInt TotalAttackEventCount{"total_attack_events_count"};

  // Dealt to suffered, among the last ones against bots.
  static float GetAIKnockOutRate(int eventCount) { return RateOf(KO_EVENTS, eventCount); }
  static float GetAIKillRate(int eventCount) { return RateOf(KILL_EVENTS, eventCount); }

  void OnCreate() override;
  void OnFirstFrame() override;
  void OnDestroying() override;

 private:
  static float RateOf(const char* key, int eventCount);
  static void OnLoaded();
  void OnGameplayModeChanged(GameplayMode mode);
  void OnPlayerKnockedOut(const Hit& hit);
  void OnPlayerKilled(const Hit& hit);
  void AddAttackEvent(const char* key, const Hit& hit);
  void SaveNewEvents();

  bool m_HasNewEvents = false;
};

}  // namespace game
