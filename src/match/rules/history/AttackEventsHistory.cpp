/*
 * Records knock-outs and kills that involve a locally controlled player, and derives rates against
 * bots from them. A change of gameplay mode fetches the stored file; new events go straight into
 * the lists in memory and are written when a match result arrives or the object is destroyed,
 * provided m_HasNewEvents is set. The lists are static, so the rates can be asked for without an
 * instance.
 */
#include "match/rules/history/AttackEventsHistory.h"

#include <ranges>

#include "engine/world/App.h"
#include "foundation/prefs/PlayerPrefsExtension.h"
#include "match/net/Headless.h"
#include "match/players/ModeEventsBase.h"
#include "match/players/PlayerBackendData.h"
#include "match/players/PlayerData.h"
#include "match/rules/history/History.h"
#include "online/GameEvents.h"

namespace game {

REGISTER(AttackEventsHistory);
REGISTER(AttackEventsHistory::AttackEvent);

static const LoadHook s_Forget = AfterFirstScene(
    [] { PlayerPrefsExtension::OnAfterDeletePrefs->Add([] { AttackEventsHistory::AttackEvents->Forget(); }); });

AttackEventsHistory::Lists::Lists() : HistoryFile("att_evnts.ejs") {
  for (const char* key : {KILL_EVENTS, KO_EVENTS}) Value.GetOrAdd(key) = List<AttackEvent>::Empty();
}

void AttackEventsHistory::OnCreate() {
  ModeEventsBase::OnGameplayModeChanged->Add(this, &AttackEventsHistory::OnGameplayModeChanged);
  ModeEventsBase::OnPlayerKnockedOut->Add(this, &AttackEventsHistory::OnPlayerKnockedOut);
  ModeEventsBase::OnPlayerKilled->Add(this, &AttackEventsHistory::OnPlayerKilled);
  GameEvents::OnMatchResultReceived->Add({this, [this](const MatchResultMessage*) { SaveNewEvents(); }});
}

void AttackEventsHistory::OnFirstFrame() { EndsOnHeadless(this); }

void AttackEventsHistory::OnDestroying() {
  MonoSingleton::OnDestroying();
  SaveNewEvents();
}

void AttackEventsHistory::OnGameplayModeChanged(GameplayMode) {
  if (!net::NetworkServer::IsHeadless()) AttackEvents->Fetch(&OnLoaded);
}

void AttackEventsHistory::OnLoaded() {
  // Fetch calls back after later mode changes too; the exchange lets OnReady go out just once per
  // world.
  if (!std::exchange(*IsReady, true)) OnReady->RaiseGuarded();
}

void AttackEventsHistory::SaveNewEvents() {
  if (std::exchange(m_HasNewEvents, false)) AttackEvents->Store();
}

void AttackEventsHistory::OnPlayerKnockedOut(const Hit& hit) { AddAttackEvent(KO_EVENTS, hit); }
void AttackEventsHistory::OnPlayerKilled(const Hit& hit) { AddAttackEvent(KILL_EVENTS, hit); }

void AttackEventsHistory::AddAttackEvent(const char* key, const Hit& hit) {
  if (!hit.attacker || !hit.victim) return;
  bool isLocal = hit.attacker->IsControlledLocally();
  if (!isLocal && !hit.victim->IsControlledLocally()) return;
  AttackEvent event{.isLocal = isLocal, .enemyIsAI = hit.attacker->Backend()->IsAI() || hit.victim->Backend()->IsAI()};
  // With a limit of 500, the oldest 50 go when an event finds 551 entries, so the list then holds
  // 502.
  History::Append(AttackEvents->Value.GetOrAdd(key), event, MAX_ATTACK_EVENTS_HISTORY);
  m_HasNewEvents = true;
  TotalAttackEventCount.SetValue(TotalAttackEventCount + 1);
  OnAttackEvent->RaiseGuarded(event);
}

// Goes from the newest event back, skipping those without a bot, until eventCount are found. If 10
// are wanted and 6 found, 4 of them dealt, the missing 4 count on both sides: 8 to 6, about 1.33.
float AttackEventsHistory::RateOf(const char* key, int eventCount) {
  History::Rate rate(eventCount);
  for (const AttackEvent& event : AttackEvents->Value.GetOrAdd(key) | std::views::reverse)
    if (!rate.IsFull() && event.enemyIsAI) rate.Count(event.isLocal, !event.isLocal);
  return rate.Value();
}

}  // namespace game
