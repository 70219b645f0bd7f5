/*
 * Drives a match from the first player's arrival to its end. On the host, OnEachFrame hands every
 * second frame to the handler of the current status, while events about players (ready,
 * connection, score) move the match on in between. A change of status goes through SetStatus,
 * which sets the replicated value and then brings the heroes in line with it. On clients the
 * values arrive in the Sync hooks, which use the same setters. Since a listener or a handler may
 * end the match, the host asks IsEnding again before it goes on.
 */
#include "match/rules/ModeManagerBase.h"

#include "engine/world/Clock.h"
#include "engine/world/Frame.h"
#include "engine/world/Scenes.h"
#include "foundation/core/Tools.h"
#include "foundation/time/EveryFrames.h"
#include "match/net/Hook.h"
#include "match/net/NetworkSceneObject.h"
#include "match/net/NetworkSpawnPoint.h"
#include "match/players/ModeEventsBase.h"
#include "match/players/NetworkCharacter.h"
#include "match/players/NetworkPlayer.h"
#include "match/players/PlayerBackendData.h"
#include "match/players/PlayerData.h"
#include "match/players/Teams.h"
#include "match/rules/Absentees.h"
#include "match/rules/GameMode.h"
#include "match/rules/GameplayManager.h"
#include "match/rules/SceneData.h"
#include "net/NetworkTime.h"
#include "online/records/GameModeSettings.h"
#include "online/records/SceneSettings.h"

