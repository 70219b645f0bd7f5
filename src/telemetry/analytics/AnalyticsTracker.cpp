/*
 * Gathers figures about the session: frame rate, knockouts and kills of the local player,
 * matchmaking time, and a snapshot of where the player is. OnAwake connects the handlers, and
 * OnEachFrame samples the frame rate while trackFPS is on. A change of match status resets the
 * counts and raises the game's start and finish events. Save stores the snapshot when the app
 * quits or pauses, so that the last state outlives the run.
 */
#include "telemetry/analytics/AnalyticsTracker.h"

#include <numeric>

#include "backend/client/modules/Group.h"
#include "backend/client/modules/Matchmaker.h"
#include "engine/world/App.h"
#include "foundation/core/Tools.h"
#include "foundation/math/MathX.h"
#include "foundation/time/Time.h"
#include "match/players/ModeEventsBase.h"
#include "match/players/PlayerBackendData.h"
#include "match/players/PlayerData.h"
#include "match/rules/ModeManagerBase.h"
#include "match/session/PracticeRoomManager.h"
#include "online/GameEvents.h"
#include "online/TesselManager.h"
#include "online/data/FirstSteps.h"
#include "online/data/TesselTime.h"
#include "online/social/TesselRooms.h"
#include "online/social/TesselTeams.h"

