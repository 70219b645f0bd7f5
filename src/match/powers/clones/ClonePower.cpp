/*
 * Keeps bot records ready for one player and turns a press of the super button into a hero for one
 * of them. GetReady fills up the records; Spawn takes one without a character, places a hero by
 * the owner, gives him the owner's posture and motion and lets the bot act. The power holds no
 * list of its own: SpawnedControllers searches CloneController::Spawned by owner each time, so
 * records made under an earlier hero are found and reused.
 */
#include "match/powers/clones/ClonePower.h"

#include "engine/physics/Physics.h"
#include "engine/world/Object.h"
#include "match/bots/AI_Behaviour.h"
#include "match/bots/AI_Controller.h"
#include "match/hero/Hero.h"
#include "match/hero/movement/Movement.h"
#include "match/hero/power/EnergyConsumer.h"
#include "match/hero/rig/HeroPhysicsScaler.h"
#include "match/hero/rig/RigPreset.h"
#include "match/net/InputState.h"
#include "match/players/AI_BackendData.h"
#include "match/players/ModeEventsBase.h"
#include "match/players/NetworkCharacter.h"
#include "match/players/PlayerData.h"
#include "match/powers/clones/CloneController.h"
#include "match/rules/ModeManagerBase.h"
#include "models/GD.h"
#include "models/HeroConfig.h"

