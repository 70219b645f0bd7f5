/*
 * Raises the match's events and keeps the little memory they need: the hub found last, the last
 * match status and each team's last total. The static methods pass their values straight to the
 * listeners and work without a hub. Knock-outs and kills start at the host's hub, travel as net
 * ids and are turned back into records by Receive. Team totals are compared in every frame, so a
 * change is noticed whatever caused it.
 */
#include "match/players/ModeEventsBase.h"

#include "engine/base/Format.h"
#include "engine/world/Object.h"
#include "engine/world/Scenes.h"
#include "foundation/core/Tools.h"
#include "match/players/NetworkPlayer.h"
#include "match/players/PlayerData.h"
#include "match/players/Teams.h"
#include "net/NetworkClient.h"

namespace game {

REGISTER(ModeEventsBase);

bool ModeEventsBase::HasInstance() {
  // Searches the scenes only while the stored reference is empty. As long as there is no hub, each
  // call searches again.
  if (!*s_Instance) *s_Instance = Scenes::Find<ModeEventsBase>();
  return bool(*s_Instance);
}

Ref<ModeEventsBase> ModeEventsBase::Instance() {
  if (!HasInstance()) Log::Error("ModeEventsBase instance is not found");
  // Is empty after the error line, so callers must be ready for that.
  return *s_Instance;
}

// The hub of a mode that has ended may still be there.
bool ModeEventsBase::IsModeRunning() {
  if (HasInstance() && !(*s_Instance)->IsEnding()) return true;
  // The stored hub may be the ending one while its successor runs already, so all of them are
  // looked at.
  return Tools::Exists(Scenes::FindAll<ModeEventsBase>(),
                       [](const Ref<ModeEventsBase>& hub) { return !hub->IsEnding(); });
}

void ModeEventsBase::OnDestroying() {  // with the match it belongs to
  // When one mode follows another, the new hub may be running by now, and the status mustn't fall
  // back to None under it.
  if (!IsModeRunning()) RaiseOnMatchStatusChange(MatchStatus::None, *s_Status);
}

// ---- Plain ones

void ModeEventsBase::RaiseOnGameplayModeChanged(GameplayMode mode) { OnGameplayModeChanged->RaiseGuarded(mode); }
void ModeEventsBase::RaiseOnPlayerCreated(PlayerData* player) { OnPlayerCreated->RaiseGuarded(player); }
void ModeEventsBase::RaiseOnPlayerIdAssigned(NetworkPlayer* player) { OnPlayerIdAssigned->RaiseGuarded(player); }
void ModeEventsBase::RaiseOnPlayerReady(PlayerData* player) { OnPlayerReady->RaiseGuarded(player); }
void ModeEventsBase::RaiseOnPlayerDestroy(PlayerData* player) { OnPlayerDestroy->RaiseGuarded(player); }
void ModeEventsBase::RaiseOnPlayerConnectionChange(PlayerData* player, bool connected) {
  OnPlayerConnectionChange->RaiseGuarded(player, connected);
}
void ModeEventsBase::RaiseOnPlayerTeamChanged(PlayerData* player, uint8_t teamId) {
  OnPlayerTeamChanged->RaiseGuarded(player, teamId);
}
// Stores the status before anybody hears of it, so that OnDestroying can later name it as the old
// one.
void ModeEventsBase::RaiseOnMatchStatusChange(MatchStatus status, MatchStatus oldStatus) {
  *s_Status = status;
  OnMatchStatusChange->RaiseGuarded(status, oldStatus);
}
void ModeEventsBase::RaiseOnTargetScoreCoundownChange(double timestamp) {
  OnTargetScoreCoundownChange->RaiseGuarded(timestamp);
}
void ModeEventsBase::RaiseOnMaxScoreChanged() { OnMaxScoreChanged->RaiseGuarded(); }
void ModeEventsBase::RaiseOnEnergyChange(NetworkCharacter* character, uint8_t value, int delta) {
  OnEnergyChanged->RaiseGuarded(character, value, delta);
}
void ModeEventsBase::RaiseOnStaminaChange(NetworkCharacter* character, uint8_t value, int delta) {
  OnStaminaChanged->RaiseGuarded(character, value, delta);
}
void ModeEventsBase::RaiseOnHealthChange(NetworkCharacter* character, uint16_t value, int delta) {
  OnHealthChanged->RaiseGuarded(character, value, delta);
}
void ModeEventsBase::RaiseOnHealthStateChange(NetworkCharacter* character, HealthState state) {
  OnHealthStateChange->RaiseGuarded(character, state);
}
void ModeEventsBase::RaiseOnIsBeingRevivedChange(NetworkCharacter* character, bool isBeingRevived) {
  OnIsBeingRevivedChange->RaiseGuarded(character, isBeingRevived);
}
void ModeEventsBase::RaiseOnControllerAssigned(NetworkCharacter* character) {
  OnControllerAssigned->RaiseGuarded(character);
}
void ModeEventsBase::RaiseOnLocalPlayerTookDamage(const Hit& hit) { OnLocalPlayerTookDamage->RaiseGuarded(hit); }
void ModeEventsBase::RaiseOnPlayerTookDamage(const Hit& hit) { OnPlayerTookDamage->RaiseGuarded(hit); }

// ---- Team scores

void ModeEventsBase::RaiseOnPlayerScoreChange(PlayerData* player, float score, float oldScore) {
  if (IsModeRunning()) OnPlayerScoreChange->RaiseGuarded(player, score, oldScore);
  uint8_t team = player->TeamID();
  // The next line gives a team that isn't remembered yet its total from before this change. With a
  // total of 25 after a player went from 10 to 15, it enters 25 - 5 = 20, and OnEachFrame then
  // reports 25 against 20. A team that is known keeps its entry.
  if (team == Team::UNSET || !HasInstance()) return;
  (*s_Instance)->m_OldTeamScores.Add(team, Teams::GetTeam(team)->GetTotalScore() - (score - oldScore));
}

// Whoever joins late hears the scores once he has a side: to each player his own is blue.
void ModeEventsBase::OnEachFrame() {
  const bool isKnown = net::NetworkServer::IsActive() || Teams::LocalTeam() != Team::UNSET;
  // Leaves before anything is remembered, so a total that moves while nobody listens is still
  // reported once somebody does.
  if (!isKnown || !OnTeamScoreChange->HasListeners()) return;
  for (int i = 0; i < Teams::Dict->Count(); ++i) {  // a listener may cause another one
    // Takes begin() afresh in each round, as an iterator kept across a listener's call could be
    // stale after a team was added.
    auto [id, team] = Teams::Dict->begin()[i];
    float total = team->GetTotalScore();
    // A new team enters with its present total, so previous equals total, and only isNew gets it
    // reported.
    bool isNew = m_OldTeamScores.Add(id, total);
    float previous = std::exchange(m_OldTeamScores[id], total);
    if (isNew || std::abs(total - previous) > 0.001f) OnTeamScoreChange->RaiseGuarded(team.Get(), total, previous);
  }
}

// ---- Defeats

void ModeEventsBase::RaiseOnPlayerKnockOut(const Hit& hit) {
  if (!net::NetworkServer::IsActive()) return Log::Error("RaiseOnPlayerKnockOut can be called on Server Only!");
  // On a server without a client of its own the event is raised directly. Where there is one, the
  // RPC brings it to this peer too, and raising it here as well would make it heard twice.
  if (!net::NetworkClient::IsActive()) OnPlayerKnockedOut->RaiseGuarded(hit);
  // Net id 0 stands for no attacker. The victim must be there, as it is used unchecked.
  RpcOnPlayerKnockOut(hit.attacker ? hit.attacker->NetId() : 0, hit.victim->NetId(), hit.type, hit.flags);
}

void ModeEventsBase::RaiseOnPlayerKilled(const Hit& hit) {
  if (!net::NetworkServer::IsActive()) return Log::Error("RaiseOnPlayerKilled can be called on Server Only!");
  // The same choice as with a knock-out: either directly or by the RPC, not both.
  if (!net::NetworkClient::IsActive()) OnPlayerKilled->RaiseGuarded(hit);
  RpcOnPlayerKilled(hit.attacker ? hit.attacker->NetId() : 0, hit.victim->NetId(), hit.type, hit.flags);
}

void ModeEventsBase::Receive(const Event<Hit>& event, uint32_t aggressorNetId, uint32_t victimNetId, DamageType type,
                             DamageFlags flags) {
  // Spares the look-ups, and the error line, where nobody would hear the event.
  if (!event.HasListeners()) return;
  Hit hit{PlayerData::Find(aggressorNetId), PlayerData::Find(victimNetId), type, flags};
  // Id 0 is an honest absence; only an id that leads to no record is logged. The event is raised
  // even then, so listeners must check both references.
  if ((aggressorNetId && !hit.attacker) || (victimNetId && !hit.victim))
    Log::Error(Format("Can't find PlayerData , Attracker {0}, Victim, {1}", hit.attacker ? hit.attacker->Name() : "",
                      hit.victim ? hit.victim->Name() : ""));
  event.RaiseGuarded(hit);
}

}  // namespace game