namespace game {

REGISTER(AnalyticsTracker);

namespace {

// One sample is taken for about a second of play, so this covers some five minutes.
constexpr int kLongestFpsHistory = 300;
constexpr float kWorstShare = 0.02f, kLongestMatchmaking = 999;

int MeanOfFirst(const List<float>& values, int count) {
  // Guards the division: without samples the mean is 0.
  if (count == 0) return 0;
  return MathX::RoundToInt(float(std::accumulate(values.begin(), values.begin() + count, 0.0) / count));
}

auto CounterOf(PerWorld<int>& dealt, PerWorld<int>& suffered) {
  return [&dealt, &suffered](const Hit& hit) {
    // The attacker is tested first, so a hit the local player deals to himself counts as dealt and
    // not as suffered. Hits between others change neither count.
    if (hit.attacker && hit.attacker->IsControlledLocally())
      ++*dealt;
    else if (hit.victim && hit.victim->IsControlledLocally())
      ++*suffered;
  };
}

Text IdUnlessAlone(const Shared<tessel::Group>& group) {
  return group && group->Members.Count() > 1 ? group->GroupId : Text();
}

GameplayState CurrentGameplayState() {
  // The order of the tests matters: a menu scene is Idle whatever else exists, then a running
  // match decides, and the tutorial is asked about only when there is no match.
  if (Scenes::ActiveName().ToLower().Contains("menu")) return GameplayState::Idle;
  if (Ref<ModeManagerBase> match = ModeManagerBase::Inst()) {
    MatchStatus status = match->MatchStatus();
    if (status == MatchStatus::WaitingForPlayers || status == MatchStatus::Preparation) return GameplayState::Starting;
    return status == MatchStatus::Active ? GameplayState::InProgress : GameplayState::Finished;
  }
  if (!*FirstSteps::TutorialMatch) return GameplayState::Idle;
  return FirstSteps::IsTutorialFinished ? GameplayState::Finished : GameplayState::InProgress;
}

}  // namespace

void AnalyticsTracker::OnAwake() {
  // The history starts afresh with a new scene, so the average and the minimum describe the
  // current one.
  Scenes::OnActiveChanged->Add({this, [this](Text, Text) { FpsHistory.Clear(); }});
  ModeEventsBase::OnMatchStatusChange->Add(this, &AnalyticsTracker::OnMatchStatusChange);
  ModeEventsBase::OnPlayerKnockedOut->Add({this, CounterOf(MatchKOCount, MatchGotKOCount)});
  ModeEventsBase::OnPlayerKilled->Add({this, CounterOf(MatchKillCount, MatchGotKilledCount)});
  App::OnQuitting->Add(this, &AnalyticsTracker::Save);
  // A paused app can be ended by the system without a quit event, so the state is saved here too.
  App::OnPaused->Add({this, [this](bool isPaused) {
                        if (isPaused) Save();
                      }});
  // The listeners above work without the online client; those below need its matchmaker.
  if (!TesselManager::HasInstanceCheck()) return;
  tessel::Matchmaker& matchmaker = *TesselManager::Inst()->Client->Matchmaker;
  matchmaker.OnTicketUnassigned.Add(this, &AnalyticsTracker::OnTicketUnassigned);
  matchmaker.OnMatchCreated.Add(this, &AnalyticsTracker::OnMatchCreated);
}

// ---- The frame rate

void AnalyticsTracker::OnEachFrame() {
  if (!trackFPS) return;
  ++frameCount;
  fpsDeltaTime += Clock::Delta();
  if (fpsDeltaTime <= 1) return;
  // The count restarts at 0, but time beyond the full second is carried over: 60 frames in 1.02 s
  // give about 58.8, and 0.02 s goes into the next sample.
  FPS = std::exchange(frameCount, 0.f) / fpsDeltaTime;
  fpsDeltaTime -= 1;
  FpsHistory.Add(FPS);
  if (FpsHistory.Count() > kLongestFpsHistory) FpsHistory.RemoveAt(0);
}

int AnalyticsTracker::GetAvgFPS() const { return MeanOfFirst(FpsHistory, FpsHistory.Count()); }

int AnalyticsTracker::GetMinFPS() const {
  // Sorting a copy keeps the history in order of time, which RemoveAt(0) relies on to drop the
  // oldest sample.
  List<float> sorted = FpsHistory;
  std::ranges::sort(sorted);
  // The minimum is the mean of the worst 2 percent, rounded up to whole samples, which softens a
  // single bad second in a long history: 120 samples give 2.4, so the lowest 3 are averaged.
  return MeanOfFirst(sorted, int(std::ceil(float(sorted.Count()) * kWorstShare)));
}

// ---- The match

void AnalyticsTracker::OnMatchStatusChange(MatchStatus status, MatchStatus) {
  // This is done before the events below are raised, so their listeners find fresh counts and the
  // new list of human players. The counts of a finished match stay until the next one becomes
  // active.
  if (status == MatchStatus::Active) {
    *MatchKOCount = *MatchKillCount = *MatchGotKOCount = *MatchGotKilledCount = 0;
    LastMatchUserIds->Clear();
    for (PlayerData& record : *PlayerData::Created)
      if (!record.Backend()->IsAI()) LastMatchUserIds->Add(record.PlayerID());
  }
  if (!ModeManagerBase::HasInstance()) return;
  GameplayMode mode = ModeManagerBase::Inst()->GameplayMode();
  if (mode != GameplayMode::Practice) {
    if (status == MatchStatus::Active) GameEvents::OnMatchStarted->RaiseGuarded(mode);
    if (status == MatchStatus::Finished) GameEvents::OnMatchFinished->RaiseGuarded(mode);
  } else if (status == MatchStatus::Active && Scenes::Find<PracticeRoomManager>()) {
    GameEvents::OnPracticeStarted->RaiseGuarded(*PracticeRoomManager::SelectedHero);
  }
}

void AnalyticsTracker::OnTicketUnassigned(Shared<tessel::Ticket> ticket) {
  // Only a search that ended without a match is timed here; one with a match is left to
  // OnMatchCreated.
  if (ticket && !ticket->assignedMatch) OnMatchCreated(ticket);
}

void AnalyticsTracker::OnMatchCreated(Shared<tessel::Ticket> ticket) {
  if (!ticket) return;
  float seconds = float(TesselTime::SecondsSince(ticket->timestamp));
  *MatchmakingDuration = std::min(Tools::Round(seconds, 1), kLongestMatchmaking);
}

// ---- Where the player is

AnalyticsTracker::GameState AnalyticsTracker::GameState::Cretae() {
  GameState state;
  state.gameplayState = CurrentGameplayState();
  state.scene = Scenes::ActiveName();
  // Without a match modeId keeps its default, as do the team and room ids without a TesselManager.
  if (ModeManagerBase::HasInstance()) state.modeId = EnumText(ModeManagerBase::Inst()->GameplayMode());
  state.timeSinceLevelLoad = Tools::Round(float(Clock::SinceSceneLoaded()), 2);
  state.realtimeSinceStartup = Tools::Round(float(Clock::Real()), 2);
  if (TesselManager::HasInstanceCheck()) {
    state.teamId = IdUnlessAlone(TesselManager::Inst()->Teams->Current);
    state.roomId = IdUnlessAlone(TesselManager::Inst()->Rooms->Current);
  }
  state.utc = Time::UtcNow();
  return state;
}

void AnalyticsTracker::Save() {
  // The value is set before Preferences::Save, so that the save includes the new snapshot.
  LastGameState.SetValue(Shared<ExitPoint>::Make(GameState::Cretae()));
  Preferences::Save();
}

}  // namespace game