namespace game {

REGISTER(CloneProperties);
REGISTER(ClonePower);

namespace {

constexpr int kMostRecordsAtOnce = 10;

// Stamina comes back in the steps of `regenerationFrequency`, so that stays.
Shared<HeroConfig> WithoutRegeneration(const HeroConfig& usual) {
  // The changes go into a copy, so heroes who use the usual config still regenerate. The largest
  // float puts the recovery beyond any match.
  auto config = Shared<HeroConfig>::Make(usual);
  config->regenerationDelay = config->fullRegenerationInSeconds = std::numeric_limits<float>::max();
  return config;
}

bool IsMatchOver() {
  return ModeManagerBase::HasInstance() && ModeManagerBase::Inst()->MatchStatus() == MatchStatus::Finished;
}

}  // namespace

void ClonePower::GetReady() {
  // Records end on the change to Finished, so any made after it would miss that and stay.
  if (Hero()->IsActive() && Owner() && !IsMatchOver()) {
    ModeEventsBase::OnPlayerTeamChanged->Add(this, &ClonePower::OnPlayerTeamChanged);
    // With a maxCloneCount of 3 and one record left from an earlier hero, 2 are made. A negative
    // result makes none.
    int missing = std::min(Props.maxCloneCount - SpawnedControllers().Count(), kMostRecordsAtOnce);
    for (int i = 0; i < missing; ++i) SpawnAIData();
  }
  EnergyConsumer = std::make_unique<EnergyPerUsageConsumer>(*this);
  OnReady();
}

void ClonePower::OnEachFrame() {
  if (!IsReady || !Hero()->IsActive()) return;
  // Spawn is asked last and its result counts, so a press without a free record costs no energy.
  if (Hero()->Input->Super.WentDown() && EnergyConsumer->CanConsume() && Spawn()) EnergyConsumer->Consume();
}

bool ClonePower::UIReadyToUse() { return Superpower::UIReadyToUse() && FreeController(); }

// ---- Records

Ref<PlayerData> ClonePower::Owner() const { return Hero() ? Hero()->Character()->Data() : nullptr; }

List<Ref<CloneController>> ClonePower::SpawnedControllers() const {
  List<Ref<CloneController>> spawnedControllers;
  // Without an owner the list stays empty; otherwise null would match controllers whose owner
  // can't be found either.
  if (Ref<PlayerData> owner = Owner())
    for (CloneController& controller : *CloneController::Spawned)
      if (controller.OriginalData() == owner) spawnedControllers.Add(&controller);
  return spawnedControllers;
}

// A fallen clone keeps its character for kRemovalDelay, so its record isn't free until that has
// passed.
Ref<CloneController> ClonePower::FreeController() const {
  for (const Ref<CloneController>& controller : SpawnedControllers())
    if (!controller->Data->HasCharacter()) return controller;
  return {};
}

// As it comes to life, its bot would take the mode's behaviour, and its record would join the players and lose its
// team.
void ClonePower::SpawnAIData() {
  // The count is taken before the new record exists, so an owner p7 with two records gets p7_2.
  const Text id = Format("{0}_{1}", Owner()->PlayerID(), SpawnedControllers().Count());
  CloneController* controller = CloneInactive(dataPrefab);
  PlayerData& record = *controller->Get<PlayerData>();
  controller->Init(*this);
  controller->Get<AI_Controller>()->Behaviour = MakeBehaviour();
  record.SetIsIgnored(true);
  controller->GetObject()->SetActive(true);

  FillRecord(record, id);
  // The record is filled before it is spawned, so that peers don't meet it without team, name or
  // hero.
  net::NetworkServer::Spawn(record.GetObject());
  record.SetConnected(true);
}

void ClonePower::FillRecord(PlayerData& record, const Text& id) const {
  const PlayerData& owner = *Owner();
  AI_BackendData& profile = *record.Get<AI_BackendData>();
  // A relative spawnLvl of -2 for an owner of level 1 gives -1, which the clamp raises to 0.
  int level = Props.spawnLvl + (Props.relativeSpawnLvl ? owner.Level() : 0);
  profile.FakeHeroLvl = std::clamp(level, 0, GD::CONST::MAX_HERO_LVL);
  profile.FakeHeroTrophies = owner.Trophies();
  record.SetTeamID(owner.TeamID());
  record.SetPlayerName(owner.PlayerName());
  record.SetTicketID(owner.TicketID());
  record.SetHeroId(owner.HeroId());
  record.GetObject()->SetName("AI_" + id);
  for (const Text& action : owner.ragdollActions) record.ragdollActions.Add(action);
  record.SetPlayerID(id);                          // now it gets its hero's values
  if (!owner.IsNamed()) record.SetPlayerName("");  // so that both are shown as a newcomer, not by an id
  // Has to follow SetPlayerID, since it copies and replaces the config that the record has by
  // then.
  record.HeroConfig = WithoutRegeneration(*record.HeroConfig);
}

void ClonePower::OnPlayerTeamChanged(PlayerData* player, uint8_t) {
  if (Owner() != player) return;
  for (const Ref<CloneController>& controller : SpawnedControllers()) controller->Data->SetTeamID(player->TeamID());
}

// ---- Heroes

bool ClonePower::Spawn() {
  Ref<CloneController> controller = FreeController();
  if (!controller) return false;
  const BodyParts& body = *Hero()->Body;
  std::optional<Vector3> offset = FindFreeOffset();
  Vector3 pelvis = body.Pelvis.Position() + offset.value_or(Vector3());
  // At a scale of 0.5 half of kPelvisHeight is added. SpawnCharacter takes the full height off
  // again to find the feet, which would otherwise start below the ground.
  pelvis.y += RigPreset::kPelvisHeight * (1 - body.scale);  // a shrunk hero's copy has the usual size

  game::Hero& clone = SpawnCharacter(*controller->Data, pelvis);
  SetBodyPartSettings(clone, pelvis);
  // With no free place the clone starts at its owner's own pelvis, where colliding bodies would be
  // forced apart.
  if (!offset) LetPassThroughOwner(clone);
  controller->Get<AI_Controller>()->disableUntil = 0;  // its owner may act, so it may
  return true;
}

Hero& ClonePower::SpawnCharacter(PlayerData& record, Vector3 pelvis) const {
  // The height is dropped from the direction, so the clone stands upright even if its owner looks
  // up or down.
  Vector3 feet = pelvis - Vector3(0, RigPreset::kPelvisHeight, 0), ahead = Hero()->Movement->control->direction;
  NetworkCharacter* character =
      CloneInactive(record.Backend()->CharacterPrefab(), feet, Look(Vector3(ahead.x, 0, ahead.z)));
  character->SetControllerID(record.ControllerID());
  character->GetObject()->SetActive(true);
  character->Initialize();
  character->SetControllerEnabled(true);
  // Set before the network spawn. The clone has its owner's hero id, and with a superpower it
  // could make clones in turn.
  character->Hero()->SpawnSuperpower = false;
  net::NetworkServer::Spawn(character->GetObject());
  return *character->Hero();
}

// It starts in its owner's posture and motion.
void ClonePower::SetBodyPartSettings(game::Hero& clone, Vector3 pelvis) const {
  const BodyParts& body = *Hero()->Body;
  for (size_t i = 0; i < body.All.size(); ++i) {
    const BodyPart &original = *body.All[i], &copy = *clone.Body->All[i];
    // Distances from the pelvis are divided by the scale: a hand 0.3 away on a hero of scale 0.5
    // lands 0.6 away on the clone. Parts are paired by index, so both bodies need the same order.
    copy.trans->SetPose(pelvis + (original.Position() - body.Pelvis.Position()) / body.scale,
                        original.trans->Rotation());
    copy.rigid->SetVelocity(original.rigid->Velocity());
    copy.rigid->SetAngularVelocity(original.rigid->AngularVelocity());
  }
}

void ClonePower::LetPassThroughOwner(game::Hero& clone) const {
  HeroPhysicsScaler::ForEachBody(*Hero(), [&](BodyParts& body) {
    for (const BodyPart* part : body.All) {
      // The owner's feet are left out and go on colliding with the clone. A part without a
      // collider has nothing to ignore.
      if (!part->coll || part == &body.LeftFoot || part == &body.RightFoot) continue;
      for (const BodyPart* copy : clone.Body->All)
        if (copy->coll) Physics::Ignore(*part->coll, *copy->coll);
    }
  });
}

}  // namespace game