namespace game {

REGISTER(ModeManagerBase);

using net::HostOnly;

namespace {

// A wait limit or preparation time below kNoTime counts as none. kSameScore is the slack for
// rounding when a score is held against its target: 9.9995 reaches 10.
constexpr float kNoTime = 0.0001f, kSameScore = 0.001f;

}  // namespace

ModeManagerBase::ModeManagerBase() : m_Absentees(std::make_unique<Absentees>(*this)) {}
ModeManagerBase::~ModeManagerBase() = default;

// Answers from the cache while the manager there isn't ending, and otherwise searches the scenes
// and caches what it finds. If all are ending, the result is empty and the cache stays as it was.
Ref<ModeManagerBase> ModeManagerBase::Inst() {
  if (*s_Inst && !(*s_Inst)->IsEnding()) return *s_Inst;
  for (const Ref<ModeManagerBase>& manager : Scenes::FindAll<ModeManagerBase>())
    if (!manager->IsEnding()) return *s_Inst = manager;
  return {};
}

void ModeManagerBase::OnCreate() {
  *s_Inst = this;
  m_Settings = SceneData::Inst()->Mode()->Settings();
  ModeEventsBase::OnPlayerReady->Add(this, &ModeManagerBase::OnPlayerReady);
  ModeEventsBase::OnPlayerScoreChange->Add(this, &ModeManagerBase::OnPlayerScoreChange);
  ModeEventsBase::OnPlayerConnectionChange->Add(this, &ModeManagerBase::OnPlayerConnectionChange);
  // Needs m_Settings from above: the scene's override for this mode wins over the duration in the
  // settings.
  MatchMaxDuration =
      GameModeFloatPair::Override(SceneSettings()->overrideGameplayDuration, GameplayMode(), Settings()->MaxDuration);
  if (net::NetworkServer::IsActive()) {
    // Both must exist before UpdateInitialState below, which may already start the match and so
    // fill places and spawn heroes.
    m_Places.emplace(*this);
    m_Heroes.emplace(*this);
    // Without this the first frame would be measured from 0 and taken for a standstill.
    m_LastFrame = net::NetworkTime::Time();
    Frame::OnBegin->Add(this, &ModeManagerBase::MakeUpForStandstill);  // before anybody looks at the clock
    SetMatchStatus(game::MatchStatus::Idle);
    UpdateInitialState();
  }
  ModeEventsBase::RaiseOnGameplayModeChanged(GameplayMode());
}

Shared<SceneSettings> ModeManagerBase::SceneSettings() const { return SceneData::Inst()->Settings(); }
bool ModeManagerBase::IsTeamMode() const { return Settings()->gameplayType == GameplayType::Team; }
bool ModeManagerBase::CanCharactersBeControlled() const {
  return IsFlagSet(Settings()->whenCharactersCanBeControlled, MatchStatus());
}

// ---- Replicated values

void ModeManagerBase::SetMatchStatus(game::MatchStatus status) {
  // Setting the same status again must not restart its clock or raise the event.
  if (Hook::AssignError() || status == m_MatchStatus) return;
  if (net::NetworkServer::IsActive()) m_StatusChangeTimestamp = net::NetworkTime::Time();
  // The wait for players is timed from the moment the status leaves Idle. Later changes don't
  // touch it unless the match falls back to Idle.
  if (m_MatchStatus <= game::MatchStatus::Idle) m_FirstPlayerCame = net::NetworkTime::Time();
  PrevMatchStatus = m_MatchStatus;
  m_MatchStatus = status;
  // Raised last, so that listeners see the new status, the previous one and, on the host, the new
  // timestamp.
  ModeEventsBase::RaiseOnMatchStatusChange(status, PrevMatchStatus);
}

void ModeManagerBase::SetTargetScoreCoundown(double deadline) {
  if (Hook::AssignError() || deadline == m_TargetScoreCoundown) return;
  m_TargetScoreCoundown = deadline;
  // The host tells its listeners at once. A client only stores the value here and tells of it from
  // OnEachFrame.
  if (net::NetworkServer::IsActive()) TellOfCountdown();
}

// Whoever hears of it asks who leads. Clients get it before the score that has brought it, and who comes late even
// before he has a side: they are told once the frame's messages are in, and he is known.
void ModeManagerBase::TellOfCountdown() {
  const double deadline = TargetScoreCoundown();
  // Clients come here each frame, and this keeps it to one event for each new deadline.
  if (deadline == m_ToldCountdown) return;
  // Leaves m_ToldCountdown as it is, so the next frame tries again until the local player has a
  // team.
  if (IsTeamMode() && !net::NetworkServer::IsActive() && Teams::LocalTeam() == Team::UNSET) return;
  m_ToldCountdown = deadline;
  ModeEventsBase::RaiseOnTargetScoreCoundownChange(deadline);
}

void ModeManagerBase::SetMaxPlayerScore(float score) {
  if (Hook::AssignError()) return;
  m_maxPlayerScore = score;
  ModeEventsBase::RaiseOnMaxScoreChanged();
}

void ModeManagerBase::SetMaxTeamScore(float score) {
  if (Hook::AssignError()) return;
  m_maxTeamScore = score;
  ModeEventsBase::RaiseOnMaxScoreChanged();
}

void ModeManagerBase::OnMatchStatusSync(game::MatchStatus status) {
  Hook::Apply([&] { SetMatchStatus(status); });
}
void ModeManagerBase::OnTargetScoreCoundownSync(double deadline) {
  Hook::Apply([&] { SetTargetScoreCoundown(deadline); });
}
void ModeManagerBase::OnMaxPlayerScoreSync(float score) {
  Hook::Apply([&] { SetMaxPlayerScore(score); });
}
void ModeManagerBase::OnMaxTeamScoreSync(float score) {
  Hook::Apply([&] { SetMaxTeamScore(score); });
}

// Not below 0, even if the network time here is still behind the replicated timestamp.
double ModeManagerBase::ElapsedSinceStatusChange() const {
  return std::max(0.0, net::NetworkTime::Time() - m_StatusChangeTimestamp);
}

double ModeManagerBase::ElapsedSinceFirstPlayer() const { return net::NetworkTime::Time() - m_FirstPlayerCame; }

// With a MatchMaxDuration of 180 and 50 seconds gone, 130 are left. Once the time is used up the
// answer is kNoDeadline, not 0, so compare with that before showing or calculating anything.
double ModeManagerBase::MatchTimeLeft() const {
  bool isTimed =
      m_MatchStatus == game::MatchStatus::Active && IsFlagSet(Settings()->causesToFinish, GameFinishCause::MaxDuration);
  double left = MatchMaxDuration - ElapsedSinceStatusChange();
  return isTimed && left > 0 ? left : kNoDeadline;
}

double ModeManagerBase::PlayTime() { return Clock::Real() - *s_StoodStill; }

// While his window is minimised or his laptop sleeps, the world of who plays at home stands still. So does his match.
void ModeManagerBase::MakeUpForStandstill() {
  constexpr double kLongestFrame = 1;  // s
  // The exchange stores the present time and yields the previous one, so frame is the time since
  // the last call.
  const double now = net::NetworkTime::Time(), frame = now - std::exchange(m_LastFrame, now);
  if (frame <= kLongestFrame || net::NetworkServer::IsHeadless()) return;
  *s_StoodStill += frame;
  // Moves the start of the status by the gap, so the elapsed time stays the same. If the status
  // began at 100, the last frame was at 120 and this one is at 160, the start becomes 140 and 20
  // seconds have elapsed, as before.
  m_StatusChangeTimestamp = m_StatusChangeTimestamp + frame;
  // Moves the deadline past its setter and the told value along with it, so that TellOfCountdown
  // finds nothing new.
  if (TargetScoreCoundown() != kNoDeadline)
    m_TargetScoreCoundown = m_ToldCountdown = TargetScoreCoundown() + frame;  // no news
}

// ---- The course of the match

void ModeManagerBase::OnEachFrame() {
  if (!net::NetworkServer::IsActive()) return TellOfCountdown();
  if (!EveryFrames(2)) return;
  switch (MatchStatus()) {
    case game::MatchStatus::WaitingForPlayers:
      OnWaitingForPlayers();
      break;
    case game::MatchStatus::Preparation:
      OnPreparation();
      break;
    case game::MatchStatus::Active:
      OnActive();
      break;
    case game::MatchStatus::Finished:
      OnFinished();
      break;
    default:
      break;
  }
  // The handler above may have shut the server down, and then the heroes need no update.
  if (!IsEnding()) OnServerUpdate();
}

// If the status is already set, SetMatchStatus does nothing, but spawning and control are still
// applied again.
void ModeManagerBase::SetStatus(game::MatchStatus status) {
  if (!HostOnly()) return;
  SetMatchStatus(status);
  if (IsEnding()) return;  // whoever heard of it ended the match
  // Comes before the loop, so that heroes spawned here can get their control set by it too.
  if (IsFlagSet(Settings()->whenToSpawnCharacters, status)) SpawnCharacters();
  for (NetworkCharacter& character : *NetworkCharacter::Spawned)
    character.SetControllerEnabled(CanCharactersBeControlled());
}

// Chooses the status by the number of records. With a minimum of 2 and a maximum of 6, one player
// means WaitingForPlayers, three with bots still required mean Preparation, and six start the
// match if all are ready. If no case applies, the status stays as it is.
void ModeManagerBase::UpdateInitialState() {
  if (MatchStatus() == game::MatchStatus::Active) net::Log::Error("Match Status is Active, can't UpdateInitalState");
  int count = PlayerData::Created->Count();
  if (count == 0)
    SetStatus(game::MatchStatus::Idle);
  else if (count < Settings()->MinRequiredPlayers())
    SetStatus(game::MatchStatus::WaitingForPlayers);
  else if (count < Settings()->MaxPossiblePlayers() && RequiredAICount() > 0)
    SetStatus(game::MatchStatus::Preparation);
  else if (IsReadyToStartTheMatch())
    StartMatch();
}

void ModeManagerBase::OnWaitingForPlayers() {
  if (m_Places->AreAllUsersReady()) return StartMatch();  // whoever was missing has left his room
  double limit = Settings()->maxWaitDuration;
  // Without a limit the wait is never over, however long it takes.
  bool isOver = limit > kNoTime && ElapsedSinceFirstPlayer() > limit;
  if (Settings()->maxWaitTimeElapsedAction == InvalidMatchAction::SpawnAIsAndStartTheMatch) {
    // Whoever plays at home doesn't wait for strangers.
    if (isOver || !net::NetworkServer::IsHeadless()) FillEmptyPlayerSlotsWithAI();
  } else if (isOver) {
    net::Log::Error("Time spent WaitingForPlayers exceeded MaxWaitDuration, KillServer().");
    GameplayManager::Inst()->KillServer();
  }
  // The last one who waited may have gone, which leads back to Idle.
  if (PlayerData::Created->IsEmpty() && !IsEnding()) UpdateInitialState();
}

// With a preparation of 5 seconds and a maxWaitDuration of 20, a match that is ready starts after
// 5 seconds if no more users are awaited, and otherwise after 20.
void ModeManagerBase::OnPreparation() {
  const float duration = Settings()->maxPreperationDuration;
  const double elapsed = ElapsedSinceStatusChange();
  if (duration >= kNoTime && elapsed <= duration) return;
  // Somebody may have left or not be ready. If this ends in Preparation again, the clock of the
  // status runs on, because the value doesn't change.
  if (!IsReadyToStartTheMatch()) return UpdateInitialState();
  // The third player is waited for as long as the second one.
  if (!m_Places->AwaitsUsers() || elapsed > Settings()->maxWaitDuration) StartMatch();
}

bool ModeManagerBase::IsReadyToStartTheMatch() {
  if (PlayerData::Created->Count() < Settings()->MinRequiredPlayers()) return false;
  if (IsTeamMode() && !Teams::IsSufficientForSorting(*PlayerData::Created, *Settings())) return false;
  // Bots count as well: a single record that isn't ready holds up the start.
  return !Tools::Exists(*PlayerData::Created, [](const PlayerData& record) { return !record.IsReady(); });
}

void ModeManagerBase::OnPlayerReady(PlayerData* record) {
  if (!net::NetworkServer::IsActive() || record->IsIgnored()) return;
  // A running team match still takes players in. Without teams, whoever gets ready now is passed
  // over by the next line.
  if (MatchStatus() == game::MatchStatus::Active && IsTeamMode()) return m_Places->JoinTeam(*record);
  if (MatchStatus() > game::MatchStatus::Preparation) return;
  m_Places->TakeSeat(*record, record->PlayerID());
  UpdateInitialState();
  // UpdateInitialState may have started or ended the match by now. A bot never cuts the
  // preparation short here; only a user can complete the number of those expected.
  if (IsEnding() || MatchStatus() > game::MatchStatus::Preparation || record->Backend()->IsAI()) return;
  if (m_Places->AreAllUsersReady()) StartMatch();
}

// The last bot may start it, by getting ready before the clients know its record: see GameplayManager::SpawnAIData.
void ModeManagerBase::StartMatch() {
  if (!HostOnly()) return;
  if (MatchStatus() == game::MatchStatus::Active) return net::Log::Error("Match Status is Active already!");
  // Filling the slots can make a bot ready, and OnPlayerReady then leads back here.
  if (m_MatchIsStarting) return;  // by one of these steps
  m_MatchIsStarting = true;
  NetworkSceneObject::ResetAllStates();
  // The order matters: bots must be there before the players are sorted into teams, and the old
  // heroes must be gone before new ones are spawned.
  FillEmptyPlayerSlotsWithAI();
  SortPlayers();
  // Done before the status is Active, so OnPlayerScoreChange ignores these changes.
  ResetAllPlayerScores();
  DestroyCharacters();
  SpawnCharacters();
  SetStatus(game::MatchStatus::Active);
  // Needs the sorted teams, since the target may depend on their size.
  UpdateTargetScoreValues();
  m_MatchIsStarting = false;
}

void ModeManagerBase::OnActive() {
  if (!EveryFrames(20)) return;
  bool isTimeUp = IsFlagSet(Settings()->causesToFinish, GameFinishCause::MaxDuration) &&
                  ElapsedSinceStatusChange() > MatchMaxDuration;
  // Without a countdown the deadline is kNoDeadline, which the network time doesn't exceed, so no
  // further test is needed.
  if (isTimeUp || net::NetworkTime::Time() > TargetScoreCoundown()) FinishMatch();
}

// Both delays count from the moment the match finished. Once its delay is over, each step runs
// again at every call, so both must bear repetition.
void ModeManagerBase::OnFinished() {
  m_Absentees->Update();
  double elapsed = ElapsedSinceStatusChange();
  if (elapsed > SceneSettings()->onFinishedDestroyCharactersDelay) DestroyCharacters();
  if (elapsed > SceneSettings()->onFinishedActionDelay) GameplayManager::Inst()->MatchFinishedAction();
}

void ModeManagerBase::OnPlayerConnectionChange(PlayerData* record, bool connected) {
  if (connected || !net::NetworkServer::IsActive()) return;
  if (MatchStatus() < game::MatchStatus::Active) {
    // Only one who has left for good gives up his place; after a mere loss of connection he is
    // still expected.
    if (record->hasLeft) m_Places->ExpectNoMore(*record);
    return record->NetworkDestroy();
  }
  // During the match the record is kept, so that its player can come back to it.
  if (MatchStatus() != game::MatchStatus::Active || record->Backend()->IsAI()) return;
  // The server goes on as long as one user is connected or one absentee may return.
  if (!m_Places->AreAllUsersGone() || m_Absentees->IsAnybody()) return;
  Log::Info("All users have disconnected, KillServer().");
  GameplayManager::Inst()->KillServer();
}

// ---- Scores

void ModeManagerBase::ResetAllPlayerScores() {
  for (PlayerData& record : *PlayerData::Spawned) record.SetScore(Settings()->initialPlayerScore);
}

void ModeManagerBase::UpdateTargetScoreValues() {
  auto target = [&](const auto& pairs, float score) {
    return GameModeFloatPair::Override(pairs, GameplayMode(), score);
  };
  int members = 1;
  // Takes the size of the largest team, but at least the required minimum. With a MaxTeamScore of
  // 10 and teams of 3 and 2, both need 30. The target for single players isn't multiplied.
  if (IsFlagSet(Settings()->targetScoreOptions, TargetScoreOptions::MultiplyByTeamMemberCount)) {
    members = std::max(members, Settings()->minRequiredPlayersPerTeam);
    for (const auto& [id, team] : *Teams::Dict) members = std::max(members, team->Players.Count());
  }
  SetMaxPlayerScore(target(SceneSettings()->overridePlayerMaxScore, Settings()->MaxPlayerScore));
  SetMaxTeamScore(target(SceneSettings()->overrideTeamMaxScore, Settings()->MaxTeamScore) * float(members));
}

int ModeManagerBase::CountTargetScoreReachedPlayers() const {
  int count = 0;
  if (IsFlagSet(Settings()->causesToFinish, GameFinishCause::PlayerReachedMaxScore))
    for (PlayerData& record : *PlayerData::Created) count += MaxPlayerScore() <= record.Score() + kSameScore ? 1 : 0;
  return count;
}

int ModeManagerBase::CountTargetScoreReachedTeams() const {
  int count = 0;
  if (IsFlagSet(Settings()->causesToFinish, GameFinishCause::TeamReachedMaxScore))
    for (const auto& [id, team] : *Teams::Dict) count += MaxTeamScore() <= team->GetTotalScore() + kSameScore ? 1 : 0;
  return count;
}

// Without the countdown option, the first to reach the target ends the match. With it, the
// countdown runs only while exactly one side is there: a second one cancels it, and if one of them
// falls back, it begins anew at full length.
void ModeManagerBase::OnPlayerScoreChange(PlayerData*, float, float) {
  if (!net::NetworkServer::IsActive() || MatchStatus() != game::MatchStatus::Active) return;
  int reached = IsTeamMode() ? CountTargetScoreReachedTeams() : CountTargetScoreReachedPlayers();
  if (!IsFlagSet(Settings()->targetScoreOptions, TargetScoreOptions::CountdownWhenTargetScoreIsReached)) {
    if (reached > 0) FinishMatch();
  } else if (reached != 1) {  // nobody, or they must fight it out
    SetTargetScoreCoundown(kNoDeadline);
  } else if (TargetScoreCoundown() == kNoDeadline) {
    // At time 50 with a TargetScoreCountdown of 15 the deadline is 65, after which OnActive
    // finishes the match. Further points of the same side don't push it back.
    SetTargetScoreCoundown(net::NetworkTime::Time() + Settings()->TargetScoreCountdown);
  }
}

// ---- Players and heroes

bool ModeManagerBase::IsFull() const { return HostOnly() && m_Places->IsFull(); }
void ModeManagerBase::GivePlaceTo(PlayerData& newcomer, const Text& playerId) {
  if (HostOnly()) m_Places->GivePlaceTo(newcomer, playerId);
}
void ModeManagerBase::HandOver(PlayerData& former, PlayerData& newcomer) { newcomer.TakePlaceOf(former); }
int ModeManagerBase::RequiredAICount() const { return HostOnly() ? m_Places->RequiredAICount() : 0; }
void ModeManagerBase::FillEmptyPlayerSlotsWithAI() {
  if (HostOnly()) m_Places->FillEmptyPlayerSlotsWithAI();
}
// To be called on the host alone, as StartMatch does: m_Places is empty elsewhere, and nothing
// here checks that.
void ModeManagerBase::SortPlayers() { m_Places->SortPlayers(); }

std::pair<Vector3, Quaternion> ModeManagerBase::GetSpawnpoint(PlayerData* record) {
  // Where no spawn point is provided for the team, a default position and rotation are returned.
  return (*NetworkSpawnPoint::Provide)(record->TeamID()).value_or(std::pair<Vector3, Quaternion>());
}
void ModeManagerBase::SpawnCharacters() {
  if (HostOnly()) m_Heroes->SpawnCharacters();
}
Ref<NetworkCharacter> ModeManagerBase::SpawnCharacter(PlayerData* record) {
  return HostOnly() ? m_Heroes->SpawnCharacter(*record) : nullptr;
}
bool ModeManagerBase::DestroyCharacters() { return HostOnly() && m_Heroes->DestroyCharacters(); }
void ModeManagerBase::OnServerUpdate() {
  if (EveryFrames(20)) m_Heroes->Update();
}

// ---- The end

void ModeManagerBase::ExitMatch() {
  // Goes from the last to the first, so that a player who drops out of the list when kicked
  // doesn't shift those still to come.
  NetworkPlayer::Spawned->ForEachFromLast([](NetworkPlayer& player) { player.ServerKickOut(net::EndReason::Ended); });
}

void ModeManagerBase::Terminate() {
  DestroyCharacters();
  ResetAllPlayerScores();
  // The manager's own object goes last, since the steps before still need it.
  net::NetworkServer::Destroy(GetObject());
}

}  // namespace game
