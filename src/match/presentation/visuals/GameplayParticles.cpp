/*
 * Turns match events into particle effects taken from pools. Damage is listened to throughout, the
 * other events only while their mode is on. Effects that are tracked in playing are attached to a
 * character or object, and the frame method takes them back under this component once they end, so
 * that they can outlast what they were attached to.
 */
#include "match/presentation/visuals/GameplayParticles.h"

#include "engine/world/Random.h"
#include "match/hero/Hero.h"
#include "match/hero/InteractableObject.h"
#include "match/hero/rig/HeroTransformSyncher.h"
#include "match/net/Headless.h"
#include "match/players/NetworkCharacter.h"
#include "match/players/PlayerData.h"
#include "match/presentation/visuals/LocalTeamColorManager.h"
#include "match/rules/ModeManagerBase.h"
#include "match/rules/modes/chicken/ChickenArenaBase.h"
#include "match/rules/modes/chicken/ChickenModeEvents.h"
#include "match/rules/modes/chicken/ChickenObject.h"
#include "match/rules/modes/crown/CrownModeEvents.h"
#include "match/rules/modes/crown/CrownObject.h"
#include "match/rules/modes/football/BallTransform.h"
#include "match/rules/modes/football/FootballModeEvents.h"
#include "match/rules/modes/race/RaceCheckpoint.h"
#include "match/rules/modes/race/RaceModeEvents.h"

