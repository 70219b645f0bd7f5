/*
 * Runs a race along waypoints and keeps the bots near the people in it. Idle starts the run as
 * soon as the hero is able to, and the run heads for one waypoint after another, choosing the next
 * by the bot's progress on the track. Between two waypoints it first compares itself with the
 * people: far behind the last one it is brought forward, and ahead of the first one it may waste
 * time with a random action. Progress is a share of the track, so it is multiplied by the track
 * length before it is compared with distances from the settings.
 */
#include "match/bots/race/AI_RaceBehaviour.h"

#include "foundation/core/Tools.h"
#include "match/bots/AI_Actions.h"
#include "match/bots/AI_Attack.h"
#include "match/bots/AI_Controller.h"
#include "match/bots/AI_Movement.h"
#include "match/bots/race/AI_RacePath.h"
#include "match/hero/Hero.h"
#include "match/players/NetworkCharacter.h"
#include "match/players/PlayerBackendData.h"
#include "match/players/PlayerData.h"
#include "match/rules/arena/paths/PathBase.h"
#include "match/rules/modes/race/PathProgressTracker.h"
#include "match/rules/modes/race/PlayerProgress.h"

namespace game {

namespace {

float TrackLength() { return PathProgressTracker::Inst()->Path()->Length(); }

// The leading person and the trailing one, of those who are here; both null without any.
std::pair<const PlayerProgress*, const PlayerProgress*> People() {
  // Relies on the list being ordered from the leader down: the first person found leads and the
  // last one found trails. With a single person both are the same entry.
  const PlayerProgress *lead = nullptr, *last = nullptr;
  for (const PlayerProgress& entry : *PlayerProgress::List) {
    if (entry.player->Backend()->IsAI() || !entry.player->Connected()) continue;
    last = &entry;
    if (!lead) lead = &entry;
  }
  return {lead, last};
}

}  // namespace

void AI_RaceBehaviour::OnInitialize() {
  AI_Behaviour::OnInitialize();
  m_Manager->Attack->AggressiveMode = true;
}

AI_Race_Idle::AI_Race_Idle(AI_RaceBehaviour& behaviour) : AI_State(behaviour), m_Race(behaviour) {}

void AI_Race_Idle::Update() {
  const Ref<Hero>& hero = Manager().hero;
  if (!hero || hero->IsEnding()) return;  // the next one sets out from where it comes back
  if (hero->Character()->HealthState() == HealthState::Unconscious) return m_Race.SetState(&m_Race.revive);
  m_Race.SetState(&m_Race.runToCheckpoint);
}

// ---- Running

AI_Race_RunToCheckpoint::AI_Race_RunToCheckpoint(AI_RaceBehaviour& behaviour)
    : AI_State(behaviour), m_Race(behaviour) {}

// Starts at the point after the closest place on the path, so that the bot does not run back.
// Without a path no destination is set, and Update does nothing either.
void AI_Race_RunToCheckpoint::Start() {
  const Vector3 position = Manager().Movement->Position;
  racePath = AI_RacePath::GetNearestPath(position);
  if (racePath) HeadFor(racePath->CalculateClosestPointOnPathData(position).nextIdx);
}

void AI_Race_RunToCheckpoint::Update() {
  constexpr float kLookAhead = 0.05f;  // of the track: a nearer waypoint counts as passed
  PlayerProgress* own = PlayerProgress::Get(Manager().player);
  // Decides only between waypoints, when neither a destination nor an action is left to finish.
  if (!racePath || !own || Manager().Movement->HasDestination || Manager().Actions->IsRunning()) return;
  // Without people in the race lead is null and the bots just run; when it is set, last is set as
  // well.
  if (auto [lead, last] = People(); lead && (TryCatchUp(*own, *last) || TryDawdle(*own, *lead))) return;
  // With waypoints at 0, 0.25, 0.5 and 0.75 and a progress of 0.22, the one at 0.25 counts as
  // passed, as 0.22 is more than 0.2, and the bot heads for 0.5. The last point is never passed
  // over.
  int next = 0;
  while (next + 1 < racePath->points.Count() && own->progress > racePath->progressValues[next] - kLookAhead) ++next;
  HeadFor(next);
}

// The race brings it back, at the checkpoint for its new progress.
bool AI_Race_RunToCheckpoint::TryCatchUp(PlayerProgress& own, const PlayerProgress& last) {
  const AI_Settings& settings = *Manager().settings;
  // On a track of 400, a bot at 0.3 is 80 behind a last person at 0.5. If the teleport distance is
  // 60 and the rubber banding distance 20, it gets a progress of 0.45, which is 20 behind that
  // person.
  if (TrackLength() * (last.progress - own.progress) <= settings.rubberBandingTeleportDistance) return false;
  StandStill();
  // Has to be set before the character is destroyed, because the place of its return depends on
  // it.
  own.progress = last.progress - settings.rubberBandingDistance / TrackLength();
  Manager().hero->Character()->NetworkDestroy();
  return true;
}

bool AI_Race_RunToCheckpoint::TryDawdle(const PlayerProgress& own, const PlayerProgress& lead) {
  const AI_Settings& settings = *Manager().settings;
  const float ahead = TrackLength() * (own.progress - lead.progress);
  // More than the rubber banding distance ahead of the leading person it dawdles for certain, with
  // a smaller lead only by chance, and level or behind it runs on.
  if (ahead <= settings.rubberBandingDistance && !(ahead > 0 && Tools::RandomChance(settings.randomActionChance)))
    return false;
  StandStill();
  m_Race.SetState(&m_Race.randomAction);
  return true;
}

void AI_Race_RunToCheckpoint::HeadFor(int pointIndex) {
  racePointIdx = pointIndex;
  Manager().Movement->SetDestination(racePath->points[racePointIdx]);
}

}  // namespace game
