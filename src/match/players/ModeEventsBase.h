/*
 * Gives every world one set of match events that anybody can join without holding an object, along
 * with the methods that raise them. What needs a network object or a memory sits on the instance:
 * two RPCs, whose handlers KnockedOut and Killed both end in Receive, and the team totals that are
 * compared frame by frame.
 */
#pragma once

#include "match/net/NetworkObject.h"
#include "match/players/DamageInfo.h"
#include "match/players/HealthState.h"
#include "online/records/MatchTypes.h"

namespace game {

class NetworkCharacter;
class NetworkPlayer;
class PlayerData;
class Team;

// The hub of the match's events, raised on every peer unless said otherwise. They may be heard before, during and after
// a match; the object itself, one for each mode, watches the teams' totals and carries knock-outs and kills to the
// clients.
class ModeEventsBase : public NetworkBehaviour {
  DESCRIBED(ModeEventsBase, NetworkBehaviour)

 public:
  static Ref<ModeEventsBase> Instance();  // an error line when there is none
  // More than a question: it searches the scenes if need be and stores what it finds for Instance.
  static bool HasInstance();

  // The events are static but kept per world, so they outlast the hub of a single mode, and
  // listeners needn't join again when the mode changes.
  static inline PerWorld<Event<GameplayMode>> OnGameplayModeChanged;
  static inline PerWorld<Event<NetworkPlayer*>> OnPlayerIdAssigned;
  // Listeners get a bare pointer, which doesn't keep the record alive; whoever stores it needs a
  // tracked reference.
  static inline PerWorld<Event<PlayerData*>> OnPlayerCreated;
  static inline PerWorld<Event<PlayerData*>> OnPlayerReady;  // host
  static inline PerWorld<Event<PlayerData*>> OnPlayerDestroy;
  static inline PerWorld<Event<PlayerData*, bool>> OnPlayerConnectionChange;     // connected
  // Silent while no mode is running, unlike the other events about players.
  static inline PerWorld<Event<PlayerData*, float, float>> OnPlayerScoreChange;  // new, old
  static inline PerWorld<Event<PlayerData*, uint8_t>> OnPlayerTeamChanged;
  // Comes from the hub's frame step, so several changes within one frame are heard as one, and
  // without a hub there are none.
  static inline PerWorld<Event<Team*, float, float>> OnTeamScoreChange;         // total, previous total
  static inline PerWorld<Event<MatchStatus, MatchStatus>> OnMatchStatusChange;  // new, old
  static inline PerWorld<Event<double>> OnTargetScoreCoundownChange;            // deadline in network time
  static inline PerWorld<Event<>> OnMaxScoreChanged;
  // A character reports whole numbers, so the difference is that of the rounded values: going from
  // 50.4 to 49.4 gives 49 and -1.
  static inline PerWorld<Event<NetworkCharacter*, uint16_t, int>> OnHealthChanged;  // value, difference
  static inline PerWorld<Event<NetworkCharacter*, uint8_t, int>> OnEnergyChanged;
  static inline PerWorld<Event<NetworkCharacter*, uint8_t, int>> OnStaminaChanged;
  // Also raised once in a character's first frame, without any change, to tell the state it starts
  // with.
  static inline PerWorld<Event<NetworkCharacter*, HealthState>> OnHealthStateChange;
  static inline PerWorld<Event<NetworkCharacter*, bool>> OnIsBeingRevivedChange;
  static inline PerWorld<Event<Hero*, Hero*>> OnTeammateRevived;  // reviver, revived
  static inline PerWorld<Event<NetworkCharacter*>> OnControllerAssigned;
  // Raised just before OnPlayerTookDamage for the same hit, so whoever joins both hears that hit
  // twice.
  static inline PerWorld<Event<Hit>> OnLocalPlayerTookDamage;  // only from this device's player
  static inline PerWorld<Event<Hit>> OnPlayerTookDamage;
  static inline PerWorld<Event<Hit>> OnPlayerKnockedOut;  // on clients the two may be unknown
  static inline PerWorld<Event<Hit>> OnPlayerKilled;      // the same