namespace game {

REGISTER(GameplayParticles);

namespace {

// Gives null for an empty list, so callers must test the result or be sure of an entry. The
// pointer leads into the list and holds only until the list changes.
ParticlePool* Any(List<ParticlePool>& pools) {
  return pools.IsEmpty() ? nullptr : &pools[Random::Int(0, pools.Count())];
}

const HeroRig& RigOf(NetworkCharacter& character) { return *character.Hero()->Syncher()->RenderRig; }

struct Spark {
  Vector3 position;
  float scale = 1;
};

// Between what struck and the victim's head.
std::optional<Spark> SparkOf(DamageType type, const HeroRig& attacker, const HeroRig& victim) {
  Vector3 head = victim.head->Position();
  // The lift is halved along with the sum, so it raises the midpoint by 0.1. A hand at 1.2 and a
  // head at 1.8 give (1.2 + 1.8 + 0.2) / 2 = 1.6.
  auto from = [&](Vector3 limb) { return Spark{(limb + head + Vector3(0, 0.2f, 0)) / 2}; };
  switch (type) {
    case DamageType::Headbutt:
      return Spark{(attacker.head->Position() + head) / 2 + Vector3(0, 0.2f, 0)};
    case DamageType::LeftPunch:
      return from(attacker.leftHand->Position());
    case DamageType::RightPunch:
      return from(attacker.rightHand->Position());
    case DamageType::LeftKick:
      return from(attacker.leftKnee->Position());
    case DamageType::RightKick:
      return from(attacker.rightKnee->Position());
    case DamageType::ThrownObject: {
      // The thrown object is not looked up from the hit: the spawned object nearest to the
      // victim's head is taken for it. If there is none, the attacker's head takes its place.
      const auto* thrown = InteractableObject::FindNearest(InteractableObject::SpawnedObjectsOnly->ItemsList, head);
      return Spark{(head + (thrown ? thrown->GetTransform() : attacker.head.Get())->Position()) / 2, 2};
    }
    // Other kinds of damage have no striking limb to measure from, and the empty result means that
    // no effect is played.
    default:
      return {};
  }
}

}  // namespace

void GameplayParticles::OnCreate() {
  if (EndsOnHeadless(this)) return;
  ModeEventsBase::OnPlayerTookDamage->Add(this, &GameplayParticles::OnPlayerTookDamage);
  ModeEventsBase::OnGameplayModeChanged->Add(this, &GameplayParticles::OnGameplayModeChanged);
  // The mode may have been set before this component existed, in which case its event has already
  // passed.
  if (ModeManagerBase::HasInstance()) OnGameplayModeChanged(ModeManagerBase::Inst()->GameplayMode());
}

void GameplayParticles::OnGameplayModeChanged(GameplayMode mode) {
  auto listen = [this](auto& event, auto method, bool isOn) {
    event->Remove(this, method);  // it may come twice for one match
    if (isOn) event->Add(this, method);
  };
  // An unset pool keeps its handler from being added, so the handler can use the pool without
  // testing it. The same goes for the crown and the checkpoints.
  listen(ChickenModeEvents::OnChickenEnteredBase, &GameplayParticles::OnChickenEnteredBase,
         mode == GameplayMode::Chicken && chickenDelivered.IsSet());
  listen(CrownModeEvents::OnCrownOwnerChanged, &GameplayParticles::OnCrownOwnerChanged,
         mode == GameplayMode::Crown && crownOwnerChanged.IsSet());
  listen(RaceModeEvents::OnPlayerReachedCheckpoint, &GameplayParticles::OnPlayerReachedCheckpoint,
         mode == GameplayMode::Race && checkpointReached.IsSet());
  // No pool is tested here because the handler picks from lists and copes with empty ones itself.
  listen(FootballModeEvents::OnFootbalEvent, &GameplayParticles::OnFootbalEvent, mode == GameplayMode::Football);
}

void GameplayParticles::OnEachFrame() {
  // An entry leaves the list when its effect has stopped or no longer exists. Only one that still
  // exists can be moved back.
  std::erase_if(playing, [this](const Ref<ParticleSystem>& effect) {
    if (effect && effect->IsPlaying()) return false;
    if (effect) effect->GetTransform()->SetParent(GetTransform());  // it outlives what it was on
    return true;
  });
}

// Makes one pool per effect. An effect listed twice gets two pools and so twice the chance of
// being picked.
void GameplayParticles::CreatePool(const Text& id, const List<ParticleSystemResource>& effects) {
  auto pools = List<ParticlePool>::Empty();
  for (const ParticleSystemResource& effect : effects) pools.Add(ParticlePool(effect));
  Pools.Set(id, pools);
}

// The id must have a list with at least one pool. The effect is returned unstarted, and the caller
// should play it before the next frame's check, which would drop it from playing as finished.
Ref<ParticleSystem> GameplayParticles::GetFromPool(const Text& id) {
  playing.push_back(Any(Pools[id])->Get());
  return playing.back();
}

// Blue and red are decided by the colour manager rather than by the team's number, and the result
// is null if that colour has no pools.
ParticlePool* GameplayParticles::GetParticlePool(List<ParticlePool>& blue, List<ParticlePool>& red, uint8_t teamId) {
  return Any(LocalTeamColorManager::IsBlue(teamId) ? blue : red);
}

void GameplayParticles::PlayOn(ParticlePool& pool, Vector3 position, Transform* target) {
  playing.push_back(pool.Get(position, target));
  playing.back()->Play();
}

void GameplayParticles::OnPlayerTookDamage(const Hit& hit) {
  // Both sides need a character, since the spark is placed between parts of their two rigs.
  if (!hit.attacker || !hit.victim || !hit.attacker->HasCharacter() || !hit.victim->HasCharacter()) return;
  NetworkCharacter& character = *hit.attacker->Character();
  std::optional<Spark> spark = SparkOf(hit.type, RigOf(character), RigOf(*hit.victim->Character()));
  if (spark) PlayHit(hit.attacker->TeamID(), spark->position, character.GetTransform(), spark->scale);
}

// The colour follows teamId, which for damage is the attacker's team. Without a parent the effect
// hangs on this component. It isn't entered in playing, so the frame method leaves it where it is.
void GameplayParticles::PlayHit(uint8_t teamId, Vector3 position, Transform* parent, float scale) {
  if (ParticlePool* pool = GetParticlePool(blueHit, redHit, teamId))
    pool->Get(position, parent ? parent : GetTransform(), scale)->Play();
}

void GameplayParticles::OnCrownOwnerChanged(Ref<PlayerData> owner, Ref<PlayerData>, CrownObject* crown) {
  // An empty owner means that nobody holds the crown now, and nothing is played.
  if (owner) PlayOn(crownOwnerChanged, crown->GetTransform()->Position(), crown->GetTransform());
}

void GameplayParticles::OnChickenEnteredBase(Ref<PlayerData> player, Ref<ChickenObject> chicken,
                                             Ref<ChickenArenaBase> base) {
  // Only a delivery to the player's own base counts.
  if (player && base->IsOwnedBy(player.Get()))
    PlayOn(chickenDelivered, chicken->GetTransform()->Position(), chicken->GetTransform());
}

void GameplayParticles::OnPlayerReachedCheckpoint(Ref<PlayerData> player, Ref<RaceCheckpoint> checkpoint,
                                                  int scoreReward) {
  // Any one of the switches is enough. A final checkpoint worth 0 points still plays if
  // playCheckpointsOnFinish is set, while playCheckpointsOnScored alone would leave it out.
  bool isWorthIt = alwaysPlayCheckpoints || (playCheckpointsOnScored && scoreReward > 0) ||
                   (playCheckpointsOnFinish && checkpoint && checkpoint->isFinalCheckpoint);
  if (!isWorthIt || !player || !player->HasCharacter()) return;
  NetworkCharacter& character = *player->Character();
  PlayOn(checkpointReached, RigOf(character).breast->Position(), character.GetTransform());
}

void GameplayParticles::OnFootbalEvent(FootballEventType type, Ref<PlayerData> player) {
  // Every football event except a goal is shown as a kick, provided there is a player with a
  // character and a ball.
  if (type == FootballEventType::Goal || !player || !player->HasCharacter() || !BallTransform::HasInstanceCheck())
    return;
  // The effect starts at the ball but is attached to the kicker, so it doesn't fly off with the
  // ball.
  if (ParticlePool* pool = GetParticlePool(blueBallKick, redBallKick, player->TeamID()))
    pool->Get(BallTransform::Inst()->GetTransform()->Position(), player->Character()->GetTransform())->Play();
}

}  // namespace game