  static void RaiseOnGameplayModeChanged(GameplayMode mode);
  static void RaiseOnPlayerCreated(PlayerData* player);
  static void RaiseOnPlayerIdAssigned(NetworkPlayer* player);
  static void RaiseOnPlayerReady(PlayerData* player);
  static void RaiseOnPlayerDestroy(PlayerData* player);
  static void RaiseOnPlayerConnectionChange(PlayerData* player, bool connected);
  // Call it once the team's total contains the new score, because the former total is worked out
  // by taking the difference off again.
  static void RaiseOnPlayerScoreChange(PlayerData* player, float score, float oldScore);
  static void RaiseOnPlayerTeamChanged(PlayerData* player, uint8_t teamId);
  // Besides raising the event it stores the status, so a change that bypasses it would leave a
  // wrong old status for the hub's end.
  static void RaiseOnMatchStatusChange(MatchStatus status, MatchStatus oldStatus);
  static void RaiseOnTargetScoreCoundownChange(double timestamp);
  static void RaiseOnMaxScoreChanged();
  static void RaiseOnEnergyChange(NetworkCharacter* character, uint8_t value, int delta);
  static void RaiseOnStaminaChange(NetworkCharacter* character, uint8_t value, int delta);
  static void RaiseOnHealthChange(NetworkCharacter* character, uint16_t value, int delta);
  static void RaiseOnHealthStateChange(NetworkCharacter* character, HealthState state);
  static void RaiseOnIsBeingRevivedChange(NetworkCharacter* character, bool isBeingRevived);
  static void RaiseOnControllerAssigned(NetworkCharacter* character);
  static void RaiseOnLocalPlayerTookDamage(const Hit& hit);
  static void RaiseOnPlayerTookDamage(const Hit& hit);
  // Host.
  void RaiseOnPlayerKnockOut(const Hit& hit);
  // Not static, as with knock-outs, because the RPC goes out from this object. Elsewhere than on a
  // server it only logs an error.
  void RaiseOnPlayerKilled(const Hit& hit);

  void OnEachFrame() override;
  void OnDestroying() override;

 private:
  static bool IsModeRunning();
  // The common end of both RPCs: looks up the records for the ids and raises the given event.
  static void Receive(const Event<Hit>& event, uint32_t aggressorNetId, uint32_t victimNetId, DamageType type,
                      DamageFlags flags);
  void KnockedOut(uint32_t aggressorNetId, uint32_t victimNetId, DamageType type, DamageFlags flags) {
    Receive(*OnPlayerKnockedOut, aggressorNetId, victimNetId, type, flags);
  }
  void Killed(uint32_t aggressorNetId, uint32_t victimNetId, DamageType type, DamageFlags flags) {
    Receive(*OnPlayerKilled, aggressorNetId, victimNetId, type, flags);
  }

  // Filled by HasInstance when somebody asks, not by the hub itself. It may name one that is
  // ending.
  static inline PerWorld<Ref<ModeEventsBase>> s_Instance;
  // Static, so that it survives the change from one hub to the next.
  static inline PerWorld<MatchStatus> s_Status{MatchStatus::None};
  // A team without an entry is reported at the next look, whatever its total.
  Map<uint8_t, float> m_OldTeamScores;  // as last seen, by team id

 public:
  // Carries net ids, since a pointer means nothing on another machine. The amount isn't sent and
  // so arrives as 0.
  ClientRpc<uint32_t, uint32_t, DamageType, DamageFlags> RpcOnPlayerKnockOut{this, "RpcOnPlayerKnockOut",
                                                                             &ModeEventsBase::KnockedOut};
  ClientRpc<uint32_t, uint32_t, DamageType, DamageFlags> RpcOnPlayerKilled{this, "RpcOnPlayerKilled",
                                                                           &ModeEventsBase::Killed};
};

}  // namespace game
